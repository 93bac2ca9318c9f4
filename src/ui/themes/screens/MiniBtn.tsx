/*
 * Draws a compact button with an icon and a label, sized by the theme's `controlSm`. It holds no
 * state and passes presses to the caller. The screen reader's text is a required prop of its own,
 * because the same short label can stand under several themes.
 */
import { Pressable, Text } from 'react-native';
import { Icon, type IconName } from '../../Icon';
import { styles, useStyles, useTheme } from '../../theme';

interface Props {
  icon: IconName;
  label: string;
  /** What a screen reader says, with the theme's name. */
  a11y: string;
  onPress(): void;
  danger?: boolean;
}

/** A small button under the card of a theme. */
export function MiniBtn({ icon, label, a11y, onPress, danger }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // One colour for both icon and label, so `danger` changes them together; the frame stays the
  // same.
  const color = danger ? t.de : t.fg;
  return (
    <Pressable
      role="button"
      aria-label={a11y}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed }) => [s.button, pressed && s.pressed]}
    >
      <Icon n={icon} s={15} c={color} />
      <Text style={[s.label, { color }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * `flexGrow` lets buttons in a row share the spare width, while each starts from the width of its
 * content.
 */
const makeStyles = styles((t) => ({
  button: {
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    minHeight: t.controlSm,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
    backgroundColor: t.card,
  },
  pressed: { backgroundColor: t.sec },
  label: { fontFamily: t.font, fontSize: 13, fontWeight: '600' },
}));
