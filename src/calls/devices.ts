// Volumes and devices, as the sheets of a call show them.

import { number } from '../base/json';
import type { MediaDevice } from '../platform/calls/callMedia';
import { clampVolume, type DeviceKind, PERSON_VOLUME_MAX } from './prefs';

export const VOLUME_PRESETS = [0, 0.5, 1, 1.5, PERSON_VOLUME_MAX];

/**
 * Rounds to twentieths, so that repeated steps stay on multiples of 5% without floating-point
 * residue: 0.7 + 0.1 gives 0.7999999999999999, which becomes 16 / 20 = 0.8. Clamping comes last,
 * so it also bounds the rounded value.
 */
export const stepVolume = (value: number, delta: number): number =>
  clampVolume(Math.round((number(value, 1) + delta) * 20) / 20);

export const volumeText = (value: number): string => `${Math.round(value * 100)}%`;

export const DEVICE_KINDS: { kind: DeviceKind; label: string }[] = [
  { kind: 'audioinput', label: 'Microfone' },
  { kind: 'videoinput', label: 'Câmera' },
  { kind: 'audiooutput', label: 'Alto-falante' },
];

export type Device = 'microphone' | 'camera';

export const DEVICE_ERRORS: Record<Device, string> = {
  microphone: 'Microfone indisponível ou bloqueado',
  camera: 'Câmera indisponível ou bloqueada',
};

type Listed = readonly Pick<MediaDevice, 'deviceId'>[];

/** The device after the current one, round and round. An unknown current device counts as the first. */
export function nextDevice(devices: Listed, currentId?: string): string | undefined {
  if (devices.length < 2) return undefined;
  const place = devices.findIndex(({ deviceId }) => deviceId === currentId);
  // An unknown id has place -1, raised to 0, so the second device follows. With three devices,
  // place 2 gives 3 % 3 = 0, back to the first.
  return devices[(Math.max(0, place) + 1) % devices.length]?.deviceId;
}

/**
 * Browsers leave labels empty until access is granted; a blank one at index 0 of `videoinput`
 * becomes "Câmera 1".
 */
export const mediaDeviceName = ({ label }: Pick<MediaDevice, 'label'>, kind: string, index: number): string =>
  label.trim() || `${DEVICE_KINDS.find((known) => known.kind === kind)?.label ?? 'Aparelho'} ${index + 1}`;

/**
 * A chosen device that is no longer listed gives way to "default", then to the first one; an empty
 * list gives undefined.
 */
export const activeDeviceId = (devices: Listed, chosenId?: string): string | undefined =>
  [chosenId, 'default'].find((id) => devices.some(({ deviceId }) => deviceId === id)) ?? devices[0]?.deviceId;
