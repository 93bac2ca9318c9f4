import { motorNativo } from './engine';
import { Released } from './values';

/** The public half of a backup key: what the server may know. */
export class MegolmV1BackupKey {
  readonly algorithm = 'm.megolm_backup.v1.curve25519-aes-sha2';
  readonly signatures = new Map();
  readonly publicKeyBase64: string;

  constructor(publicKeyBase64: string) {
    this.publicKeyBase64 = publicKeyBase64;
  }
}

/** The key that reads the account's key backup. */
export class BackupDecryptionKey extends Released {
  readonly chave: string;

  private constructor(chave: string) {
    super();
    this.chave = chave;
  }

  static createRandomKey(): BackupDecryptionKey {
    return new BackupDecryptionKey(motorNativo().chaveDeBackupNova());
  }

  /** Fails on a text that is no key. */
  static fromBase64(text: string): BackupDecryptionKey {
    motorNativo().chavePublicaDoBackup(text);
    return new BackupDecryptionKey(text);
  }

  toBase64(): string {
    return this.chave;
  }

  get megolmV1PublicKey(): MegolmV1BackupKey {
    return new MegolmV1BackupKey(motorNativo().chavePublicaDoBackup(this.chave));
  }

  /** Gives the room key of a backup's entry as JSON text. */
  decryptV1(ephemeral: string, mac: string, ciphertext: string): string {
    return motorNativo().decifrarSessaoDoBackup(this.chave, ephemeral, mac, ciphertext);
  }
}

export class BackupKeys {
  readonly decryptionKey?: BackupDecryptionKey;
  readonly backupVersion?: string;

  constructor(decryptionKey?: BackupDecryptionKey, backupVersion?: string) {
    this.decryptionKey = decryptionKey;
    this.backupVersion = backupVersion;
  }

  get decryptionKeyBase64(): string | undefined {
    return this.decryptionKey?.toBase64();
  }
}

export class RoomKeyCounts {
  readonly total: number;
  readonly backedUp: number;

  constructor(total: number, backedUp: number) {
    this.total = total;
    this.backedUp = backedUp;
  }
}

export class RoomKeyImportResult {
  readonly importedCount: number;
  readonly totalCount: number;

  constructor(importedCount: number, totalCount: number) {
    this.importedCount = importedCount;
    this.totalCount = totalCount;
  }

  keys(): Map<string, unknown> {
    return new Map();
  }
}

/** No signature counts: a backup is trusted when this device holds its key. */
export class SignatureVerification {
  trusted(): boolean {
    return false;
  }
}
