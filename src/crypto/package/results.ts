/*
 * Carries the outcome of decryption to the caller as plain objects that are filled once, in their
 * constructors. To-device events are told apart by `type`, and a decrypted one points to a
 * separate object about its sender. A decrypted room event instead inherits the facts about its
 * sender. In both cases `verificado` is decided by whoever builds the object, and the methods here
 * only translate it. A failed room event is an error with a numeric code.
 */
import { enumeration } from '../motor/enumeration';
import { CodigoDaFalha } from '../motor/records';
import {
  type Curve25519PublicKey,
  type DeviceId,
  type EncryptionAlgorithm,
  Released,
  type RoomId,
  ShieldColor,
  ShieldStateCode,
  type UserId,
} from './values';

export const ProcessedToDeviceEventType = enumeration('Decrypted', 'UnableToDecrypt', 'PlainText', 'Invalid');

/** Who sent a to-device event. */
export class ToDeviceEncryptionInfo extends Released {
  readonly sender: UserId;
  /**
   * Can be undefined, but the constructor still demands the argument, so that whoever builds this
   * has to say that the device is unknown.
   */
  readonly senderDevice?: DeviceId;
  readonly senderCurve25519Key: string;
  readonly verificado: boolean;

  constructor(sender: UserId, senderDevice: DeviceId | undefined, senderCurve25519Key: string, verificado: boolean) {
    super();
    this.sender = sender;
    this.senderDevice = senderDevice;
    this.senderCurve25519Key = senderCurve25519Key;
    this.verificado = verificado;
  }

  isSenderVerified(): boolean {
    return this.verificado;
  }
}

/** A to-device event that the engine has processed. */
abstract class ProcessedToDeviceEvent {
  /**
   * Each subclass sets its own value, so a caller can switch on it without `instanceof`.
   */
  abstract readonly type: number;
  /** JSON text */
  readonly rawEvent: string;

  constructor(rawEvent: string) {
    this.rawEvent = rawEvent;
  }
}

export class DecryptedToDeviceEvent extends ProcessedToDeviceEvent {
  readonly type = ProcessedToDeviceEventType.Decrypted;
  readonly encryptionInfo: ToDeviceEncryptionInfo;

  constructor(rawEvent: string, encryptionInfo: ToDeviceEncryptionInfo) {
    super(rawEvent);
    this.encryptionInfo = encryptionInfo;
  }
}

export class UTDToDeviceEvent extends ProcessedToDeviceEvent {
  readonly type = ProcessedToDeviceEventType.UnableToDecrypt;
  /**
   * The same fixed text for each such event; the actual cause isn't passed on.
   */
  readonly utdInfo = { reason: 'o motor não abriu esta mensagem do aparelho' };
}

export class PlainTextToDeviceEvent extends ProcessedToDeviceEvent {
  readonly type = ProcessedToDeviceEventType.PlainText;
}

export class InvalidToDeviceEvent extends ProcessedToDeviceEvent {
  readonly type = ProcessedToDeviceEventType.Invalid;
}

export class RoomKeyInfo {
  readonly algorithm: EncryptionAlgorithm;
  readonly roomId: RoomId;
  readonly senderKey: Curve25519PublicKey;
  readonly sessionId: string;

  constructor(algorithm: EncryptionAlgorithm, roomId: RoomId, senderKey: Curve25519PublicKey, sessionId: string) {
    this.algorithm = algorithm;
    this.roomId = roomId;
    this.senderKey = senderKey;
    this.sessionId = sessionId;
  }
}

/** Who sent a room event. */
export class EncryptionInfo extends Released {
  readonly sender: UserId;
  readonly senderDevice?: DeviceId;
  readonly senderCurve25519Key: string;
  readonly senderClaimedEd25519Key?: string;
  /** Who forwarded the room key, when it did not come from the sender. */
  readonly forwarder?: UserId;
  /**
   * Stays undefined even when `forwarder` is set: a caller learns which user forwarded the key,
   * but not from which device.
   */
  readonly forwarderDevice = undefined;
  readonly verificado: boolean;

  constructor(
    sender: UserId,
    senderDevice: DeviceId | undefined,
    senderCurve25519Key: string,
    senderClaimedEd25519Key: string | undefined,
    forwarder: UserId | undefined,
    verificado: boolean,
  ) {
    super();
    this.sender = sender;
    this.senderDevice = senderDevice;
    this.senderCurve25519Key = senderCurve25519Key;
    this.senderClaimedEd25519Key = senderClaimedEd25519Key;
    this.forwarder = forwarder;
    this.verificado = verificado;
  }

  /** Without `strict`, an unverified sender gives no warning. */
  shieldState(strict: boolean): { color: number; code?: number; message?: string } {
    // Red comes out only for `verificado` false with `strict` true, and only then are `code` and
    // `message` set. The other three combinations give None alone, so callers must expect both
    // fields to be missing.
    return this.verificado || !strict
      ? { color: ShieldColor.None }
      : {
          color: ShieldColor.Red,
          code: ShieldStateCode.UnverifiedIdentity,
          message: 'Encrypted by an unverified user.',
        };
  }
}

export class DecryptedRoomEvent extends EncryptionInfo {
  /** JSON text */
  readonly event: string;
  /**
   * Stays empty whatever `forwarder` says, so it can't be used to tell whether the key was
   * forwarded.
   */
  readonly forwardingCurve25519KeyChain: string[] = [];

  /**
   * Takes the parameters of `EncryptionInfo` in their own order after the event, so a change to
   * that constructor changes the calls of this one too.
   */
  constructor(event: string, ...sender: ConstructorParameters<typeof EncryptionInfo>) {
    super(...sender);
    this.event = event;
  }
}

/** Why a room event can't be decrypted. */
export class MegolmDecryptionError extends Error {
  /**
   * Replaces the inherited 'Error', so that the class can also be recognised by name.
   */
  override readonly name = 'MegolmDecryptionError';
  readonly code: number;
  readonly description: string;
  readonly maybe_withheld = undefined;
  readonly withheldCode = undefined;

  constructor(code: number, description: string) {
    // The same text becomes `message` and `description`, so code that reads either one sees the
    // same reason.
    super(description);
    this.code = code;
    this.description = description;
  }

  static unable_to_decrypt(description: string): MegolmDecryptionError {
    return new MegolmDecryptionError(CodigoDaFalha.UnableToDecrypt, description);
  }
}

/** The private cross-signing keys that this device holds. */
export class CrossSigningStatus {
  /**
   * The three flags are independent and fixed at construction. The object is a snapshot: after the
   * keys change, a new one has to be made.
   */
  readonly hasMaster: boolean;
  readonly hasSelfSigning: boolean;
  readonly hasUserSigning: boolean;

  constructor(hasMaster: boolean, hasSelfSigning: boolean, hasUserSigning: boolean) {
    this.hasMaster = hasMaster;
    this.hasSelfSigning = hasSelfSigning;
    this.hasUserSigning = hasUserSigning;
  }
}
