import { Linking } from 'react-native';

/** The deep link that opened the app: an invitation, or the redirect back from single sign-on. */
export const openedWith = async (): Promise<string | null> => (await Linking.getInitialURL()) ?? null;

/** Listens for deep links that are opened while the app runs. */
export function onAddress(listener: (address: string) => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
  return () => subscription.remove();
}

/** The redirect address with which another page, such as a sign-in, comes back to the app. */
export const returnAddress = (): string => 'tarvelo://login';

/** Opens a page that redirects to `returnAddress()`. */
export const visit = (address: string): Promise<unknown> => Linking.openURL(address);

/** Replaces the address that `openedWith` gave in the browser's address bar, which a phone doesn't have. */
export const showAddress = (_address: string): void => {};
