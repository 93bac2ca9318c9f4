/*
 * Puts the Matrix library's WebAssembly crypto behind the app's own engine interface. `wasmEngine`
 * first gets the module running, then hands out `abrir`, which opens a store, builds an
 * `OlmMachine` on it and wraps the operations on that machine. Values are converted on the way in
 * and out: id strings to library objects, JSON text to maps, numbers to big integers, requests to
 * plain records. The operations throw whatever the library throws, and `guarded` around them turns
 * it into an `ErroDaCifra`.
 */
import * as wasm from '@matrix-org/matrix-sdk-crypto-wasm';
import { sha256 } from '@noble/hashes/sha2.js';
import { utf8ToBytes } from '@noble/hashes/utils.js';
import { record, text } from '../../base/json';
import { ErroDaCifra } from './erro';
import type { LigacoesDaCifra, MotorDaCifra } from './motor';
import {
  ALGORITMOS,
  CodigoDaFalha,
  type ConfigDaSala,
  EstrategiaDeEnvio,
  type EventoDeSalaDecifrado,
  type EventoParaAparelho,
  type ExigenciaDeConfianca,
  type MudancasDaSincronizacao,
  type PedidoDeSaida,
  VISIBILIDADES,
} from './records';
import { secretStorage } from './secretStorage';

type Request = Awaited<ReturnType<wasm.OlmMachine['outgoingRequests']>>[number];
type Processed = Awaited<ReturnType<wasm.OlmMachine['receiveSyncChanges']>>[number];

/** Converts the library's errors into the engine's own. */
function failure(error: unknown): ErroDaCifra {
  // An error that already has its kind, such as `Identificador`, must keep it when `guarded`
  // catches it further out.
  if (ErroDaCifra.is(error)) return error;
  if (error instanceof wasm.MegolmDecryptionError) {
    return new ErroDaCifra('Decifrar', { codigo: error.code as CodigoDaFalha, mensagem: error.description });
  }
  // `JSON.parse` throws a `SyntaxError`, so malformed JSON text from the caller ends up as `Json`
  // and the rest as `Cifra`.
  const mensagem = error instanceof Error ? error.message : String(error);
  return new ErroDaCifra(error instanceof SyntaxError ? 'Json' : 'Cifra', { mensagem });
}

/**
 * Ids are parsed by the library's constructors, which throw on a malformed one. The message starts
 * with the id itself, so that one bad entry in a long list can be found.
 */
function identifier<T>(Type: new (id: string) => T, id: string): T {
  try {
    return new Type(id);
  } catch (error) {
    throw new ErroDaCifra('Identificador', { mensagem: `${id}: ${failure(error).message}` });
  }
}

const room = (id: string) => identifier(wasm.RoomId, id);
const users = (ids: string[]) => ids.map((id) => identifier(wasm.UserId, id));

/**
 * The library has a class for each kind of request, with different fields, hence the `in` checks.
 * A request without an id gets an empty one.
 */
const pedido = (request: Request): PedidoDeSaida => ({
  id: request.id ?? '',
  tipo: request.type as PedidoDeSaida['tipo'],
  corpo: request.body,
  tipoDoEvento: 'event_type' in request ? request.event_type : undefined,
  idDaTransacao: 'txn_id' in request ? request.txn_id : undefined,
  sala: 'room_id' in request ? request.room_id : undefined,
  versao: 'version' in request ? request.version : undefined,
});

function paraAparelho(processed: Processed): EventoParaAparelho {
  // Only a decrypted event carries encryption info. For the others the sender's fields stay
  // undefined and `remetenteVerificado` is false.
  const info = 'encryptionInfo' in processed ? processed.encryptionInfo : undefined;
  return {
    tipo: processed.type as EventoParaAparelho['tipo'],
    evento: processed.rawEvent,
    remetente: info?.sender.toString(),
    aparelhoDoRemetente: info?.senderDevice?.toString(),
    chaveCurve25519DoRemetente: info?.senderCurve25519Key,
    remetenteVerificado: !!info?.isSenderVerified(),
  };
}

/** The room keys among the events of a sync; only what came encrypted counts. */
const chavesDeSala = (eventos: EventoParaAparelho[]): MudancasDaSincronizacao['chavesDeSala'] =>
  eventos.flatMap(({ evento, chaveCurve25519DoRemetente }) => {
    if (!chaveCurve25519DoRemetente) return [];
    const { type, content } = record(JSON.parse(evento));
    const { algorithm, room_id, session_id } = record(content);
    return type === 'm.room_key'
      ? [
          {
            algoritmo: text(algorithm),
            sala: text(room_id),
            chaveDoRemetente: chaveCurve25519DoRemetente,
            sessao: text(session_id),
          },
        ]
      : [];
  });

