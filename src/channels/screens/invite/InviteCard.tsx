/*
 * Loads the preview of an invite and draws it in one of two forms. `usePreview` fetches it by code
 * and tells whether the invite can still be used; `InviteCard` presents the channel, and
 * `InviteDead` gives the reason when the state isn't valid. The choice between the two cards is
 * left to whoever uses the hook.
 */
import { Text, View } from 'react-native';
import type { InvitePreview } from '../../../api/invites';
import type { ProductApi } from '../../../api/ProductApi';
import { counted } from '../../../base/strings';
import { stripFormat } from '../../../text/format';
import { DISPLAY } from '../../../themes/themeTokens';
import { ChanBadge } from '../../../ui/ChanBadge';
import { Icon } from '../../../ui/Icon';
import { Tag } from '../../../ui/Tag';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAnswer } from '../../../ui/useAnswer';
import { inviteChannelLabel, inviteStateText } from '../../invites';

/**
 * Only this one method is needed, so any object that has it will do.
 */
export type PreviewApi = Pick<ProductApi, 'invitePreview'>;

export function usePreview(api: PreviewApi, code: string) {
  const answer = useAnswer(() => api.invitePreview(code), code, 'Não deu para abrir o convite agora.');
  // True only once a preview has come with a state other than "valid". While there is no value, as
  // during loading, it is false, so a missing answer isn't taken for a dead invite.
  return { ...answer, isDead: !!answer.value && answer.value.state !== 'valid' };
}

/** The channel that an invite leads to. */
export function InviteCard({ preview }: { preview: InvitePreview }) {
  const s = useStyles(makeStyles);
  const { inviter, topic, members, min_age, encrypted, invite_only } = preview;
  // The badge gets this label without its first character, so the label has to begin with a single
  // sign before the name.
  const label = inviteChannelLabel(preview);
  // `members` is compared with undefined so that a count of 0 still shows. The other conditions
  // use `!!`, because a bare 0 or empty string would be rendered as a child of the view, which
  // React Native doesn't accept outside `Text`.
  return (
    <View style={s.card}>
      {!!inviter && (
        <Text numberOfLines={2} style={s.text}>
          <Text style={s.inviter}>{inviter}</Text> te convidou para
        </Text>
      )}
      <ChanBadge name={label.slice(1)} size={64} />
      <Text role="heading" aria-level={1} numberOfLines={1} style={s.title}>
        {label}
      </Text>
      {!!topic && (
        <Text numberOfLines={3} style={s.text}>
          {stripFormat(topic)}
        </Text>
      )}
      {members !== undefined && (
        <View style={s.row}>
          <View style={s.dot} />
          <Text style={s.small}>{counted(members, 'pessoa')}</Text>
        </View>
      )}
      {!!(min_age || encrypted || invite_only) && (
        <View style={s.row}>
          {!!min_age && <Tag icon="shield" label={`${min_age}+ anos`} />}
          {encrypted && <Tag icon="lock" label="Cifrado" />}
          {invite_only && <Tag icon="key" label="Só convite" />}
        </View>
      )}
    </View>
  );
}

/** Why an invite leads nowhere. */
export function InviteDead({ preview }: { preview: InvitePreview }) {
  // The state is turned into its text by `inviteStateText`; the alert role has screen readers
  // announce it at once.
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View role="alert" aria-live="assertive" style={s.card}>
      <View style={s.badge}>
        <Icon n="link" s={28} c={t.de} />
      </View>
      <Text role="heading" aria-level={1} style={s.title}>
        Convite indisponível
      </Text>
      <Text style={s.text}>{inviteStateText(preview.state)}</Text>
    </View>
  );
}

/**
 * `badge` appends two hex digits of opacity to the theme colour, 1f being 31 of 255 or about 12%,
 * so `t.de` has to be a six-digit hex colour.
 */
const makeStyles = styles((t) => ({
  card: {
    alignItems: 'center',
    gap: 12,
    padding: 24,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radius + 4,
    backgroundColor: t.card,
  },
  title: { maxWidth: '100%', fontFamily: DISPLAY, fontSize: 24, textAlign: 'center', color: t.fg },
  text: { maxWidth: '100%', fontFamily: t.font, fontSize: 14.5, lineHeight: 21, textAlign: 'center', color: t.mf },
  inviter: { fontWeight: '700', color: t.fg },
  small: { fontFamily: t.font, fontSize: 13, fontWeight: '600', color: t.fg },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: t.ok },
  badge: { padding: 18, borderRadius: 99, backgroundColor: `${t.de}1f` },
}));
