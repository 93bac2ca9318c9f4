import type { IMyDevice } from 'matrix-js-sdk';
import { letters } from '../base/strings';
import type { DeviceTrust } from '../crypto/deviceTrust';

/** A device on which the account is signed in. */
export interface OwnDevice {
  id: string;
  name: string;
  lastSeen?: number;
  ip?: string;
  /** The one that this app runs on. */
  current: boolean;
  /** Absent where the devices' trust is not known. */
  verified?: boolean;
}

type Trust = Pick<DeviceTrust, 'id' | 'verified' | 'signedByOwner'>;

/** The current device first, then the last seen. */
export const myDevices = (devices: IMyDevice[], currentId: string | null, trust?: Trust[]): OwnDevice[] => {
  const trusted = trust && new Set(trust.filter((one) => one.verified || one.signedByOwner).map(({ id }) => id));
  return devices
    .map(
      ({ device_id: id, display_name, last_seen_ts, last_seen_ip }): OwnDevice => ({
        id,
        name: display_name?.trim() || id,
        ...(last_seen_ts && { lastSeen: last_seen_ts }),
        ...(last_seen_ip && { ip: last_seen_ip }),
        current: id === currentId,
        ...(trusted && { verified: trusted.has(id) }),
      }),
    )
    .toSorted((a, b) => Number(b.current) - Number(a.current) || (b.lastSeen ?? 0) - (a.lastSeen ?? 0));
};

export const DEVICE_NAME_MAX = 60;

/** Why a name is refused; empty for a valid one. */
export const deviceNameError = (name: string): string => {
  const length = letters(name.trim());
  if (!length) return 'Dê um nome para o aparelho.';
  return length > DEVICE_NAME_MAX ? `Use até ${DEVICE_NAME_MAX} letras.` : '';
};
