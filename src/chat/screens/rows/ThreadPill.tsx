import { Pressable, Text } from 'react-native';
import { AvatarStack } from '../../../ui/AvatarStack';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { RowContext } from '../../rowContext';
import { answersText, type Thread } from '../../timelineRows';

/** Opens the thread of a line. */
export function ThreadPill({ c, thread: { id, n, people } }: { c: RowContext; thread: Thread }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const text = `${answersText(n)} no fio`;
  return (
    <Pressable
      role="button"
      aria-label={`Abrir o fio, ${text}`}
      hitSlop={4}
      onPress={() => c.openThread(id)}
      style={({ pressed }) => [s.pill, pressed && s.pressed]}
    >
      <AvatarStack people={people} size={20} max={2} />
      <Icon n="msg" s={14} c={t.prt} />
      <Text style={s.text}>{text}</Text>
    </Pressable>
  );
}

const makeStyles = styles((t) => ({
  pill: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingLeft: 4,
    paddingRight: 12,
    paddingVertical: 2,
    borderRadius: 99,
    backgroundColor: `${t.pr}1a`,
  },
  pressed: { opacity: 0.7 },
  text: { fontFamily: t.font, fontSize: 12, fontWeight: '600', color: t.prt },
}));
