import { isRecord, type Json, parseJson, record } from '../../base/json';
import type { MotorDaCifra } from '../motor/motor';
import {
  ALGORITMOS,
  type EventoDeSalaDecifrado,
  ExigenciaDeConfianca,
  TipoDePedido,
  VISIBILIDADES,
} from '../motor/records';
import { BackupDecryptionKey, BackupKeys, RoomKeyCounts, RoomKeyImportResult, SignatureVerification } from './backup';
import { processed, roomKeyInfo, sender } from './conversions';
import { codigoDoErro, motorNativo } from './engine';
import { IncompleteMachine } from './missing';
import { KeysQueryRequest, pedidoDoMotor } from './requests';
import {
  CrossSigningStatus,
  DecryptedRoomEvent,
  EncryptionInfo,
  MegolmDecryptionError,
  type RoomKeyInfo,
} from './results';
import {
  algoritmoDe,
  Curve25519PublicKey,
  type DecryptionSettings,
  DeviceId,
  DeviceLists,
  Ed25519PublicKey,
  type EncryptionSettings,
  IdentityKeys,
  type RoomId,
  RoomSettings,
  StoreHandle,
  UserId,
} from './values';

const texts = (ids: Iterable<{ toString(): string }>) => Array.from(ids, String);
const optional = <T, R>(value: T | undefined, change: (value: T) => R) =>
  value === undefined ? undefined : change(value);

type KeysUpdated = (keys: RoomKeyInfo[]) => Promise<void>;
type DevicesUpdated = (userIds: string[]) => Promise<void>;

interface BackedUpSession {
  algorithm: string;
  sender_key: string;
}

/**
 * Splits to-device messages into batches, in order, with at most one of each device. Of a room key that comes twice in
 * one batch the engine would keep the later copy, which opens fewer messages.
 */
function oneOfEachDevice(messages: Json[]): Json[][] {
  const parts: Json[][] = [[]];
  const devices = new Set<unknown>();
  for (const message of messages) {
    const device = record(message.content).sender_key;
    if (devices.has(device)) {
      parts.push([]);
      devices.clear();
    }
    if (device) devices.add(device);
    parts.at(-1)!.push(message);
  }
  return parts;
}

/** The crypto machine that the Matrix library drives: an adapter, which passes calls on to the engine. */
export class OlmMachine extends IncompleteMachine {
  private motor: MotorDaCifra;
  readonly identityKeys: IdentityKeys;
  readonly deviceCreationTimeMs = Date.now();
  roomKeyRequestsEnabled = false;
  roomKeyForwardingEnabled = false;
  /** The users whose device lists the library has tracked since this start. */
  private readonly acompanhados = new Set<string>();
  /** The library's callback for new room keys: it retries the messages that waited for them. */
  private aoAtualizarChaves?: KeysUpdated;
  private aoAtualizarAparelhos?: DevicesUpdated;
  /** How the backup was switched on, to do so again in an engine that is opened anew. */
  private backup?: [publicKey: string, version: string];
  /**
   * Whether the engine failed to store what a sync brought, as on a full device. Its memory is ahead of its store then:
   * it can't decrypt the same messages again, and after the next thing that it stores no later start can either.
   */
  private isAhead = false;
  private closed = false;
  private readonly open: () => Promise<MotorDaCifra>;

  private constructor(open: () => Promise<MotorDaCifra>, motor: MotorDaCifra, identityKeys: IdentityKeys) {
    super();
    this.open = open;
    this.motor = motor;
    this.identityKeys = identityKeys;
  }

  static async initFromStore(user: UserId, device: DeviceId, { nome, senha }: StoreHandle): Promise<OlmMachine> {
    const engine = motorNativo();
    const folder = optional(nome, engine.pastaDoCofre);
    const passphrase = senha ?? (await optional(nome, engine.senhaDoCofre));
    const open = () => engine.abrir(user.toString(), device.toString(), folder, passphrase);
    const motor = await open();
    const { curve25519, ed25519 } = await motor.chavesDoAparelho();
    const keys = new IdentityKeys(new Curve25519PublicKey(curve25519), new Ed25519PublicKey(ed25519));
    return new OlmMachine(open, motor, keys);
  }

  static async initialize(user: UserId, device: DeviceId, name?: string, passphrase?: string): Promise<OlmMachine> {
    return OlmMachine.initFromStore(user, device, await StoreHandle.open(name, passphrase));
  }

  get userId(): UserId {
    return new UserId(this.motor.usuario());
  }

  get deviceId(): DeviceId {
    return new DeviceId(this.motor.aparelho());
  }

  get displayName(): Promise<undefined> {
    return Promise.resolve(undefined);
  }

