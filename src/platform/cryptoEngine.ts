import { Paths } from 'expo-file-system';
import { type TurboModule, TurboModuleRegistry } from 'react-native';
import type { LigacoesDaCifra } from '../crypto/motor/motor';
import { nativeEngine } from '../crypto/motor/nativeMotor';
import { phoneEngine } from '../crypto/motor/phoneMotor';
import EnginePage from './hiddenPages/EnginePage';
import { pageOpener } from './hiddenPages/HiddenPages';
import { secureStore } from './secureStore';

/** The folder that lasts as long as the app is installed. */
export const documentsAddress: string = Paths.document.uri;

/** Nothing to prefetch: a phone has its engine installed. */
export async function fetchEngine(): Promise<unknown> {
  return;
}

/** Falls back to the browser's engine, in a hidden page, where the build has no native module. */
export async function loadEngine(): Promise<LigacoesDaCifra> {
  const native = TurboModuleRegistry.get<TurboModule & { install(): void }>('VorlaCifra');
  native?.install();
  const { pageEngine } = await import('../crypto/motor/page/pageMotor');
  return phoneEngine(native ? nativeEngine() : undefined, pageEngine(pageOpener(EnginePage)), secureStore);
}

/** A phone keeps the store of an earlier sign-in, encrypted under a passphrase that only the app can read. */
export async function forgetStore(_folder: string, _passphraseKey: string): Promise<void> {}
