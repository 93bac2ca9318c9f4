import { Text, View } from 'react-native';
import { fontOf } from './font';
import { Icon, type IconName } from './Icon';
import { ink } from './ink';
import { styles, type ThemeTokens, useStyles, useTheme } from './theme';
import { mix, readableAccent } from './themes/contrast';

const TONES = {
  plain: (t: ThemeTokens) => [t.fg, t.sec],
  muted: (t: ThemeTokens) => [t.mf, t.sec],
  accent: (t: ThemeTokens) => [t.prt, mix(t.card, t.pr, 0.14)],
  ok: (t: ThemeTokens) => [t.ok, mix(t.card, t.ok, 0.12)],
  alert: (t: ThemeTokens) => [t.de, mix(t.card, t.de, 0.1)],
} satisfies Record<string, (t: ThemeTokens) => [text: string, ground: string]>;

interface Props {
  label: string;
  /** What a screen reader says in place of the label. */
  name?: string;
  icon?: IconName;
  tone?: keyof typeof TONES;
}

/** A word about what it stands beside. */
export function Tag({ label, name, icon, tone = 'plain' }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const [wanted, ground] = TONES[tone](t);
  const color = readableAccent(wanted, { fg: t.fg, card: ground });
  return (
    <View style={[s.tag, { backgroundColor: ground }]}>
      {icon && <Icon n={icon} s={12} w={2.5} c={color} />}
      <Text aria-label={name} numberOfLines={1} style={[s.label, { color }]}>
        {label}
      </Text>
    </View>
  );
}

/** A word that calls for attention, on a ground as near that colour as can be read on. */
export function Flag({ label, color }: { label: string; color: string }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return <Text style={[s.flag, { backgroundColor: ink(color, t) }]}>{label}</Text>;
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  const borderRadius = look === 'compact' ? 4 : 99;
  return {
    tag: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 4,
      maxWidth: '100%',
      paddingHorizontal: 8,
      paddingVertical: 3,
      borderRadius,
    },
    label: f(11.5, { flexShrink: 1, fontWeight: '600' }),
    flag: f(10.5, {
      flexShrink: 0,
      minWidth: 18,
      paddingHorizontal: 6,
      paddingVertical: 2,
      borderRadius,
      fontWeight: '700',
      textAlign: 'center',
      color: t.card,
    }),
  };
});
