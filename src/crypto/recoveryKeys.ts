/*
 * Creates, replaces and opens the recovery key behind the account's secret storage, with `this`
 * being the `E2ee` object. `setupKeys` makes a new key; `newPin` puts it in the vault, while
 * `newRecoveryKey` returns it as text. Going the other way, `usePin` and `useRecoveryKey` both
 * obtain the key bytes and end in `useKey`. `unsaved` holds a key that is in use but not yet in
 * the vault, so that a retry doesn't reset the account again. `pinKnown` is true, false, or null
 * for unknown.
 */
import { decodeRecoveryKey } from 'matrix-js-sdk/lib/crypto-api';
import { pause } from '../base/promises';
import type { E2ee } from './e2ee';
import { keyState } from './keyState';
import { randomPin, VaultError } from './pin';
import type { PinVault } from './pinVault';

type Bytes = Uint8Array<ArrayBuffer>;

const NO_CRYPTO = 'a cifra não carregou neste aparelho';

function vaultOf({ vault }: E2ee): PinVault {
  if (!vault) throw new Error('o cofre do PIN não está configurado');
  return vault;
}

/** Why a typed recovery key is refused; null for a good one. */
export function recoveryKeyError(typed: string): string | null {
  const key = typed.replace(/\s/g, '');
  if (!key) return 'Digite a chave de recuperação.';
  try {
    decodeRecoveryKey(key);
    return null;
  } catch {
    return 'Essa chave não está certa. Confira as letras (48 caracteres, em grupos de 4).';
  }
}