/**
 * Builds the library's settings for sharing one room key.
 */
function roomKeySettings(config: ConfigDaSala): wasm.EncryptionSettings {
  const settings = new wasm.EncryptionSettings();
  // The library counts this period in microseconds: 604800000n milliseconds, a week, become
  // 604800000000n.
  settings.rotationPeriod = config.rotacaoMs * 1000n;
  settings.rotationPeriodMessages = config.rotacaoMensagens;
  // The position in `VISIBILIDADES` is the library's enum value, so the order of that list
  // matters: "shared" gives 2.
  settings.historyVisibility = (VISIBILIDADES as readonly string[]).indexOf(config.visibilidadeDoHistorico);
  settings.sharingStrategy =
    config.estrategia === EstrategiaDeEnvio.PorIdentidade
      ? wasm.CollectStrategy.identityBasedStrategy()
      : wasm.CollectStrategy.deviceBasedStrategy(
          false,
          config.estrategia === EstrategiaDeEnvio.ErroSeUsuarioVerificadoTemProblema,
        );
  return settings;
}

async function decifrar(
  machine: wasm.OlmMachine,
  evento: string,
  sala: string,
  exigencia: ExigenciaDeConfianca,
): Promise<EventoDeSalaDecifrado> {
  // A failed decryption rejects with the library's `MegolmDecryptionError`, whose code `failure`
  // carries over into the `Decifrar` error.
  const event = await machine.decryptRoomEvent(evento, room(sala), new wasm.DecryptionSettings(exigencia));
  // The strict shield is asked for. Apart from a mismatched sender, a shield does not stop the
  // event: any colour but `None` just makes `verificado` false.
  const shield = event.shieldState(true);
  // The library only flags a spoofed sender: somebody else than the owner of the room key.
  if (shield.code === wasm.ShieldStateCode.MismatchedSender) {
    const mensagem = 'the sender of the event is not the owner of its room key';
    throw new ErroDaCifra('Decifrar', { codigo: CodigoDaFalha.MismatchedSender, mensagem });
  }
  return {
    evento: event.event,
    remetente: event.sender.toString(),
    aparelhoDoRemetente: event.senderDevice?.toString(),
    chaveCurve25519DoRemetente: event.senderCurve25519Key,
    chaveEd25519Reivindicada: event.senderClaimedEd25519Key,
    encaminhadoPor: event.forwarder?.toString(),
    verificado: shield.color === wasm.ShieldColor.None,
  };
}

/**
 * The functions are mostly `async`, so that a bad id found while the arguments are built rejects
 * the promise instead of throwing at the caller.
 */
