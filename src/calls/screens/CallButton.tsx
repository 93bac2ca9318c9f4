/*
 * Draws the icon button that the call's bar and its controls share. The caller picks the icon, the
 * spoken label and a tone, and the sizes of corner and icon follow from `size`.
 */
import { Pressable } from 'react-native';
import { tapGuardKey } from '../../platform/views/TapGuard';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { pressedState } from '../../ui/pressed';
import { CALL, TONES } from './palette';

interface Props {
  n: IconName;
  label: string;
  onPress(): void;
  tone?: keyof typeof TONES;
  size?: number;
  round?: boolean;
  /**
   * Leave it out for a plain action, which then gets no pressed state at all. False is different:
   * it marks a toggle that is off.
   */
  on?: boolean;
}

/**
 * The icon is 23 from a size of 56 upwards and shrinks with smaller buttons: 36 × 0.45 is 16.2,
 * rounded to 16. A round button takes half its size as the radius, so 36 gives 18. `flexShrink`
 * lets a crowded row narrow its buttons below `size`.
 */
export function CallButton({ n, label, onPress, tone = 'dark', size = 56, round, on }: Props) {
  return (
    <Pressable
      key={tapGuardKey(label)}
      role="button"
      aria-label={label}
      {...(on !== undefined && pressedState(on))}
      onPress={() => onPress()}
      style={({ pressed }) => ({
        alignItems: 'center',
        justifyContent: 'center',
        flexShrink: 1,
        width: size,
        height: size,
        borderRadius: round ? size / 2 : 18,
        backgroundColor: TONES[tone],
        opacity: pressed ? 0.8 : 1,
      })}
    >
      <Icon n={n} s={size >= 56 ? 23 : Math.round(size * 0.45)} c={tone === 'light' ? CALL.bg : '#fff'} />
    </Pressable>
  );
}

/** What a microphone's button shows and says. */
export const micLook = (isArmed: boolean) =>
  ({ n: isArmed ? 'mic' : 'micOff', label: isArmed ? 'Desligar microfone' : 'Ligar microfone' }) as const;
