import Constants from 'expo-constants';
import { checkForUpdateAsync, fetchUpdateAsync, isEnabled, reloadAsync } from 'expo-updates';

/** The app as it is installed; none in a browser, which loads the newest one each time. */
export const installed: { platform: string; version: string } | null = {
  platform: 'android',
  version: Constants.expoConfig?.version ?? '0.0.0',
};

/** Changes the app's scripts without the store, where the build has an address for them. */
export const bundleService = isEnabled
  ? { check: checkForUpdateAsync, fetch: fetchUpdateAsync, reload: reloadAsync }
  : null;
