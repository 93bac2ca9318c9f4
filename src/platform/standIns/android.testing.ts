// The fake phone of every `*.native.test.ts`: the app's code is real, and only the device's packages are mocked. Each
// behaves, and refuses, as the source of its Android side says.
import './audio.testing';
import './crypto.testing';
import './notifications.testing';
import './pictures.testing';
import { beforeEach, vi } from 'vitest';
import { contentAt } from './disk.testing';
import { note } from './system.testing';

export const secrets = new Map<string, string>();

beforeEach(() => secrets.clear());

/**
 * Keys may hold letters, digits, underscores, dots and hyphens: `a.b-1` passes, while `a:b`, `a/b`
 * and an empty key throw. The three calls below are async, so the throw reaches their caller as a
 * rejection.
 */
function checked(key: string): string {
  if (!/^[\w.-]+$/.test(key)) throw new Error('Invalid key provided to SecureStore.');
  return key;
}

vi.mock('expo-secure-store', () => ({
  // `??` turns a missing key into null, but lets a stored empty text through.
  getItemAsync: async (key: string) => secrets.get(checked(key)) ?? null,
  setItemAsync: async (key: string, value: string) => void secrets.set(checked(key), value),
  deleteItemAsync: async (key: string) => void secrets.delete(checked(key)),
}));

vi.mock('expo-sharing', () => ({
  isAvailableAsync: async () => true,
  // Notes the unescaped name and the length in bytes: `share a b.pdf 120` for an address that ends
  // in `a%20b.pdf`. `contentAt` throws for a missing file, so sharing one rejects before anything
  // is noted.
  shareAsync: async (uri: string) => note('share', decodeURI(uri).split('/').at(-1), contentAt(uri).length),
}));

vi.mock('expo', () => ({ isRunningInExpoGo: () => false, registerRootComponent: vi.fn() }));
vi.mock('expo-clipboard', () => ({ setStringAsync: async () => true }));
vi.mock('expo-constants', () => ({ default: { expoConfig: { version: '0.1.0' } } }));
vi.mock('expo-keep-awake', () => ({
  activateKeepAwakeAsync: async () => note('awake'),
  deactivateKeepAwake: async () => note('asleep'),
}));
vi.mock('expo-device', () => ({ isDevice: true, deviceName: null, modelName: 'Modelo' }));
vi.mock('expo-status-bar', () => ({ StatusBar: () => null }));
vi.mock('expo-updates', () => ({ isEnabled: false }));
// Fonts count as loaded on the first render.
vi.mock('expo-font', () => ({ useFonts: () => [true, null] }));
vi.mock('@expo-google-fonts/inter/400Regular', () => ({ Inter_400Regular: 1 }));
vi.mock('@expo-google-fonts/space-grotesk/700Bold', () => ({ SpaceGrotesk_700Bold: 2 }));
vi.mock('react-native-tcp-socket', () => ({ default: {} }));
