import Constants from 'expo-constants';
import { checkForUpdateAsync, fetchUpdateAsync, isEnabled, reloadAsync } from 'expo-updates';

/** The app as it is installed; none in a browser, which loads the newest one each time. */
export const installed: { platform: string; version: string } | null = {
  platform: 'android',
  version: Constants.expoConfig?.version ?? '0.0.0',
};

/** Over-the-air updates of the app's scripts, without the store; null in a build without an update server. */
export const bundleService = isEnabled
  ? { check: checkForUpdateAsync, fetch: fetchUpdateAsync, reload: reloadAsync }
  : null;