const operations = (machine: wasm.OlmMachine): Omit<MotorDaCifra, 'usuario' | 'aparelho'> => ({
  chavesDoAparelho: async () => {
    const { curve25519, ed25519 } = machine.identityKeys;
    return { curve25519: curve25519.toBase64(), ed25519: ed25519.toBase64() };
  },
  fechar: async () => machine.close(),

  receberSincronizacao: async (eventos, mudaram, sairam, contagens, reservasLivres) => {
    // `contagens` is a JSON object that becomes a map, so `{"signed_curve25519":50}` gives one
    // entry with 50. An absent `reservasLivres` is passed on as absent, while an empty list
    // becomes an empty set: the server having said nothing is not the same as no unused fallback
    // key being left.
    const processed = await machine.receiveSyncChanges(
      eventos,
      new wasm.DeviceLists(users(mudaram), users(sairam)),
      new Map(Object.entries(JSON.parse(contagens))),
      reservasLivres && new Set(reservasLivres),
    );
    // The conversion comes first, because `chavesDeSala` reads the converted events.
    const recebidos = processed.map(paraAparelho);
    return { eventos: recebidos, chavesDeSala: chavesDeSala(recebidos) };
  },
  pedidosDeSaida: async () => (await machine.outgoingRequests()).map(pedido),
  marcarPedidoEnviado: async (id, tipo, resposta) => {
    await machine.markRequestAsSent(id, tipo, resposta);
  },
  acompanharUsuarios: async (usuarios) => machine.updateTrackedUsers(users(usuarios)),
  sessoesQueFaltam: async (usuarios) => {
    const request = await machine.getMissingSessions(users(usuarios));
    return request ? pedido(request) : undefined;
  },

  compartilharChaveDaSala: async (sala, usuarios, config) =>
    (await machine.shareRoomKey(room(sala), users(usuarios), roomKeySettings(config))).map(pedido),
  cifrarEventoDaSala: async (sala, tipo, conteudo) => machine.encryptRoomEvent(room(sala), tipo, conteudo),
  decifrarEventoDaSala: (evento, sala, exigencia) => decifrar(machine, evento, sala, exigencia),
  invalidarSessaoDaSala: async (sala) => machine.invalidateGroupSession(room(sala)),
  cifraDaSala: async (sala) => {
    const settings = await machine.getRoomSettings(room(sala));
    if (!settings) return undefined;
    // The library gives plain numbers here and the app's records hold big integers. Comparing with
    // `undefined` keeps a limit of zero apart from an absent one.
    const { sessionRotationPeriodMs: ms, sessionRotationPeriodMessages: messages } = settings;
    return {
      algoritmo: ALGORITMOS[settings.algorithm],
      soAparelhosConfiaveis: settings.onlyAllowTrustedDevices,
      rotacaoMs: ms === undefined ? undefined : BigInt(ms),
      rotacaoMensagens: messages === undefined ? undefined : BigInt(messages),
    };
  },
  definirCifraDaSala: async (sala, cifra) => {
    // The position in the list serves as the library's enum value: "m.megolm.v1.aes-sha2" gives 1.
    // A name outside the list gives -1, and "desconhecido" gives the library's own `Unknown`; both
    // are refused before anything is stored.
    const algorithm = (ALGORITMOS as readonly string[]).indexOf(cifra.algoritmo);
    if (algorithm < 0 || algorithm === wasm.EncryptionAlgorithm.Unknown) {
      // The library would accept it, and never answer again.
      throw new ErroDaCifra('Cifra', { mensagem: `unknown algorithm ${cifra.algoritmo}` });
    }
    const settings = new wasm.RoomSettings();
    settings.algorithm = algorithm;
    settings.onlyAllowTrustedDevices = cifra.soAparelhosConfiaveis;
    settings.sessionRotationPeriodMs = cifra.rotacaoMs === undefined ? undefined : Number(cifra.rotacaoMs);
    settings.sessionRotationPeriodMessages =
      cifra.rotacaoMensagens === undefined ? undefined : Number(cifra.rotacaoMensagens);
    await machine.setRoomSettings(room(sala), settings);
  },
  estadoDaAssinaturaCruzada: async () => {
    const { hasMaster, hasSelfSigning, hasUserSigning } = await machine.crossSigningStatus();
    return { temChaveMestra: hasMaster, temChavePropria: hasSelfSigning, temChaveDeUsuarios: hasUserSigning };
  },

  ligarBackup: async (chavePublica, versao) => machine.enableBackupV1(chavePublica, versao),
  desligarBackup: async () => machine.disableBackup(),
  backupLigado: async () => machine.isBackupEnabled(),
  pedidoDeBackup: async () => {
    // Without a request from the library there is nothing to convert, and its empty value is
    // returned as it is.
    const request = await machine.backupRoomKeys();
    return request && pedido(request);
  },
  contagemDeChaves: async () => {
    const { total, backedUp } = await machine.roomKeyCounts();
    return { total: BigInt(total), noBackup: BigInt(backedUp) };
  },
  guardarChaveDoBackup: async (chave, versao) =>
    machine.saveBackupDecryptionKey(wasm.BackupDecryptionKey.fromBase64(chave), versao),
  chavesDoBackup: async () => {
    const { decryptionKeyBase64, backupVersion } = await machine.getBackupKeys();
    return { chave: decryptionKeyBase64, versao: backupVersion };
  },
  importarChavesDoBackup: async (sessoes, versao) => {
    // The text maps room ids to objects that map session ids to sessions, and the library wants
    // the same nesting as maps, with `RoomId` objects as the outer keys. One malformed room id
    // fails the whole import before any key reaches the library. The empty function takes the
    // progress reports.
    const rooms = Object.entries(JSON.parse(sessoes) as Record<string, object>);
    const sessions = new Map(rooms.map(([id, byId]) => [room(id), new Map(Object.entries(byId))]));
    const { importedCount, totalCount } = await machine.importBackedUpRoomKeys(sessions, () => {}, versao);
    return { importadas: BigInt(importedCount), total: BigInt(totalCount) };
  },
});

