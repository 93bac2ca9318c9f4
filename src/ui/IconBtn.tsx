/*
 * Draws a square button with just an icon, whose size and corners follow from `size`, and puts an
 * optional badge over its upper right corner. Screen readers get `label` alone, as the badge is
 * hidden from them.
 */
import { Pressable, View } from 'react-native';
import { Count } from './Count';
import { Icon } from './Icon';
import type { IconName } from './iconPaths';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  n: IconName;
  onPress(): void;
  label: string;
  /** With a background. */
  soft?: boolean;
  size?: number;
  /** Of its corners; by default that of the theme. */
  radius?: number;
  color?: string;
  /**
   * Takes precedence over the background of `soft`.
   */
  bg?: string;
  /**
   * A number is capped by `Count`, a string is shown as it is. 0 and an empty string show no
   * badge.
   */
  badge?: string | number;
  badgeColor?: string;
  disabled?: boolean;
}

export function IconBtn({ n, onPress, label, soft, size = 36, radius, color, bg, badge, badgeColor, disabled }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Scales with the theme: at the default size, a theme radius of 14 gives 10 and one of 7 gives
  // 5. Half the size is the limit where it is used, which makes a circle.
  const corner = Math.round(((size < 38 ? 10 : 12) * t.radius) / 14);
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      hitSlop={6}
      style={({ pressed }) => [
        s.button,
        { width: size, height: size, borderRadius: Math.min(size / 2, radius ?? corner) },
        { backgroundColor: bg ?? (soft ? t.sec : undefined), opacity: disabled ? 0.35 : pressed ? 0.7 : 1 },
      ]}
    >
      <Icon n={n} s={Math.round(size * 0.52)} c={color ?? t.fg} />
      {!!badge && (
        <View aria-hidden style={s.badge}>
          <Count {...(typeof badge === 'number' ? { n: badge } : { label: badge })} color={badgeColor ?? t.de} />
        </View>
      )}
    </Pressable>
  );
}

const makeStyles = styles((t, look) => ({
  button: { alignItems: 'center', justifyContent: 'center' },
  badge: {
    position: 'absolute',
    top: -6,
    right: -6,
    borderWidth: 2,
    borderColor: t.card,
    borderRadius: look === 'compact' ? 6 : 99,
  },
}));
