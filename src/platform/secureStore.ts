import * as store from 'expo-secure-store';

/** Small texts that stay on the device: the phone keeps them encrypted, a browser in its local storage. */
export const secureStore = {
  /** Whether strangers may use the device after this user. */
  isShared: false,
  get: (key: string): Promise<string | null> => store.getItemAsync(key),
  set: (key: string, value: string): Promise<void> => store.setItemAsync(key, value),
  remove: (key: string): Promise<void> => store.deleteItemAsync(key),
};