/** The same functions, failing with `ErroDaCifra` only. */
const guarded = <T extends object>(functions: T): T =>
  Object.fromEntries(
    Object.entries(functions).map(([name, run]) => [
      name,
      (...values: unknown[]) => {
        // Some of these functions are synchronous and must stay so for their callers. A thrown
        // error is therefore converted in the `catch` and a rejected promise by its own handler;
        // without both, one of the two would let a library error through.
        try {
          const result = run(...values);
          return result instanceof Promise ? result.catch((error) => Promise.reject(failure(error))) : result;
        } catch (error) {
          throw failure(error);
        }
      },
    ]),
  ) as T;

async function abrir(usuario: string, aparelho: string, pasta?: string, senha?: string): Promise<MotorDaCifra> {
  // The ids are parsed outside the `try`, so a malformed one fails as `Identificador`, while
  // whatever goes wrong below is reported as `Cofre`.
  const [user, device] = [identifier(wasm.UserId, usuario), identifier(wasm.DeviceId, aparelho)];
  try {
    // The passphrase is a random key already: key stretching would only delay each start.
    const store = await (pasta !== undefined && senha !== undefined
      ? wasm.StoreHandle.openWithKey(pasta, sha256(utf8ToBytes(senha)))
      : wasm.StoreHandle.open(pasta, senha));
    const machine = await wasm.OlmMachine.initFromStore(user, device, store);
    // The handle occupies WebAssembly memory, which is given back once the machine has been built
    // from it.
    store.free();
    // Keeps the machine from asking other devices for room keys that it lacks.
    machine.roomKeyRequestsEnabled = false;
    // The device lists may be stale: people may have signed in on new devices while this engine was closed.
    await machine.markAllTrackedUsersAsDirty();
    return { usuario: () => usuario, aparelho: () => aparelho, ...guarded(operations(machine)) };
  } catch (error) {
    throw new ErroDaCifra('Cofre', { mensagem: failure(error).message });
  }
}

/** The functions that the compiled code calls. The library exports them too, but its types leave them out. */
const bindings = { ...wasm } as object as WebAssembly.ModuleImports & {
  __wbg_set_wasm(exports: WebAssembly.Exports): void;
};

/** Replaces the library's `initAsync`, which downloads the file by itself and caches a failed download for good. */
async function start(module: WebAssembly.Module): Promise<void> {
  // Given a compiled module, `instantiate` resolves to the instance itself. The import name has to
  // match the one written in the `.wasm` file, or instantiation fails.
  const { exports } = await WebAssembly.instantiate(module, { './matrix_sdk_crypto_wasm_bg.js': bindings });
  // The bindings reach the engine's memory through these exports, so they must be set before the
  // start function runs, which may already call back into the bindings.
  bindings.__wbg_set_wasm(exports);
  (exports.__wbindgen_start as () => void)();
}

/** The engine of a browser, of a phone's hidden page and of tests, where the library finds its `.wasm` file itself. */
export async function wasmEngine(module?: WebAssembly.Module): Promise<LigacoesDaCifra> {
  // Everything below calls into WebAssembly, so it is handed out only after the module runs. That
  // also lets the version and backup key functions be synchronous.
  await (module ? start(module) : wasm.initAsync());
  // Throws on text that is not a valid key. It is called inside the guarded functions, so the
  // caller sees an `ErroDaCifra`.
  const key = (chave: string) => wasm.BackupDecryptionKey.fromBase64(chave);
  return {
    MotorDaCifra: { abrir },
    ...secretStorage,
    ...guarded({
      versaoDoMotor: () => {
        const { matrix_sdk_crypto, vodozemac } = wasm.getVersions();
        return `matrix-sdk-crypto ${matrix_sdk_crypto} vodozemac ${vodozemac}`;
      },
      chaveDeBackupNova: () => wasm.BackupDecryptionKey.createRandomKey().toBase64(),
      chavePublicaDoBackup: (chave: string) => key(chave).megolmV1PublicKey.publicKeyBase64,
      decifrarSessaoDoBackup: (chave: string, efemera: string, mac: string, cifrado: string) =>
        key(chave).decryptV1(efemera, mac, cifrado),
    }),
  };
}
