import { Linking } from 'react-native';

/** The address that opened the app: an invitation, or the return from a sign-in elsewhere. */
export const openedWith = async (): Promise<string | null> => (await Linking.getInitialURL()) ?? null;

/** Follows addresses that are opened while the app runs. */
export function onAddress(listener: (address: string) => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
  return () => subscription.remove();
}

/** Where another page sends the browser to come back to the app. */
export const returnAddress = (): string => 'tarvelo://login';

/** Opens a page that comes back to `returnAddress()`. */
export const visit = (address: string): Promise<unknown> => Linking.openURL(address);

/** Puts another address in the place of the one that `openedWith` gave, where people can see it. */
export const showAddress = (_address: string): void => {};
