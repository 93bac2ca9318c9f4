import { ActivityIndicator, Pressable, Text } from 'react-native';
import { MONO } from '../themes/themeTokens';
import { Icon } from './Icon';
import type { IconName } from './iconPaths';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  label: string;
  /** What a screen reader says where the label alone does not tell what it is about. */
  name?: string;
  /** What a screen reader adds, such as why the button is off. */
  hint?: string;
  onPress(): void;
  primary?: boolean;
  danger?: boolean;
  /** The colour of its frame and label, or of the whole button when it is primary. */
  tint?: string;
  disabled?: boolean;
  busy?: boolean;
  /** The label beside the spinner. */
  busyLabel?: string;
  icon?: IconName;
  /** Takes the free width of its row. */
  flex?: boolean;
  /** For the end of a list's row. */
  small?: boolean;
}

export function Botao({
  label,
  name,
  hint,
  onPress,
  primary,
  danger,
  tint,
  disabled,
  busy,
  busyLabel,
  icon,
  flex,
  small,
}: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const own = danger ? t.de : tint;
  const color = primary ? (own ? t.card : t.onPr) : (own ?? t.fg);
  const text = busy ? busyLabel : label;
  return (
    <Pressable
      role="button"
      aria-label={name ?? text ?? label}
      accessibilityHint={hint}
      aria-busy={busy}
      disabled={disabled || busy}
      onPress={onPress}
      style={({ pressed }) => [
        s.button,
        primary && s.primary,
        own && { borderColor: own },
        own && primary && { backgroundColor: own },
        flex && s.flex,
        small && s.small,
        disabled ? s.disabled : pressed && s.pressed,
      ]}
    >
      {busy ? <ActivityIndicator aria-hidden color={color} /> : icon && <Icon n={icon} s={small ? 16 : 18} c={color} />}
      {!!text && <Text style={[s.label, small && s.smallLabel, { color }]}>{text}</Text>}
    </Pressable>
  );
}

const makeStyles = styles((t, look) => ({
  button: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: t.control + 4,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: look === 'compact' ? 4 : t.radiusSm,
    backgroundColor: t.card,
  },
  primary: { borderColor: t.pr, backgroundColor: t.pr },
  flex: { flexGrow: 1, flexShrink: 1, flexBasis: 140 },
  small: { gap: 6, minWidth: 64, minHeight: t.controlSm + 4, paddingHorizontal: 12, paddingVertical: 4 },
  pressed: { opacity: 0.75 },
  disabled: { opacity: 0.45 },
  label: {
    flexShrink: 1,
    minWidth: 0,
    fontFamily: look === 'compact' ? MONO : t.font,
    fontSize: t.textSize + 1,
    fontWeight: '600',
    textAlign: 'center',
  },
  smallLabel: { fontSize: 13.5 },
}));
