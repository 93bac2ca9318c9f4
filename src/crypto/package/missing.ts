/**
 * Stands in for the parts of a crypto machine that the engine lacks, so that the library can still
 * call them and name their classes. `OlmMachine` extends the base class here and adds the
 * operations that work. A missing operation either fails with an error that names it, by rejection
 * or by a direct throw, or answers with an empty value. The classes serve as values only. Both
 * kinds of failure take their text from this one function, and a test checks the wording.
 */
const message = (name: string) => `motor nativo da cifra: ${name} ainda não existe no celular (ADR 0101)`;

/** An operation that the phone's engine does not offer. */
export class NaoImplementadoNoNativo extends Error {
  /**
   * Lets a caller tell this failure by its name, without importing the class.
   */
  override readonly name = 'NaoImplementadoNoNativo';
  readonly metodo: string;

  constructor(metodo: string) {
    super(message(metodo));
    this.metodo = metodo;
  }
}

/** The operations of the crypto machine that the engine does not offer: some fail, some answer empty. */
export const METODOS_PENDENTES = [
  'bootstrapCrossSigning',
  'exportCrossSigningKeys',
  'importCrossSigningKeys',
  'getIdentity',
  'getDevice',
  'getUserDevices',
  'getVerificationRequest',
  'getVerificationRequests',
  'getVerification',
  'receiveVerificationEvent',
  'sign',
  'exportRoomKeys',
  'importExportedRoomKeys',
  'importRoomKeys',
  'pushSecretToVerifiedDevices',
  'dehydratedDevices',
  'encryptStateEvent',
  'receiveRoomKeyBundle',
  'buildRoomKeyBundle',
  'shareRoomKeyBundleData',
  'exportSecretsBundle',
  'importSecretsBundle',
] as const;

/**
 * The returned function is async, so a call gives a rejected promise and never throws by itself:
 * `sign()` rejects with `metodo` set to 'sign'. The parameter's type admits only names from the
 * list above, so a misspelt one does not compile.
 */
const refused = (metodo: (typeof METODOS_PENDENTES)[number]) => async (): Promise<never> => {
  throw new NaoImplementadoNoNativo(metodo);
};

/** Stubs for what the Matrix library asks of a crypto machine beyond what the engine can do. */
export class IncompleteMachine {
  /**
   * These are own fields of each instance, which would hide a method of the same name on a
   * subclass. To give `OlmMachine` a working version of one, take its field out here first.
   */
  readonly bootstrapCrossSigning = refused('bootstrapCrossSigning');
  readonly importCrossSigningKeys = refused('importCrossSigningKeys');
  readonly getUserDevices = refused('getUserDevices');
  readonly sign = refused('sign');
  readonly exportRoomKeys = refused('exportRoomKeys');
  readonly importExportedRoomKeys = refused('importExportedRoomKeys');
  readonly importRoomKeys = refused('importRoomKeys');
  readonly pushSecretToVerifiedDevices = refused('pushSecretToVerifiedDevices');
  readonly receiveRoomKeyBundle = refused('receiveRoomKeyBundle');
  readonly buildRoomKeyBundle = refused('buildRoomKeyBundle');
  readonly shareRoomKeyBundleData = refused('shareRoomKeyBundleData');
  readonly exportSecretsBundle = refused('exportSecretsBundle');
  readonly importSecretsBundle = refused('importSecretsBundle');

  /**
   * Throws at the call itself, unlike the fields above: a `.catch()` on its result would never
   * run.
   */
  encryptStateEvent(): never {
    throw new NaoImplementadoNoNativo('encryptStateEvent');
  }

  dehydratedDevices(): never {
    throw new NaoImplementadoNoNativo('dehydratedDevices');
  }

  /**
   * The caller gets undefined and can go on, whereas `getUserDevices` rejects.
   */
  async getIdentity(): Promise<void> {}
  async getDevice(): Promise<void> {}
  async exportCrossSigningKeys(): Promise<void> {}
  async receiveVerificationEvent(): Promise<void> {}
  getVerification(): void {}
  getVerificationRequest(): void {}
  getVerificationRequests(): never[] {
    return [];
  }

  async getSecretsFromInbox(): Promise<Set<string>> {
    return new Set();
  }
  async deleteSecretsFromInbox(): Promise<void> {}
  async requestMissingSecretsIfNeeded(): Promise<boolean> {
    return false;
  }

  async getAllRoomsPendingKeyBundles(): Promise<never[]> {
    return [];
  }
  async getPendingKeyBundleDetailsForRoom(): Promise<void> {}
  async getReceivedRoomKeyBundleData(): Promise<void> {}
  async storeRoomPendingKeyBundle(): Promise<void> {}
  async clearRoomPendingKeyBundle(): Promise<void> {}
  async setHasDownloadedAllRoomKeys(): Promise<void> {}
  /**
   * The setter above keeps nothing, so this answers false even after a call of it.
   */
  async hasDownloadedAllRoomKeys(): Promise<boolean> {
    return false;
  }

  /**
   * A callback passed to one of these is dropped and never called. The ones for new room keys and
   * for changed devices are kept by `OlmMachine`.
   */
  registerRoomKeysWithheldCallback(): void {}
  registerUserIdentityUpdatedCallback(): void {}
  registerReceiveSecretCallback(): void {}
}

/** Stubs of classes that the Matrix library needs for `instanceof`; none can be constructed. */
const missing = (name: string) =>
  class {
    /**
     * Throws a plain `Error`, not `NaoImplementadoNoNativo`, so a check for that class does not
     * catch it.
     */
    constructor() {
      throw new Error(message(name));
    }
  };

/**
 * The text is only what the error prints, and has to be kept equal to the exported name by hand.
 */
export const Ecies = missing('Ecies');
export const QrCodeData = missing('QrCodeData');
export const Qr = missing('Qr');
export const QrCodeScan = missing('QrCodeScan');
export const Sas = missing('Sas');
export const VerificationRequest = missing('VerificationRequest');
export const OwnUserIdentity = missing('OwnUserIdentity');
export const OtherUserIdentity = missing('OtherUserIdentity');
export const Device = missing('Device');
export const UserDevices = missing('UserDevices');
export const Migration = missing('Migration');
export const BaseMigrationData = missing('BaseMigrationData');
export const PickledSession = missing('PickledSession');
export const PickledInboundGroupSession = missing('PickledInboundGroupSession');
export const DehydratedDeviceKey = missing('DehydratedDeviceKey');
export const DehydratedDevices = missing('DehydratedDevices');
export const SecretsBundle = missing('SecretsBundle');
export const CrossSigningKeyExport = missing('CrossSigningKeyExport');
export const RoomKeyWithheldInfo = missing('RoomKeyWithheldInfo');
export const Signatures = missing('Signatures');
export const MaybeSignature = missing('MaybeSignature');
