import { secureStore } from '../../platform/secureStore';

// These belong to the device: none of them names an account.
export const ON = 'bv.ircext.ligado';
export const CONSENT = 'bv.ircext.aceite';
export const CHANNELS = 'bv.ircext.canais';

/**
 * At sign-out. The next account must not be taken into these channels; the one that leaves has them on the server. A
 * phone keeps its switch and its consent; a browser, which several people may use, keeps nothing.
 */
export async function esquecerOutrasRedes(): Promise<void> {
  const keys = secureStore.isShared ? [CHANNELS, ON, CONSENT] : [CHANNELS];
  await Promise.allSettled(keys.map(secureStore.remove));
}
