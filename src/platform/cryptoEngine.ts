import { Paths } from 'expo-file-system';
import { type TurboModule, TurboModuleRegistry } from 'react-native';
import type { LigacoesDaCifra } from '../crypto/motor/motor';
import { nativeEngine } from '../crypto/motor/nativeMotor';

/** The folder that lasts as long as the app is installed. */
export const documentsAddress: string = Paths.document.uri;

/** A phone has its engine at hand. */
export async function fetchEngine(): Promise<unknown> {
  return;
}

/** The engine is a native module of the phone build; a build without it fails here. */
export async function loadEngine(): Promise<LigacoesDaCifra> {
  TurboModuleRegistry.getEnforcing<TurboModule & { install(): void }>('VorlaCifra').install();
  return nativeEngine();
}

/** A phone keeps the store of an earlier sign-in, encrypted under a passphrase that only the app can read. */
export async function forgetStore(_folder: string, _passphraseKey: string): Promise<void> {}
