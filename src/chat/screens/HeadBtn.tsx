/*
 * Draws a square icon button with the given side, coloured by the caller or else by the theme's
 * foreground.
 */
import { Pressable } from 'react-native';
import { Icon, type IconName } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';

interface Props {
  n: IconName;
  label: string;
  onPress(): void;
  size?: number;
  color?: string;
}

/** A button in the bar of a conversation. */
export function HeadBtn({ n, label, onPress, size = 36, color }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The hitSlop adds 4 on each side, so the default 36 responds over 44 by 44.
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed }) => [s.button, size >= 38 && s.large, { width: size, height: size }, pressed && s.pressed]}
    >
      <Icon n={n} s={18} c={color ?? t.fg} />
    </Pressable>
  );
}

/**
 * From a size of 38 the large style overrides the radius, 12 instead of 10; in the compact look
 * both are 6.
 */
const makeStyles = styles((t, look) => ({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: look === 'compact' ? 6 : 10,
    backgroundColor: t.sec,
  },
  large: { borderRadius: look === 'compact' ? 6 : 12 },
  pressed: { opacity: 0.7 },
}));
