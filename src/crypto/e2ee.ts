import type { MatrixClient } from 'matrix-js-sdk';
import {
  type CryptoApi,
  type CryptoCallbacks,
  CryptoEvent,
  ImportRoomKeyStage,
  type ShowSasCallbacks,
  type VerificationRequest,
  type Verifier,
} from 'matrix-js-sdk/lib/crypto-api';
import type { UIAuthCallback } from 'matrix-js-sdk/lib/interactive-auth';
import { record, text } from '../base/json';
import { pause, within } from '../base/promises';
import { machineOf, senderOf } from '../session/matrixInternals';
import { addMembers } from '../session/members';
import type { PersonTrust } from './deviceTrust';
import { type KeyFacts, type KeyState, keyState } from './keyState';
import { people } from './people';
import type { PinVault } from './pinVault';
import { recoveryKeys } from './recoveryKeys';
import { verification } from './verification';

/** What the session knows of its encryption: the state of the account's keys, their backup, whose devices to trust. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the concerns are mixins, added to the prototype below
export class E2ee {
  readonly userId: string;
  /** Called after every change that a reader could see. */
  readonly emit: () => void;
  client?: MatrixClient;

  facts: KeyFacts = {
    cryptoReady: false,
    loaded: false,
    hasRecovery: false,
    deviceVerified: false,
    hasBackupKey: false,
  };
  /** Room keys that wait for the backup, as last reported. */
  remaining = 0;
  restoring: { done: number; total: number } | null = null;

  readonly trust = new Map<string, PersonTrust>();
  readonly loadingTrust = new Set<string>();

  request: VerificationRequest | null = null;
  verifier: Verifier | null = null;
  sas: ShowSasCallbacks | null = null;
  confirmed = false;
  wasVerified = false;

  /** The secret-storage key that this device knows, in memory only. */
  ssKey: { id?: string; key: Uint8Array<ArrayBuffer> } | null = null;
  /** A recovery key that is set up already but not in the PIN vault yet. */
  unsaved: Uint8Array<ArrayBuffer> | null = null;
  pinKnown: boolean | null = null;
  autoFailed = false;
  pinning: Promise<void> | null = null;
  creating: Promise<string> | null = null;
  vault?: PinVault;
  /** Holds a new PIN until the user has seen it. */
  pinStore?: { get(): string | null; set(pin: string): void; clear(): void };
  askPassword?: () => Promise<string | null>;

  constructor(userId: string, emit: () => void) {
    this.userId = userId;
    this.emit = emit;
  }

  get crypto(): CryptoApi | undefined {
    return this.client?.getCrypto();
  }

  get state(): KeyState {
    return this.facts.cryptoReady || this.facts.loaded ? keyState(this.facts) : 'carregando';
  }

  /** Gives the Matrix client the secret-storage key that this device knows, and caches one that the client learns. */
  readonly callbacks: CryptoCallbacks = {
    getSecretStorageKey: async ({ keys }) => {
      const { id = '', key } = this.ssKey ?? {};
      const keyId = Object.hasOwn(keys, id) ? id : Object.keys(keys)[0];
      return key && keyId ? [keyId, key] : null;
    },
    cacheSecretStorageKey: (id, _description, key) => {
      this.ssKey = { id, key };
    },
  };

  /** User-interactive authentication: the server may ask for the account's password before it publishes keys. */
  readonly uia: UIAuthCallback<void> = async (request) => {
    try {
      return await request(null);
    } catch (error) {
      const { flows, session } = record(record(error).data);
      if (!flows) throw error;
      const password = await this.askPassword?.();
      if (!password) throw new Error('é preciso a senha para publicar as chaves da conta');
      const identifier = { type: 'm.id.user', user: this.userId };
      return request({ type: 'm.login.password', identifier, password, session: text(session) });
    }
  };

  /** Called when the encryption can't run on this device. */
  failed(): void {
    this.facts = { ...this.facts, cryptoReady: false, loaded: true };
    this.emit();
  }

  /** Listens to the key events of a client whose encryption runs. */
  async attach(client: MatrixClient): Promise<void> {
    this.client = client;
    this.facts.cryptoReady = true;

    client.on(CryptoEvent.VerificationRequestReceived, (request) => this.track(request));
    client.on(CryptoEvent.KeyBackupSessionsRemaining, (count) => {
      this.remaining = count;
    });
    client.on(CryptoEvent.KeyBackupStatus, () => this.refresh());
    client.on(CryptoEvent.KeyBackupDecryptionKeyCached, () => this.refresh().then(() => this.restore()));
    client.on(CryptoEvent.UserTrustStatusChanged, (userId) => this.forget([userId]));
    client.on(CryptoEvent.DevicesUpdated, (userIds) => this.forget(userIds));
    client.on(CryptoEvent.KeysChanged, () => {
      this.trust.clear();
      this.refresh();
    });

    await this.ensureIdentity().catch((error) => console.warn('identidade da cifra não publicada', error));
    await this.refresh();
  }

  private async ensureIdentity(): Promise<void> {
    if (!this.crypto || (await this.crypto.userHasCrossSigningKeys(this.userId, true))) return;
    await this.crypto.bootstrapCrossSigning({ authUploadDeviceSigningKeys: this.uia, setupNewCrossSigning: false });
  }

  async refresh(): Promise<void> {
    const { crypto, client } = this;
    if (!crypto || !client) return;
    const none = () => null;
    const [recovery, status, backupKey] = await Promise.all([
      client.secretStorage.getDefaultKeyId().catch(none),
      crypto.getDeviceVerificationStatus(this.userId, client.getDeviceId() ?? '').catch(none),
      crypto.getSessionBackupPrivateKey().catch(none),
    ]);
    this.facts = {
      cryptoReady: true,
      loaded: true,
      hasRecovery: !!recovery,
      deviceVerified: !!status?.crossSigningVerified,
      hasBackupKey: !!backupKey,
      hasPin: await this.pinExists(),
    };
    this.emit();
    this.maybeAutoPin();
  }

  /** Brings the backed-up room keys to this device, once it can read the backup. */
  async restore(): Promise<void> {
    const { crypto } = this;
    if (!crypto || this.restoring || !(await crypto.getSessionBackupPrivateKey().catch(() => null))) return;
    const progress = (done: number, total: number) => {
      this.restoring = { done, total };
      this.emit();
    };
    progress(0, 0);
    try {
      await crypto.restoreKeyBackup({
        progressCallback: (report) => {
          if (report.stage !== ImportRoomKeyStage.LoadKeys) return;
          progress(report.successes + report.failures, report.total);
        },
      });
    } catch (error) {
      console.warn('backup das chaves não restaurado', error);
    }
    this.restoring = null;
    this.emit();
  }

  /**
   * Whether this device holds room keys that no backup has, after a short try to upload them. Undefined while no engine
   * runs.
   */
  async holdsOnlyCopy(): Promise<boolean | undefined> {
    const { crypto } = this;
    await within(2000, this.flushBackup(2000));
    const counts =
      crypto &&
      (await machineOf(crypto)
        .roomKeyCounts()
        .catch(() => undefined));
    return counts && counts.total > counts.backedUp;
  }

  /** Uploads the room keys that the backup lacks, for about `maxMs`, and gives how many it still lacks. */
  async flushBackup(maxMs = 8000): Promise<number> {
    const { crypto } = this;
    if (!crypto || !(await crypto.getActiveSessionBackupVersion().catch(() => null))) return 0;
    const deadline = Date.now() + maxMs;
    try {
      const machine = machineOf(crypto);
      while (Date.now() < deadline) {
        const request = await machine.backupRoomKeys();
        if (!request) break;
        await senderOf(crypto).makeOutgoingRequest(request);
      }
      const { total, backedUp } = await machine.roomKeyCounts();
      return Math.max(0, total - backedUp);
    } catch (error) {
      console.warn('backup das chaves antes de sair', error);
    }
    await pause(300);
    while (this.remaining > 0 && Date.now() < deadline) await pause(200);
    return this.remaining;
  }

  /** Signs a text with this device's key, and gives the signatures as JSON. Only the library's own engine can. */
  async sign(payload: string): Promise<string> {
    const signatures = await machineOf(this.crypto!).sign(payload);
    return signatures.asJSON();
  }
}

export interface E2ee extends Concerns {}
type Concerns = typeof people & typeof recoveryKeys & typeof verification;
addMembers(E2ee.prototype, people, recoveryKeys, verification);
