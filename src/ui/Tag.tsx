/*
 * Draws a small label whose tone picks a pair of colours, one for the text and one for the ground.
 * The text colour then goes through `readableAccent` together with the ground, and the result
 * colours both label and icon.
 */
import { Text, View } from 'react-native';
import { mix, readableAccent } from '../themes/contrast';
import type { ThemeTokens } from '../themes/themeTokens';
import { fontOf } from './font';
import { Icon } from './Icon';
import type { IconName } from './iconPaths';
import { styles, useStyles, useTheme } from './theme';

/**
 * The last three tones mix their ground from the card colour and a colour of the theme, so it
 * follows the theme. `satisfies` checks the entries but keeps their keys, which makes a new entry
 * a valid `tone` at once.
 */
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

/** A small label that says something of what it stands beside. */
export function Tag({ label, name, icon, tone = 'plain' }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const [wanted, ground] = TONES[tone](t);
  // The ground is passed as `card` because the text stands on the tag's own ground, not on the
  // card around it.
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

const makeStyles = styles((t, look) => ({
  tag: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    maxWidth: '100%',
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: look === 'compact' ? 4 : 99,
  },
  label: fontOf(t, look)(11.5, { flexShrink: 1, fontWeight: '600' }),
}));
