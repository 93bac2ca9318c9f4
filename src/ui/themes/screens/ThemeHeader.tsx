/*
 * Draws a bar with a back button, a title and whatever the caller puts in `right`, and apart from
 * it a pill-shaped button with an icon and a text. Neither keeps state: presses go straight to the
 * caller's handlers. The bar does not create the pill itself; they share one set of styles.
 */
import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { Icon, type IconName } from '../../Icon';
import { IconBtn } from '../../IconBtn';
import { styles, useStyles, useTheme } from '../../theme';

/** The bar over the themes and their editor. */
export function ThemeHeader({ title, onBack, right }: { title: string; onBack(): void; right: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.bar}>
      <IconBtn n="back" label="Voltar" size={40} onPress={onBack} />
      <Text role="heading" aria-level={1} numberOfLines={1} style={s.title}>
        {title}
      </Text>
      {right}
    </View>
  );
}

export function HeadAction({ icon, label, onPress }: { icon: IconName; label: string; onPress(): void }) {
  const s = useStyles(makeStyles);
  // The icon takes its colour as a prop and not from a style, so the theme is read here too. It is
  // the same `onPr` as the label's, so both match on the `pr` background.
  const t = useTheme();
  return (
    <Pressable role="button" hitSlop={6} onPress={onPress} style={({ pressed }) => [s.action, pressed && s.pressed]}>
      <Icon n={icon} s={16} c={t.onPr} />
      <Text style={s.label}>{label}</Text>
    </Pressable>
  );
}

/**
 * `minHeight` lets the bar and the pill grow with enlarged text.
 */
const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 56,
    paddingLeft: 8,
    paddingRight: 12,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
  },
  title: {
    flex: 1,
    fontFamily: t.display,
    fontSize: 19,
    fontWeight: '700',
    color: t.fg,
  },
  action: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: t.controlSm,
    paddingLeft: 10,
    paddingRight: 14,
    borderRadius: 99,
    backgroundColor: t.pr,
  },
  pressed: { opacity: 0.75 },
  label: { fontFamily: t.font, fontSize: 13.5, fontWeight: '600', color: t.onPr },
}));