  async receiveSyncChanges(
    toDeviceJson: string,
    { changed, left }: DeviceLists,
    oneTimeKeysCounts: Map<string, number>,
    unusedFallbackKeys?: Set<string>,
  ) {
    const results = [];
    const parts = oneOfEachDevice(JSON.parse(toDeviceJson));
    // Without messages first, to learn whether there is room again.
    if (this.isAhead) parts.unshift([]);
    for (const [i, messages] of parts.entries()) {
      const { eventos, chavesDeSala } = await this.motor
        .receberSincronizacao(
          JSON.stringify(messages),
          i ? [] : texts(changed),
          i ? [] : texts(left),
          JSON.stringify(Object.fromEntries(oneTimeKeysCounts)),
          optional(unusedFallbackKeys, texts),
        )
        .catch((error) => {
          this.isAhead = true;
          throw error;
        });
      if (this.isAhead) await this.reopen();
      if (chavesDeSala.length) await this.aoAtualizarChaves?.(chavesDeSala.map(roomKeyInfo));
      results.push(...eventos.map(processed));
    }
    return results;
  }

  /** Opens the engine anew, as it was stored. Where the disk is still full, a browser may drop the whole store. */
  private async reopen(): Promise<void> {
    const motor = await this.open();
    this.motor.fechar().catch(() => {});
    this.motor = motor;
    this.isAhead = false;
    if (this.closed) this.close();
    else if (this.backup) await motor.ligarBackup(...this.backup);
  }

  readonly receiveSyncChangesMsc4186 = this.receiveSyncChanges;

  async outgoingRequests() {
    return (await this.motor.pedidosDeSaida()).map(pedidoDoMotor);
  }

  /**
   * The engine takes whatever it gets for the receipt of a room key, also the page of a proxy, and would never send that
   * key again. What fails here stays among its requests.
   */
  async markRequestAsSent(id: string, type: TipoDePedido, response: string): Promise<true> {
    const answer = parseJson(response);
    if (!isRecord(answer)) throw new SyntaxError('the response is no JSON object');
    await this.motor.marcarPedidoEnviado(id, type, response);
    if (type === TipoDePedido.KeysQuery && this.aoAtualizarAparelhos) {
      const userIds = Object.keys(record(answer.device_keys));
      if (userIds.length) await this.aoAtualizarAparelhos(userIds);
    }
    return true;
  }

  async updateTrackedUsers(users: UserId[]): Promise<void> {
    for (const user of texts(users)) this.acompanhados.add(user);
    await this.motor.acompanharUsuarios(texts(users));
  }

  async trackedUsers(): Promise<Set<UserId>> {
    return new Set(Array.from(this.acompanhados, (id) => new UserId(id)));
  }

  /** The engine marks all device lists as stale itself when it opens its store; this only tells it whom to track. */
  async markAllTrackedUsersAsDirty(): Promise<void> {
    await this.motor.acompanharUsuarios([...this.acompanhados]);
  }

  /** Its answer goes to the library only: a request without an id is never marked as sent. */
  queryKeysForUsers(users: UserId[]): KeysQueryRequest {
    return new KeysQueryRequest(
      '',
      JSON.stringify({ device_keys: Object.fromEntries(texts(users).map((id) => [id, []])) }),
    );
  }

  async getMissingSessions(users: UserId[]) {
    // The library shares a room key next, with which the engine stores its memory of these devices.
    if (this.isAhead) await this.receiveSyncChanges('[]', new DeviceLists(), new Map());
    const request = await this.motor.sessoesQueFaltam(texts(users));
    return request ? pedidoDoMotor(request) : null;
  }

  async shareRoomKey(room: RoomId, users: UserId[], settings: EncryptionSettings) {
    const requests = await this.motor.compartilharChaveDaSala(room.toString(), texts(users), {
      rotacaoMs: settings.rotationPeriod / 1000n,
      rotacaoMensagens: settings.rotationPeriodMessages,
      visibilidadeDoHistorico: VISIBILIDADES[settings.historyVisibility],
      estrategia: settings.sharingStrategy.estrategia,
    });
    return requests.map(pedidoDoMotor);
  }

  encryptRoomEvent(room: RoomId, type: string, contentJson: string): Promise<string> {
    return this.motor.cifrarEventoDaSala(room.toString(), type, contentJson);
  }

  invalidateGroupSession(room: RoomId): Promise<boolean> {
    return this.motor.invalidarSessaoDaSala(room.toString());
  }

  async getRoomSettings(room: RoomId): Promise<RoomSettings | undefined> {
    const cifra = await this.motor.cifraDaSala(room.toString());
    return (
      cifra &&
      Object.assign(new RoomSettings(), {
        algorithm: algoritmoDe(cifra.algoritmo),
        onlyAllowTrustedDevices: cifra.soAparelhosConfiaveis,
        sessionRotationPeriodMs: optional(cifra.rotacaoMs, Number),
        sessionRotationPeriodMessages: optional(cifra.rotacaoMensagens, Number),
      })
    );
  }