/** The account's recovery key, shown to the user or kept in the PIN vault. Dormant: no screen offers either yet. */
export const recoveryKeys = {
  get hasPin(): boolean | null {
    return this.facts.hasPin ?? null;
  },

  /** A new PIN that the user has not seen yet. */
  get pendingPin(): string | null {
    return this.pinStore?.get() ?? null;
  },

  /** Without a recovery key, who signs out here can't read the old messages anywhere else. */
  get logoutLosesHistory(): boolean {
    const { cryptoReady, loaded, hasRecovery } = this.facts;
    // Waits for `loaded`, because until then a missing `hasRecovery` may only mean that nobody has
    // looked yet.
    return cryptoReady && loaded && !hasRecovery;
  },

  pinSeen(): void {
    this.pinStore?.clear();
    this.emit();
  },

  async pinExists(): Promise<boolean | null> {
    if (!this.vault) return null;
    // A failed request gives null, which `??=` treats as unset, so the next call asks again. True
    // and false stay until another method changes them.
    this.pinKnown ??= await this.vault.info().then(
      ({ exists }) => exists,
      () => null,
    );
    return this.pinKnown;
  },

  /** Creates a PIN for an account without one. */
  maybeAutoPin(): void {
    // Compares with false on purpose: null means that the vault couldn't be asked, and an existing
    // PIN must not be answered with a new one.
    const wanted = this.facts.hasPin === false && ['sem-chave', 'sem-pin'].includes(keyState(this.facts));
    if (wanted && !this.pinning && !this.autoFailed) this.autoPin();
  },

  async autoPin(fresh = false): Promise<void> {
    // With a key still unsaved, the earlier attempt failed while storing, so the PIN that was
    // pending then is used again. Otherwise a new one is drawn.
    const pin = (this.unsaved && this.pendingPin) ?? randomPin();
    this.pinStore?.set(pin);
    try {
      await this.createPin(pin, fresh);
    } catch (error) {
      // Keeps `maybeAutoPin` from trying again and again. `startOver`, `recheckPin` and
      // `confirmPinReset` clear it.
      this.autoFailed = true;
      console.warn('PIN automático da cifra', error);
      // If no key is waiting, the PIN belongs to nothing and goes. If one is, the PIN stays for
      // the next attempt.
      if (!this.unsaved) this.pinStore?.clear();
      this.emit();
    }
  },

  createPin(pin: string, fresh = false): Promise<void> {
    // Only one creation runs at a time. A call made meanwhile gets the running promise, and its
    // own `pin` and `fresh` are ignored.
    this.pinning ??= this.newPin(pin, fresh).finally(() => {
      this.pinning = null;
    });
    return this.pinning;
  },

  async newPin(pin: string, fresh = false): Promise<void> {
    const vault = vaultOf(this);
    if (!this.unsaved) {
      // On a new device, `setupKeys` would replace the secret storage that the user could still
      // open with the old PIN, so this needs an explicit `fresh`.
      if (this.state === 'aparelho-novo' && !fresh) {
        throw new Error('Digite seu PIN (ou confirme por outro aparelho) antes de criar outro.');
      }
      // Kept before `store` is tried: the account already depends on this key, and losing it on a
      // network error would lock the storage. An existing backup is kept if its key is here and
      // `fresh` is false.
      this.unsaved = await this.setupKeys(fresh || !this.facts.hasBackupKey);
    }
    await vault.store(pin, this.unsaved);
    this.unsaved = null;
    this.pinKnown = true;
    await this.refresh();
  },

  /** Resets the account's secret storage, under a new recovery key. */
  async setupKeys(newBackup: boolean, onEncoded?: (key: string) => void): Promise<Bytes> {
    const { crypto } = this;
    if (!crypto) throw new Error(NO_CRYPTO);
    const recovery = await crypto.createRecoveryKeyFromPassphrase();
    if (!recovery.encodedPrivateKey) throw new Error('não foi possível gerar a chave');
    this.ssKey = { key: recovery.privateKey };
    const { privateKeysCachedLocally: cached } = await crypto.getCrossSigningStatus();
    // One missing key is enough to make a new set, as when master and self-signing are here but
    // user-signing isn't. A new identity ends earlier verifications, so a complete set is left
    // alone.
    if (!cached.masterKey || !cached.selfSigningKey || !cached.userSigningKey) {
      await crypto.bootstrapCrossSigning({ authUploadDeviceSigningKeys: this.uia, setupNewCrossSigning: true });
    }
    await crypto.bootstrapSecretStorage({
      // Returns the key made above instead of a new one, so that the key handed to the caller is
      // the one that opens the storage.
      createSecretStorageKey: async () => recovery,
      setupNewSecretStorage: true,
      setupNewKeyBackup: newBackup,
    });
    // Called only after both steps have succeeded, so that nobody writes down a key that opens
    // nothing.
    onEncoded?.(recovery.encodedPrivateKey);
    return recovery.privateKey;
  },

  /** Opens the account's secret storage on this device, and with it the old messages. */
  async useKey(key: Bytes): Promise<void> {
    const { crypto, client } = this;
    if (!crypto || !client) throw new Error(NO_CRYPTO);
    const stored = await client.secretStorage.getKey();
    if (!stored) throw new Error('Sua conta ainda não tem chave de recuperação.');
    const [id, description] = stored;
    // Checked before `ssKey` is set, so a wrong key never replaces the one in use.
    if (!(await client.secretStorage.checkKey(key, description))) {
      throw new Error('Essa não é a chave de recuperação desta conta.');
    }
    this.ssKey = { id, key };
    // Takes the existing keys from secret storage instead of making new ones. The backup key is
    // loaded next, since the check after it needs that key to enable the backup.
    await crypto.bootstrapCrossSigning({ authUploadDeviceSigningKeys: this.uia, setupNewCrossSigning: false });
    await crypto.loadSessionBackupPrivateKeyFromSecretStorage();
    await crypto.checkKeyBackupAndEnable();
    // Waits for this device to count as verified: at most 20 pauses of 250 ms, so 5 seconds plus
    // the refreshes. Running out isn't an error; the restore starts either way.
    for (let tries = 0; tries < 20; tries += 1) {
      await this.refresh();
      if (this.facts.deviceVerified) break;
      await pause(250);
    }
    this.restore();
  },

  async usePin(pin: string): Promise<void> {
    let key: Bytes;
    try {
      key = await vaultOf(this).open(pin);
    } catch (error) {
      // Only these codes say that there is no vault any more. Others, such as a wrong PIN, leave
      // `pinKnown` as it is. The error is passed on in both cases.
      if (error instanceof VaultError && ['cofre_apagado', 'sem_cofre'].includes(error.code)) {
        this.pinKnown = false;
        this.refresh();
      }
      throw error;
    }
    await this.useKey(key);
  },

  async changePin(current: string, next: string): Promise<void> {
    const vault = vaultOf(this);
    // `open` runs first, so a wrong current PIN throws before anything is stored. The secret stays
    // the same; only the PIN around it changes.
    await vault.store(next, await vault.open(current), current);
  },

  /** Gives the e-mail address that the code went to. */
  async requestPinReset(): Promise<string> {
    return vaultOf(this).requestReset();
  },

  async confirmPinReset(code: string): Promise<void> {
    await vaultOf(this).confirmReset(code);
    this.pinKnown = false;
    this.autoFailed = false;
    await this.refresh();
  },

  async startOver(): Promise<void> {
    this.autoFailed = false;
    await this.autoPin(true);
    // `autoPin` catches its own errors, so the flag, cleared above, is the only sign that it
    // failed.
    if (this.autoFailed) throw new Error('não deu para recomeçar a cifra; tente de novo');
  },

  async recheckPin(): Promise<void> {
    // Null makes the next `pinExists` ask the server again.
    this.pinKnown = null;
    this.autoFailed = false;
    await this.refresh();
  },

  /** Gives the key in the form that the user writes down. */
  createRecoveryKey(): Promise<string> {
    this.creating ??= this.newRecoveryKey().finally(() => {
      this.creating = null;
    });
    return this.creating;
  },

  async newRecoveryKey(): Promise<string> {
    let encoded = '';
    await this.setupKeys(true, (key) => {
      encoded = key;
    });
    // The key has just been replaced, so a vault that was known to exist goes back to unknown. A
    // known false stays, as no PIN was made here.
    if (this.pinKnown) this.pinKnown = null;
    await this.refresh();
    return encoded;
  },

  async useRecoveryKey(typed: string): Promise<void> {
    if (!this.crypto) throw new Error(NO_CRYPTO);
    const error = recoveryKeyError(typed);
    if (error) throw new Error(error);
    // Strips blanks just as `recoveryKeyError` does, so the text that was checked is the text that
    // is decoded.
    await this.useKey(decodeRecoveryKey(typed.replace(/\s/g, '')));
  },
} satisfies ThisType<E2ee>;
