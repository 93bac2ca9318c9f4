/*
 * Defines the small values that the rest of the crypto code exchanges: ids, public keys,
 * enumerations, settings and the handle of a store. Ids and keys wrap a string and give it back as
 * it came in, without checking it. The settings objects start with defaults that the caller may
 * overwrite. Some enumerations come with a type of the same name, so one import serves as value
 * and as type.
 */
import { bytesToHex } from '@noble/hashes/utils.js';
import { enumeration, type OneOf } from '../motor/enumeration';
import { ALGORITMOS, EstrategiaDeEnvio } from '../motor/records';

/** The Matrix library frees these objects by hand, as WebAssembly needs it. These hold nothing to free. */
export class Released {
  free(): void {}
}

/**
 * Two objects for the same id are not `===`, and a Map or Set treats them as different keys.
 * Compare them by `toString()`.
 */
class Identificador extends Released {
  readonly id: string;

  constructor(id: string) {
    super();
    this.id = id;
  }

  override toString(): string {
    return this.id;
  }
}

export class DeviceId extends Identificador {}
export class RoomId extends Identificador {}
export class EventId extends Identificador {}

export class UserId extends Identificador {
  get localpart(): string {
    return this.id.slice(1).split(':')[0]!;
  }

  get serverName(): { name: string } {
    return { name: this.id.split(':').slice(1).join(':') };
  }

  clone(): UserId {
    return new UserId(this.id);
  }

  isHistorical(): boolean {
    return false;
  }
}

export class Curve25519PublicKey extends Released {
  readonly chave: string;
  /**
   * Counts the bytes of the key itself, not the characters of `chave`, which is its base64 text.
   */
  readonly length = 32;

  constructor(chave: string) {
    super();
    this.chave = chave;
  }

  toBase64(): string {
    return this.chave;
  }
}

export class Ed25519PublicKey extends Curve25519PublicKey {}

export class IdentityKeys {
  readonly curve25519: Curve25519PublicKey;
  readonly ed25519: Ed25519PublicKey;

  /**
   * Both classes have the same shape, so the compiler accepts the two keys in the wrong order.
   * Callers must keep to curve25519 first.
   */
  constructor(curve25519: Curve25519PublicKey, ed25519: Ed25519PublicKey) {
    this.curve25519 = curve25519;
    this.ed25519 = ed25519;
  }
}

export class DeviceLists extends Released {
  readonly changed: UserId[];
  readonly left: UserId[];

  /**
   * The arrays are kept, not copied, so a later change by the caller shows here and in `isEmpty`.
   */
  constructor(changed: UserId[] = [], left: UserId[] = []) {
    super();
    this.changed = changed;
    this.left = left;
  }

  isEmpty(): boolean {
    return this.changed.length + this.left.length === 0;
  }
}

/**
 * The known names must stay in the order of `ALGORITMOS`, because `algoritmoDe` uses a position in
 * that list as a value of this enumeration.
 */
export const EncryptionAlgorithm = enumeration('OlmV1Curve25519AesSha2', 'MegolmV1AesSha2', 'Unknown');
export type EncryptionAlgorithm = OneOf<typeof EncryptionAlgorithm>;

export const algoritmoDe = (text: string): EncryptionAlgorithm => {
  // The cast lets any text be looked up. The first entry gives 0 and the second 1; a text that
  // isn't in the list gives -1, which becomes `Unknown` instead of an invalid number.
  const number = (ALGORITMOS as readonly string[]).indexOf(text);
  return number < 0 ? EncryptionAlgorithm.Unknown : (number as EncryptionAlgorithm);
};

export const HistoryVisibility = enumeration('Invited', 'Joined', 'Shared', 'WorldReadable');
export type HistoryVisibility = OneOf<typeof HistoryVisibility>;

export const TrustRequirement = enumeration('Untrusted', 'CrossSignedOrLegacy', 'CrossSigned');
export type TrustRequirement = OneOf<typeof TrustRequirement>;

