/*
 * Renders a card for somebody who asks to talk: who they are, which channels they share with the
 * user, and four buttons. Accepting, refusing and accepting as a friend run through one shared
 * `useAction`, so they have a common busy state and a common error, which `Outcome` shows below
 * them. Reporting goes to `app.report` instead and is merely disabled while an answer is under
 * way.
 */
import { memo } from 'react';
import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { shortWhen } from '../../base/dates';
import { dotted } from '../../base/strings';
import type { ContactRequest } from '../../session/people/invitations';
import { accountBeside } from '../../text/nick';
import { ActionButton } from '../../ui/ActionButton';
import { Avatar } from '../../ui/Avatar';
import { Botao } from '../../ui/Botao';
import { compact } from '../../ui/compact';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useToday } from '../../ui/useClock';
import { useSession } from '../../ui/useSession';

/** A contact request, with the buttons that answer it. */
export const RequestRow = memo(({ app, request }: { app: AppContext; request: ContactRequest }) => {
  const s = useStyles(makeStyles);
  const { session, nav } = app;
  const action = useAction();
  const today = useToday();
  const { roomId, userId, name, ts } = request;
  const common = useSession(session, (of) => of.commonChannels(userId));

  // Both accepting buttons end here and differ in `befriend` alone. The room is opened after
  // `acceptContact` has resolved; if that rejects, `openRoom` is skipped and the user stays on the
  // card.
  const accept = async (befriend: boolean) => {
    await session.acceptContact(roomId, befriend);
    nav.openRoom(roomId);
  };
  // Builds the props that the three answering buttons have in common. `name` adds the person to
  // the label, as in "Recusar: Ana", so that equal buttons on several cards can be told apart.
  const answer = (label: string, change: () => Promise<void>) => ({
    label,
    name: `${label}: ${name}`,
    small: true,
    action,
    change,
  });
  return (
    <View role="group" aria-label={`Pedido de contato de ${name}`} style={s.request}>
      <View style={s.person}>
        <Avatar id={userId} name={name} size={s.avatar.width} />
        <View style={s.about}>
          <Text numberOfLines={1} style={s.name}>
            {name}
          </Text>
          <Text style={s.text}>
            {dotted(accountBeside(name, userId, session.userId), 'quer falar com você', shortWhen(ts, today))}
          </Text>
          <Text style={[s.text, !common.length && s.stranger]}>{commonText(common)}</Text>
        </View>
      </View>
      <View style={s.answers}>
        <ActionButton primary {...answer('Aceitar', () => accept(false))} />
        <ActionButton {...answer('Recusar', () => session.refuseContact(roomId))} />
        <ActionButton {...answer('Adicionar como amigo', () => accept(true))} />
        <Botao
          small
          danger
          label="Denunciar"
          name={`Denunciar ${name}`}
          disabled={action.busy}
          onPress={() => app.report({ kind: 'user', userId, name, roomId })}
        />
      </View>
      <Outcome error={action.error} />
    </View>
  );
});

/**
 * Names at most three channels and counts the rest: for a, b, c, d and e it gives "Em comum: #a,
 * #b, #c +2". With three or fewer, `others` is 0 and the suffix is left out.
 */
const commonText = (channels: string[]): string => {
  if (!channels.length) return 'Nenhum canal em comum';
  const first = channels.slice(0, 3).map((name) => `#${name}`);
  const others = channels.length - first.length;
  return `Em comum: ${first.join(', ')}${others ? ` +${others}` : ''}`;
};

/**
 * `avatar` is not applied to a view; it carries the rounded, scaled size that the component reads
 * as `s.avatar.width`. The default for `ff` applies when `compact` gives no font of its own.
 */
const makeStyles = styles((t, look) => {
  const { k, ff = t.font } = compact(look === 'compact');
  return {
    request: {
      gap: 12,
      marginHorizontal: 12,
      marginTop: 12,
      padding: 14,
      borderRadius: t.radius,
      backgroundColor: t.sec,
    },
    person: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    avatar: { width: Math.round(44 * k) },
    about: { flex: 1, gap: 2 },
    name: { fontFamily: ff, fontSize: 15.5 * k, fontWeight: '700', color: t.fg },
    text: { fontFamily: ff, fontSize: 13 * k, lineHeight: 18 * k, color: t.mf },
    stranger: { color: t.wa },
    answers: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  };
});
