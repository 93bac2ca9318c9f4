/*
 * Draws one member of a channel as a pressable row: avatar, name with its marks, and an icon at
 * the right for what the member is doing. The activity is worked out once per render by whatDoes
 * and feeds both the icon and the accessibility label, so the two agree. The row keeps no state,
 * and memo skips a render when the props are shallowly equal, which helps only if the caller
 * passes stable member objects and a stable onPress.
 */
import { memo } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { MemberEntry } from '../../session/records';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { RoleName } from '../../ui/RoleName';
import { styles, useStyles, useTheme } from '../../ui/theme';

interface Props {
  m: MemberEntry;
  /** The member is the user. */
  me: boolean;
  /** The member is in one of the channel's voice sessions. */
  voice: boolean;
  /** The member's account, where the list has the name twice. */
  account?: string;
  /**
   * Without it the row is disabled and loses its button role.
   */
  onPress?(id: string, name: string): void;
}

/** Somebody in a channel, with what they are doing. */
export const MemberRow = memo(function MemberRow({ m, me, voice, account, onPress }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const doing = whatDoes(m, voice);
  const name = `${m.name}${me ? ' (você)' : ''}`;
  return (
    <Pressable
      role={onPress && 'button'}
      aria-label={[name, account, doing?.text].filter(Boolean).join(', ')}
      disabled={!onPress}
      onPress={() => onPress?.(m.id, m.name)}
      style={({ pressed }) => [s.row, isAway(m) && s.away, pressed && s.pressed]}
    >
      <Avatar id={m.id} name={m.name} size={30} presence={m.presence} />
      <Text numberOfLines={1} style={s.name}>
        <RoleName power={m.power} name={name} t={t} />
        {!!account && <Text style={s.account}> {account}</Text>}
        {m.muted && ' · sem voz'}
        {m.apps?.includes('irc') && <Text aria-label="Conectado por um cliente IRC"> · IRC</Text>}
      </Text>
      <View>{doing && <Icon n={doing.icon} s={16} c={t[doing.color]} />}</View>
    </Pressable>
  );
});

const isAway = ({ presence }: MemberEntry): boolean => presence === 'unavailable' || presence === 'offline';

/**
 * The order of the tests is the priority. A member in voice who is also typing shows only "em
 * voz", and typing wins over an "unavailable" presence. An offline member who does neither gives
 * null: no icon and nothing added to the label, only the faded row. The const assertions keep each
 * colour a literal, so that it can index the theme.
 */
const whatDoes = ({ typing, presence }: MemberEntry, voice: boolean) => {
  if (voice) return { icon: 'volume', text: 'em voz', color: 'ok' } as const;
  if (typing) return { icon: 'edit', text: 'digitando', color: 'prt' } as const;
  return presence === 'unavailable' ? ({ icon: 'clock', text: 'ausente', color: 'mf' } as const) : null;
};

const makeStyles = styles((t) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 44,
    paddingHorizontal: 20,
    paddingVertical: 6,
  },
  away: { opacity: 0.65 },
  pressed: { backgroundColor: t.sec },
  account: { color: t.mf },
  name: { flex: 1, fontFamily: t.mono, fontSize: 14.5, lineHeight: 21, writingDirection: 'ltr', color: t.fg },
}));