  async setRoomSettings(room: RoomId, settings: RoomSettings): Promise<void> {
    await this.motor.definirCifraDaSala(room.toString(), {
      algoritmo: ALGORITMOS[settings.algorithm],
      soAparelhosConfiaveis: settings.onlyAllowTrustedDevices,
      rotacaoMs: optional(settings.sessionRotationPeriodMs, BigInt),
      rotacaoMensagens: optional(settings.sessionRotationPeriodMessages, BigInt),
    });
  }

  async decryptRoomEvent(eventJson: string, room: RoomId, settings?: DecryptionSettings): Promise<DecryptedRoomEvent> {
    // The library's requirements and the engine's have the same numbers.
    const evento = await this.decifrar(eventJson, room, settings?.sender_device_trust_requirement);
    return new DecryptedRoomEvent(evento.evento, ...sender(evento));
  }

  async getRoomEventEncryptionInfo(eventJson: string, room: RoomId): Promise<EncryptionInfo> {
    return new EncryptionInfo(...sender(await this.decifrar(eventJson, room)));
  }

  private async decifrar(
    eventJson: string,
    room: RoomId,
    trust: ExigenciaDeConfianca = ExigenciaDeConfianca.Nenhuma,
  ): Promise<EventoDeSalaDecifrado> {
    try {
      return await this.motor.decifrarEventoDaSala(eventJson, room.toString(), trust);
    } catch (error) {
      const code = codigoDoErro(error);
      if (code === undefined) throw error;
      throw new MegolmDecryptionError(code, error instanceof Error ? error.message : String(error));
    }
  }

  async enableBackupV1(publicKey: string, version: string): Promise<void> {
    await this.motor.ligarBackup(publicKey, version);
    this.backup = [publicKey, version];
  }

  async disableBackup(): Promise<void> {
    await this.motor.desligarBackup();
    this.backup = undefined;
  }

  /** The library asks once more while it stops, and would leave a rejection unhandled. */
  async isBackupEnabled(): Promise<boolean> {
    return !this.closed && this.motor.backupLigado();
  }

  async verifyBackup(): Promise<SignatureVerification> {
    return new SignatureVerification();
  }

  async backupRoomKeys() {
    return optional(await this.motor.pedidoDeBackup(), pedidoDoMotor);
  }

  async roomKeyCounts(): Promise<RoomKeyCounts> {
    const { total, noBackup } = await this.motor.contagemDeChaves();
    return new RoomKeyCounts(Number(total), Number(noBackup));
  }

  saveBackupDecryptionKey(key: BackupDecryptionKey, version: string): Promise<void> {
    return this.motor.guardarChaveDoBackup(key.toBase64(), version);
  }

  async getBackupKeys(): Promise<BackupKeys> {
    const { chave, versao } = await this.motor.chavesDoBackup();
    return new BackupKeys(chave ? BackupDecryptionKey.fromBase64(chave) : undefined, versao);
  }

  async importBackedUpRoomKeys(
    keysByRoom: Map<RoomId, Map<string, BackedUpSession>>,
    progress?: (successes: bigint, total: bigint, failures: bigint) => void,
    version = '',
  ): Promise<RoomKeyImportResult> {
    // `RoomId` keys are compared by identity, so the same room may come under several.
    const rooms: Record<string, Record<string, BackedUpSession>> = {};
    for (const [{ id }, sessions] of keysByRoom) rooms[id] = { ...rooms[id], ...Object.fromEntries(sessions) };
    const { importadas, total } = await this.motor.importarChavesDoBackup(JSON.stringify(rooms), version);
    progress?.(importadas, total, 0n);
    const keys = Object.entries(rooms).flatMap(([sala, sessions]) =>
      Object.entries(sessions).map(([sessao, { algorithm, sender_key }]) =>
        roomKeyInfo({ algoritmo: algorithm, sala, chaveDoRemetente: sender_key, sessao }),
      ),
    );
    await this.aoAtualizarChaves?.(keys);
    return new RoomKeyImportResult(Number(importadas), Number(total));
  }

  async crossSigningStatus(): Promise<CrossSigningStatus> {
    const { temChaveMestra, temChavePropria, temChaveDeUsuarios } = await this.motor.estadoDaAssinaturaCruzada();
    return new CrossSigningStatus(temChaveMestra, temChavePropria, temChaveDeUsuarios);
  }

  registerRoomKeyUpdatedCallback(callback: KeysUpdated): void {
    this.aoAtualizarChaves = callback;
  }

  registerDevicesUpdatedCallback(callback: DevicesUpdated): void {
    this.aoAtualizarAparelhos = callback;
  }

  /** Does not wait for the engine, whose store stays whole even when it is opened again meanwhile. */
  close(): void {
    this.closed = true;
    this.motor.fechar().catch(() => {});
  }

  free(): void {
    this.close();
  }
}
