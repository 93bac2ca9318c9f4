// An invite waits on the device while its user signs in. Nothing here fails: at worst the link is opened again.
import { onAddress, openedWith } from '../../platform/address';
import { secureStore } from '../../platform/secureStore';
import { decodePendingInvite, encodePendingInvite, inviteCodeFromUrl, PENDING_INVITE_KEY } from '../invites';

export const savePendingInvite = (code: string): Promise<void> =>
  secureStore.set(PENDING_INVITE_KEY, encodePendingInvite(code)).catch(() => {});

export const loadPendingInvite = (): Promise<string | null> =>
  secureStore.get(PENDING_INVITE_KEY).then(decodePendingInvite, () => null);

export const clearPendingInvite = (): Promise<void> => secureStore.remove(PENDING_INVITE_KEY).catch(() => {});

export const initialUrl = (): Promise<string | null> => openedWith().catch(() => null);

/** Follows the invite links that are opened while the app runs. */
export const onInviteUrl = (listener: (code: string) => void): (() => void) =>
  onAddress((address) => {
    const code = inviteCodeFromUrl(address);
    if (code) listener(code);
  });
