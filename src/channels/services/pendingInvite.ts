// An invite is stored on the device while its user signs in. Storage errors are ignored: at worst the link has to be
// opened again.
import { onAddress, openedWith } from '../../platform/deepLinks';
import { secureStore } from '../../platform/secureStore';
import { decodePendingInvite, encodePendingInvite, inviteCodeFromUrl, PENDING_INVITE_KEY } from '../invites';

export const savePendingInvite = (code: string): Promise<void> =>
  secureStore.set(PENDING_INVITE_KEY, encodePendingInvite(code)).catch(() => {});

export const loadPendingInvite = (): Promise<string | null> =>
  secureStore.get(PENDING_INVITE_KEY).then(decodePendingInvite, () => null);

const SIGNED_IN_KEY = `${PENDING_INVITE_KEY}.signedIn`;

/** Notes that the user signed in because of that invite: the app then follows it by itself, once. */
export const noteSignIn = (code: string): Promise<void> => secureStore.set(SIGNED_IN_KEY, code).catch(() => {});

export const signedInFor = (): Promise<string | null> => secureStore.get(SIGNED_IN_KEY).catch(() => null);

export const forgetSignIn = (): Promise<void> => secureStore.remove(SIGNED_IN_KEY).catch(() => {});

export const clearPendingInvite = (): Promise<void> => secureStore.remove(PENDING_INVITE_KEY).catch(() => {});

export const initialUrl = (): Promise<string | null> => openedWith().catch(() => null);

/** Follows the invite links that are opened while the app runs. */
export const onInviteUrl = (listener: (code: string) => void): (() => void) =>
  onAddress((address) => {
    const code = inviteCodeFromUrl(address);
    if (code) listener(code);
  });
