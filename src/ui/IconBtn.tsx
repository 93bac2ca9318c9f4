import { Pressable, Text, View } from 'react-native';
import { Icon, type IconName } from './Icon';
import { styles, useStyles, useTheme } from './theme';
import { readableOn } from './themes/contrast';

interface Props {
  n: IconName;
  onPress(): void;
  label: string;
  /** On a surface of its own. */
  soft?: boolean;
  size?: number;
  color?: string;
  bg?: string;
  badge?: string | number;
  disabled?: boolean;
}

export function IconBtn({ n, onPress, label, soft, size = 36, color, bg, badge, disabled }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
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
        { width: size, height: size, borderRadius: Math.min(size / 2, corner) },
        { backgroundColor: bg ?? (soft ? t.sec : undefined), opacity: disabled ? 0.35 : pressed ? 0.7 : 1 },
      ]}
    >
      <Icon n={n} s={Math.round(size * 0.52)} c={color ?? t.fg} />
      {!!badge && (
        <View style={s.badge}>
          <Text style={s.count}>{badge}</Text>
        </View>
      )}
    </Pressable>
  );
}

const makeStyles = styles((t) => ({
  button: { alignItems: 'center', justifyContent: 'center' },
  badge: {
    position: 'absolute',
    top: -4,
    right: -4,
    minWidth: 17,
    minHeight: 17,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 3,
    borderWidth: 2,
    borderColor: t.card,
    borderRadius: 99,
    backgroundColor: t.de,
  },
  count: { fontFamily: t.font, fontSize: 11, lineHeight: 13, fontWeight: '700', color: readableOn(t.de) },
}));
