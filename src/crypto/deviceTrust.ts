import { record } from '../base/json';

export interface DeviceTrust {
  id: string;
  name: string;
  verified: boolean;
  signedByOwner: boolean;
}

export interface PersonTrust {
  userId: string;
  /** Verified ones first, then by name. */
  devices: DeviceTrust[];
  /** The person has cross-signing keys. */
  hasIdentity: boolean;
  verified: boolean;
  /** Was verified before and is not any more. */
  changed: boolean;
}

export interface DeviceNotice {
  kind: 'identidade-mudou' | 'nao-verificado' | 'aparelho-novo';
  target: { userId: string; deviceId?: string };
  /** The name of the new device. */
  device?: string;
}

export const byTrust = (a: DeviceTrust, b: DeviceTrust): number =>
  Number(b.verified) - Number(a.verified) || a.name.localeCompare(b.name);

export function deviceNotice(trust: PersonTrust | null | undefined): DeviceNotice | null {
  if (!trust?.devices.length || !trust.hasIdentity) return null;
  const { userId } = trust;
  if (trust.changed) return { kind: 'identidade-mudou', target: { userId } };
  if (!trust.verified) return { kind: 'nao-verificado', target: { userId } };
  const device = trust.devices.find(({ verified }) => !verified);
  return device ? { kind: 'aparelho-novo', target: { userId, deviceId: device.id }, device: device.name } : null;
}

/** Bots have no devices worth a notice, and people may have turned the notice off. */
export const dmDeviceNotice = (
  trust: PersonTrust | null | undefined,
  { enabled, bot }: { enabled: boolean; bot: boolean },
): DeviceNotice | null => (enabled && !bot ? deviceNotice(trust) : null);

/** Account data {`on`}: whether direct conversations show device notices. */
export const VERIFY_NOTICE_EVENT = 'net.brevantis.verify_notice';

export const verifyNoticeOn = (content: unknown): boolean => record(content).on === true;

/** Marker to name. The order matters: the first that occurs decides, since user agents name related browsers too. */
const BROWSERS = [
  ['Edg/', 'Edge'],
  ['OPR/', 'Opera'],
  ['Firefox/', 'Firefox'],
  ['Chrome/', 'Chrome'],
  ['Safari/', 'Safari'],
] as const;
const SYSTEMS = [
  ['Windows', 'Windows'],
  ['Android', 'Android'],
  ['iPhone', 'iOS'],
  ['iPad', 'iOS'],
  ['Mac OS X', 'macOS'],
  ['Macintosh', 'macOS'],
  ['CrOS', 'ChromeOS'],
  ['Linux', 'Linux'],
] as const;

/** Dormant: the app's devices are called by `DEVICE_NAME`. */
export const deviceName = (userAgent: string, fallback = 'Vorla'): string =>
  [BROWSERS, SYSTEMS]
    .map((markers) => markers.find(([marker]) => userAgent.includes(marker))?.[1])
    .filter(Boolean)
    .join(' no ') || fallback;
