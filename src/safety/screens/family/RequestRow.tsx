/*
 * Draws one request as a pressable card, and the picture or tile that stands for its target. The
 * name, account and phrase are worked out once and feed both the visible text and the spoken
 * label, so the two agree. The tile is exported because approved entries show it too.
 */
import { Pressable, Text, View } from 'react-native';
import type { FamilyRequest } from '../../../api/family';
import { Avatar } from '../../../ui/Avatar';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { accountOf, ageTag, requestLine, requestName, requestPhrase } from '../../familyRequests';
import { TagChip } from '../TagChip';
import { textStyles } from '../textStyles';
import { FamilyCard, type Shown } from './pieces';

interface Props extends Pick<Shown, 'sum' | 'depName' | 'name'> {
  request: FamilyRequest;
  onOpen(request: FamilyRequest): void;
  /** The one to decide next. */
  first?: boolean;
}

export function RequestRow({ request, sum, depName, name, onOpen, first }: Props) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  const shown = requestName(request, name);
  const account = accountOf(request, sum.user);
  const phrase = requestPhrase(request, shown, depName);
  const tag = ageTag(request);
  // Empty parts are dropped from the spoken label: without an account it is the name, a comma, the
  // phrase and then "Abrir pedido", with no doubled comma.
  return (
    <FamilyCard rows accent={first}>
      <Pressable
        role="button"
        aria-label={`${[shown, account, phrase].filter(Boolean).join(', ')}. Abrir pedido`}
        onPress={() => onOpen(request)}
        style={({ pressed }) => [x.row, s.row, pressed && x.pressed]}
      >
        <TargetFace of={request} name={shown} size={42} />
        <View style={x.fill}>
          <View style={[x.row, s.title]}>
            <Text numberOfLines={1} style={[x.strong, s.name, request.kind === 'channel' && x.mono]}>
              {shown}
            </Text>
            {tag && <TagChip {...tag} />}
          </View>
          {!!account && <Text style={x.small}>{account}</Text>}
          <Text numberOfLines={2} style={x.small}>
            {requestLine(request, phrase)}
          </Text>
        </View>
        <Icon n="chevR" s={18} c={t.mf} />
      </Pressable>
    </FamilyCard>
  );
}

/**
 * A fixed colour rather than one of the theme's, paired with a white icon, so the contrast is the
 * same in each theme.
 */
const CHANNEL_COLOR = '#8a54b8';

/** The picture of a person, or the tile of a channel or an app. */
export function TargetFace({ of, name, size }: { of: { kind: string; target: string }; name: string; size: number }) {
  const [s, t] = [useStyles(makeStyles), useTheme()];
  // The leading '@' decides before kind is looked at, so kind merely separates channels from the
  // rest. The tile scales with size: 42 gives a radius of 11.76 and an icon of 21, and 30 gives
  // 8.4 and 15.
  if (of.target.startsWith('@')) return <Avatar id={of.target} name={name} size={size} />;
  const isChannel = of.kind === 'channel';
  return (
    <View style={[s.tile, isChannel && s.channel, { width: size, height: size, borderRadius: size * 0.28 }]}>
      <Icon n={isChannel ? 'hash' : 'grid'} s={size / 2} c={isChannel ? '#fff' : t.fg} />
    </View>
  );
}

/**
 * The name may shrink, so a long one is cut and the age tag beside it keeps its room. The channel
 * style comes after tile in the list, so its background wins.
 */
const makeStyles = styles((t) => ({
  row: { gap: 12, padding: 12, paddingBottom: 14 },
  title: { gap: 6 },
  name: { flexShrink: 1 },
  tile: { alignItems: 'center', justifyContent: 'center', backgroundColor: t.sec },
  channel: { backgroundColor: CHANNEL_COLOR },
}));