export const ShieldColor = enumeration('Red', 'Grey', 'None');
export const ShieldStateCode = enumeration(
  'AuthenticityNotGuaranteed',
  'UnknownDevice',
  'UnsignedDevice',
  'UnverifiedIdentity',
  'SentInClear',
  'VerificationViolation',
  'MismatchedSender',
);
export const LocalTrust = enumeration('Verified', 'BlackListed', 'Ignored', 'Unset');
export const VerificationMethod = enumeration('SasV1', 'QrCodeScanV1', 'QrCodeShowV1', 'ReciprocateV1');
export const VerificationRequestPhase = enumeration(
  'Created',
  'Requested',
  'Ready',
  'Transitioned',
  'Done',
  'Cancelled',
);
export const QrState = enumeration('Created', 'Scanned', 'Confirmed', 'Reciprocated', 'Done', 'Cancelled');
export const QrCodeIntent = enumeration('Login', 'Reciprocate');

/** Which devices get a room key. */
export class CollectStrategy extends Released {
  readonly estrategia: EstrategiaDeEnvio;

  constructor(estrategia: EstrategiaDeEnvio) {
    super();
    this.estrategia = estrategia;
  }

  /**
   * Each call makes a new object, so strategies must be compared with `eq`, not with `===`.
   */
  static allDevices = () => new CollectStrategy(EstrategiaDeEnvio.TodosOsAparelhos);
  static errorOnUnverifiedUserProblem = () => new CollectStrategy(EstrategiaDeEnvio.ErroSeUsuarioVerificadoTemProblema);
  static identityBasedStrategy = () => new CollectStrategy(EstrategiaDeEnvio.PorIdentidade);
  /**
   * Static fields are filled from top to bottom, so this alias has to stay below
   * `identityBasedStrategy`; above it, it would be undefined.
   */
  static onlyTrustedDevices = CollectStrategy.identityBasedStrategy;
  static deviceBasedStrategy = (_onlyTrusted: boolean, errorOnVerifiedUserProblem: boolean) =>
    errorOnVerifiedUserProblem ? CollectStrategy.errorOnUnverifiedUserProblem() : CollectStrategy.allDevices();

  eq(other: CollectStrategy): boolean {
    return this.estrategia === other.estrategia;
  }
}

/** How a room key is shared. */
export class EncryptionSettings extends Released {
  algorithm: EncryptionAlgorithm = EncryptionAlgorithm.MegolmV1AesSha2;
  historyVisibility: HistoryVisibility = HistoryVisibility.Shared;
  /** In microseconds: a week. */
  rotationPeriod = 604_800_000_000n;
  /**
   * A bigint, like the period above. Mixing either with ordinary numbers in arithmetic throws a
   * TypeError.
   */
  rotationPeriodMessages = 100n;
  sharingStrategy = CollectStrategy.allDevices();
  encryptStateEvents = false;
}

export class DecryptionSettings extends Released {
  sender_device_trust_requirement: TrustRequirement;

  constructor(requirement: TrustRequirement) {
    super();
    this.sender_device_trust_requirement = requirement;
  }
}

/** How a room is encrypted, as its state says. */
export class RoomSettings extends Released {
  algorithm: EncryptionAlgorithm = EncryptionAlgorithm.MegolmV1AesSha2;
  onlyAllowTrustedDevices = false;
  /**
   * In milliseconds and an ordinary number, unlike `rotationPeriod` above: a week is 604_800_000
   * here. It has to be multiplied by 1000 and made a bigint to go there.
   */
  sessionRotationPeriodMs?: number;
  sessionRotationPeriodMessages?: number;
  encryptStateEvents = false;
}

export class StoreHandle extends Released {
  readonly nome?: string;
  readonly senha?: string;

  /**
   * Private, so handles come only from the two static methods. Null becomes undefined, which
   * leaves readers one form of "absent" to test for.
   */
  private constructor(nome?: string | null, senha?: string | null) {
    super();
    this.nome = nome ?? undefined;
    this.senha = senha ?? undefined;
  }

  static async open(name?: string | null, passphrase?: string | null): Promise<StoreHandle> {
    // Only records the name and passphrase; no storage is touched here, so a resolved promise
    // doesn't show that the store can be opened.
    return new StoreHandle(name, passphrase);
  }

  static async openWithKey(name: string, key: Uint8Array): Promise<StoreHandle> {
    // The key takes the place of the passphrase as hex text, two characters for each byte: 32
    // bytes become 64 characters.
    return new StoreHandle(name, bytesToHex(key));
  }
}
