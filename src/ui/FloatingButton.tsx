import { Pressable } from 'react-native';
import { Icon } from './Icon';
import type { IconName } from './iconPaths';
import { useLift } from './lift';
import { styles, useStyles, useTheme } from './theme';

/** Padding for the end of a list, so that the button doesn't cover its last row. */
export const FLOATING_BUTTON_ROOM = 88;

interface Props {
  n: IconName;
  label: string;
  primary?: boolean;
  onPress(): void;
}

/** Floating action button over a list's lower right corner, for making something new. */
export function FloatingButton({ n, label, primary, onPress }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const bottom = useLift() + 16;
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [s.button, primary ? s.primary : s.plain, { bottom }, pressed && s.pressed]}
    >
      <Icon n={n} s={24} c={primary ? t.onPr : t.fg} />
    </Pressable>
  );
}

const makeStyles = styles((t, look) => ({
  button: {
    position: 'absolute',
    right: 16,
    alignItems: 'center',
    justifyContent: 'center',
    width: 56,
    height: 56,
    borderRadius: look === 'compact' ? 8 : 18,
    boxShadow: '0 4px 14px #00000038',
  },
  primary: { backgroundColor: t.pr },
  plain: { borderWidth: 1, borderColor: t.bd, backgroundColor: t.card },
  pressed: { opacity: 0.8 },
}));
