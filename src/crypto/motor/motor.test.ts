/*
 * Drives the browser's engine through the phone's native interface, against a test homeserver. An
 * operation on an open engine thus has its arguments written, read back and run, and its result
 * returns the same way. The tests share one homeserver and one engine factory, while each device
 * has a store named after its person. Devices carry the engine's requests to the server and hand
 * it the answers, but room events pass directly from one device to another.
 */
import 'fake-indexeddb/auto';
import { decodeRecoveryKey } from 'matrix-js-sdk/lib/crypto-api';
import { calculateKeyCheck } from 'matrix-js-sdk/lib/secret-storage';
import decryptSecret from 'matrix-js-sdk/lib/utils/decryptAESSecretStorageItem';
import encryptSecret from 'matrix-js-sdk/lib/utils/encryptAESSecretStorageItem';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { homeserver, type Person, person, type TestHomeserver } from '../../../server/testing';
import { ErroDaCifra } from './erro';
import type { LigacoesDaCifra, MotorDaCifra } from './motor';
import { CONTRATO, nativeEngine } from './nativeMotor';
import { answering, erroDaCifra, OPERACOES, type Operation } from './operations';
import { CodigoDaFalha, EstrategiaDeEnvio, ExigenciaDeConfianca, type PedidoDeSaida, TipoDePedido } from './records';
import { wasmEngine } from './wasmMotor';

const SALA = '!sala:localhost';

/** The browser's engine behind the interface of the phone's native module. */
async function overTheBoundary(): Promise<LigacoesDaCifra> {
  // The native module offers a flat set of functions, so the class is taken apart from the rest.
  const { MotorDaCifra, ...functions } = await wasmEngine();
  // Gives failures the form that `failure` in the native engine expects. The wrapper is
  // asynchronous, so it suits `abrir` and the operations; the synchronous functions throw their
  // `ErroDaCifra` as it is.
  const refusing =
    (run: (...values: never[]) => unknown) =>
    async (...values: unknown[]) => {
      try {
        return await run(...(values as never[]));
      } catch (error) {
        // A 'Cofre' failure, for example, is thrown as `{ erro: [3, mensagem] }`. Other errors
        // pass unchanged, so a bug in the test setup isn't taken for a failure of the engine.
        throw ErroDaCifra.is(error) ? { erro: erroDaCifra.write(error) } : error;
      }
    };
  // Each operation takes the open engine first, as the native functions do, and then the
  // serialized arguments. The engine object itself serves as the native handle.
  const operations = (Object.keys(OPERACOES) as Operation[]).map((name) => [
    name,
    refusing((motor: MotorDaCifra, ...values: unknown[]) => answering(motor)(name, values)),
  ]);
  const native = {
    ...functions,
    contrato: () => CONTRATO,
    // A record crosses as the list of its fields, so the engine's object must have them in the
    // order in which the record's crossing reads them.
    chaveDeRecuperacaoNova: () => Object.values(functions.chaveDeRecuperacaoNova()),
    usuario: (motor: MotorDaCifra) => motor.usuario(),
    aparelho: (motor: MotorDaCifra) => motor.aparelho(),
    abrir: refusing(MotorDaCifra.abrir),
    ...Object.fromEntries(operations),
  };
  // This must come before `nativeEngine()`, which calls `contrato` on the global object at once.
  Object.assign(globalThis, { NativeVorlaCifra: native });
  return nativeEngine();
}

let hs: TestHomeserver;
let engine: LigacoesDaCifra;
beforeAll(async () => {
  hs = await homeserver();
  engine = await overTheBoundary();
});
afterAll(() => hs.stop());

/**
 * `send` puts a request of any other type to `sendToDevice`, so a backup request must not go
 * through it.
 */
const PATHS = new Map<number, string>([
  [TipoDePedido.KeysUpload, 'keys/upload'],
  [TipoDePedido.KeysQuery, 'keys/query'],
  [TipoDePedido.KeysClaim, 'keys/claim'],
]);

/** An engine with its account, which sends by itself what the Matrix library would send. */
async function device(name: string) {
  const account = await person(hs, name);
  const motor = await engine.MotorDaCifra.abrir(account.userId, account.deviceId, name, 'senha');
  const ask = async (method: string, path: string, body?: string) => {
    const headers = { authorization: `Bearer ${account.accessToken}` };
    return (await fetch(`${hs.url}/_matrix/client/v3/${path}`, { method, headers, body })).text();
  };
  const send = async (pedidos: PedidoDeSaida[]) => {
    // The requests go out one at a time, and each is marked with its answer before the next one
    // leaves.
    for (const { id, tipo, corpo, tipoDoEvento, idDaTransacao } of pedidos) {
      const path = PATHS.get(tipo);
      const answer = path
        ? ask('POST', path, corpo)
        : ask('PUT', `sendToDevice/${tipoDoEvento}/${idDaTransacao}`, corpo);
      await motor.marcarPedidoEnviado(id, tipo, await answer);
    }
  };
  // Asks without a `since` token, as for a first sync. The `extra` events come before those of the
  // server, and the test that passes them relies on this order.
  const sync = async (extra: object[] = []) => {
    const { to_device, device_one_time_keys_count } = JSON.parse(await ask('GET', 'sync'));
    const events = JSON.stringify([...extra, ...(to_device?.events ?? [])]);
    // The empty lists tell of no changed or departed users, and `undefined` says that the server
    // told nothing of fallback keys.
    return motor.receberSincronizacao(events, [], [], JSON.stringify(device_one_time_keys_count), undefined);
  };
  // Uploads the device's keys. Without this, other devices could neither find it nor claim a
  // one-time key to send it a room key.
  await send(await motor.pedidosDeSaida());
  return { ...account, motor, send, sync };
}

type Device = Awaited<ReturnType<typeof device>>;

/** Shares a room key with these people, and gives an event that is encrypted with it. */
async function encrypt({ motor, send, userId }: Device, text: string, ...others: Person[]) {
  const users = [userId, ...others.map((other) => other.userId)];
  // The order of these steps matters: the query finds the devices of the tracked users, the claim
  // opens sessions with those that have none, and only then can the room key reach them.
  // Encryption comes last, as it needs the shared key.
  await motor.acompanharUsuarios(users);
  await send(await motor.pedidosDeSaida());
  // Absent when no device lacks a session, for example when the user is alone with this one
  // device.
  const missing = await motor.sessoesQueFaltam(users);
  if (missing) await send([missing]);
  await send(
    await motor.compartilharChaveDaSala(SALA, users, {
      rotacaoMs: 604_800_000n,
      rotacaoMensagens: 100n,
      visibilidadeDoHistorico: 'shared',
      estrategia: EstrategiaDeEnvio.TodosOsAparelhos,
    }),
  );
  const content = await motor.cifrarEventoDaSala(SALA, 'm.room.message', JSON.stringify({ body: text }));
  // Built by hand in the form a server would give it; only `content` comes from the engine.
  return {
    event_id: '$1',
    type: 'm.room.encrypted',
    sender: userId,
    content: JSON.parse(content),
    origin_server_ts: 1,
  };
}

/**
 * Demands no trust in the sender's device, since no test verifies one.
 */
const decrypt = ({ motor }: Device, event: object, room = SALA) =>
  motor.decifrarEventoDaSala(JSON.stringify(event), room, ExigenciaDeConfianca.Nenhuma);

it('reads a room event once its key has come, for its true sender only', async () => {
  // Both devices must have uploaded their keys before the event is encrypted, or the room key
  // would not be shared with the second one.
  const [ana, bia] = [await device('ana'), await device('bia')];
  const event = await encrypt(ana, 'oi', bia);
  const withoutKey = await decrypt(bia, event).catch((error) => error);
  // When the failure is of another kind, the left side is `false`, which doesn't equal the code
  // either.
  expect(ErroDaCifra.is(withoutKey, 'Decifrar') && withoutKey.inner.codigo).toBe(CodigoDaFalha.MissingRoomKey);

  // The room key waits on the server as a to-device message until this sync.
  const { eventos, chavesDeSala } = await bia.sync();
  expect(eventos).toMatchObject([{ tipo: 0, remetente: ana.userId, remetenteVerificado: false }]);
  expect(chavesDeSala).toMatchObject([
    { algoritmo: 'm.megolm.v1.aes-sha2', sala: SALA, sessao: event.content.session_id },
  ]);
  const read = await decrypt(bia, event);
  expect(JSON.parse(read.evento).content).toEqual({ body: 'oi' });
  expect(read).toMatchObject({ remetente: ana.userId, verificado: false, encaminhadoPor: undefined });

  const codeOf = (reading: Promise<unknown>) => reading.catch((error) => error.inner.codigo);
  // The key is there, but it came from ana, so an event that names bia as its sender is refused.
  expect(await codeOf(decrypt(bia, { ...event, sender: bia.userId }))).toBe(CodigoDaFalha.MismatchedSender);
  // Keys are looked up by room as well as by session, so in another room this one counts as
  // missing.
  expect(await codeOf(decrypt(bia, event, '!outra:localhost'))).toBe(CodigoDaFalha.MissingRoomKey);
});

it('takes room keys only encrypted, and no bad event keeps the others from coming', async () => {
  const [ana, bia] = [await device('ana2'), await device('bia2')];
  await encrypt(ana, 'oi', bia);
  const key = { algorithm: 'm.megolm.v1.aes-sha2', room_id: SALA, session_id: 'x', session_key: 'y' };
  const { eventos, chavesDeSala } = await bia.sync([
    { type: 'm.room_key', sender: ana.userId, content: key },
    { type: 'm.room.encrypted', sender: 3 },
    { type: 'app.quindaro.delivered', sender: ana.userId, content: {} },
  ]);
  // The results keep the order of the input: the three extra events first, the malformed one among
  // them giving 3, then the encrypted one from the server with 0.
  expect(eventos.map(({ tipo }) => tipo)).toEqual([expect.any(Number), 3, 2, 0]);
  // The key sent in the clear isn't counted; only the one that came encrypted is.
  expect(chavesDeSala).toHaveLength(1);
});

it('keeps its identity when it is opened again while it still closes', async () => {
  const { motor, userId, deviceId } = await device('caio');
  const keys = await motor.chavesDoAparelho();
  // Deliberately not awaited, so that the next line opens the store while it may still be closing.
  motor.fechar();
  const again = await engine.MotorDaCifra.abrir(userId, deviceId, 'caio', 'senha');
  // Equal keys show that the stored account was loaded; a new one would have made other keys.
  expect(await again.chavesDoAparelho()).toEqual(keys);
  expect([again.usuario(), again.aparelho()]).toEqual([userId, deviceId]);

  // A wrong passphrase must fail instead of starting a new identity. Had the opening succeeded,
  // `wrong` would be an engine and the check below would give `false`.
  const wrong = await engine.MotorDaCifra.abrir(userId, deviceId, 'caio', 'outra').catch((error) => error);
  expect(ErroDaCifra.is(wrong, 'Cofre')).toBe(true);
});

it('asks again until a request is marked as sent', async () => {
  const { motor, send } = await device('duda');
  // No engine is opened for eva, so the query finds no device of hers, and no session is missing
  // in the end.
  const { userId } = await person(hs, 'eva');
  await motor.acompanharUsuarios([userId]);
  const pending = async () => (await motor.pedidosDeSaida()).map(({ tipo }) => tipo);
  expect(await pending()).toEqual([TipoDePedido.KeysQuery]);
  // Reading the list doesn't use it up: the same query comes back until `send` marks it.
  expect(await pending()).toEqual([TipoDePedido.KeysQuery]);
  await send(await motor.pedidosDeSaida());
  expect(await pending()).toEqual([]);
  expect(await motor.sessoesQueFaltam([userId])).toBeUndefined();
});

it('remembers how a room is encrypted', async () => {
  const { motor } = await device('eva');
  expect(await motor.cifraDaSala(SALA)).toBeUndefined();
  // One limit is absent and one is set, so both the `null` that stands for `undefined` and the
  // 64-bit integer cross the boundary and return.
  const cifra = {
    algoritmo: 'm.megolm.v1.aes-sha2',
    soAparelhosConfiaveis: false,
    rotacaoMs: undefined,
    rotacaoMensagens: 50n,
  };
  await motor.definirCifraDaSala(SALA, cifra);
  // The refused algorithm must leave the earlier settings in place, which the next line checks.
  await expect(motor.definirCifraDaSala(SALA, { ...cifra, algoritmo: 'desconhecido' })).rejects.toThrow(ErroDaCifra);
  expect(await motor.cifraDaSala(SALA)).toEqual(cifra);
  // Nothing was encrypted for this room here, so there is no session to discard.
  expect(await motor.invalidarSessaoDaSala(SALA)).toBe(false);
});

it('backs its room keys up, and another device takes them from there', async () => {
  const ana = await device('ana3');
  const event = await encrypt(ana, 'guardado');
  // A room key exists by now, but the backup is still off.
  expect(await ana.motor.pedidoDeBackup()).toBeUndefined();
  const key = engine.chaveDeBackupNova();
  // The engine gets only the public key, which is enough to encrypt; the test keeps the private
  // one to read the backup later.
  await ana.motor.ligarBackup(engine.chavePublicaDoBackup(key), '7');
  const request = await ana.motor.pedidoDeBackup();
  expect(request).toMatchObject({ tipo: TipoDePedido.KeysBackup, versao: '7' });
  // The server takes no part in this: a handwritten answer marks the batch as stored, after which
  // no key is left to back up.
  await ana.motor.marcarPedidoEnviado(request!.id, request!.tipo, JSON.stringify({ etag: '1', count: 1 }));
  expect(await ana.motor.pedidoDeBackup()).toBeUndefined();
  expect(await ana.motor.contagemDeChaves()).toEqual({ total: 1n, noBackup: 1n });

  const { sessions: stored } = JSON.parse(request!.corpo).rooms[SALA];
  const [id, { session_data: data }] = Object.entries<Record<string, Record<string, string>>>(stored)[0]!;
  const session = JSON.parse(engine.decifrarSessaoDoBackup(key, data!.ephemeral!, data!.mac!, data!.ciphertext!));
  const other = await device('bia3');
  // The import wants each session with its own id and room id, which are put back here from the
  // keys of the backup's structure.
  const sessions = JSON.stringify({ [SALA]: { [id]: { ...session, session_id: id, room_id: SALA } } });
  expect(await other.motor.importarChavesDoBackup(sessions, '')).toEqual({ importadas: 1n, total: 1n });
  // This device was not among those the room key was shared with, so it can read the event only
  // through the import.
  expect(JSON.parse((await decrypt(other, event)).evento).content.body).toBe('guardado');
});

it('keeps secrets under a recovery key as the Matrix library does, and under no other', async () => {
  const { chaveDeRecuperacao: chave, idDaChave, descricao } = engine.chaveDeRecuperacaoNova();
  // The Matrix library works on the raw key bytes, so the recovery key's text is decoded first.
  const key = decodeRecoveryKey(chave);
  const { iv, mac } = JSON.parse(descricao);
  expect((await calculateKeyCheck(key, iv)).mac).toBe(mac);
  // Each side opens what the other has encrypted, which checks the format in both directions.
  const ours = engine.guardarSegredo(chave, idDaChave, descricao, 'nome', 'ação');
  expect(await decryptSecret(JSON.parse(ours).encrypted[idDaChave], key, 'nome')).toBe('ação');
  const theirs = JSON.stringify({ encrypted: { [idDaChave]: await encryptSecret('pão', key, 'nome') } });
  expect(engine.abrirSegredo(chave, idDaChave, descricao, 'nome', theirs)).toBe('pão');

  // One wrong key is well formed and the other is no key at all. The check answers `false` to
  // both, while storing and opening throw.
  for (const wrong of [engine.chaveDeRecuperacaoNova().chaveDeRecuperacao, 'nada']) {
    expect(engine.conferirChaveDeRecuperacao(wrong, idDaChave, descricao)).toBe(false);
    expect(() => engine.guardarSegredo(wrong, idDaChave, descricao, 'nome', 'x')).toThrow(ErroDaCifra);
    expect(() => engine.abrirSegredo(wrong, idDaChave, descricao, 'nome', theirs)).toThrow(ErroDaCifra);
  }
});

it('fails with its own errors', async () => {
  expect(() => engine.chavePublicaDoBackup('nada')).toThrow(expect.objectContaining({ name: 'ErroDaCifra' }));
  const { motor } = await device('gil');
  const tagOf = (failing: Promise<unknown>) => failing.catch((error) => error.tag);
  expect(await tagOf(motor.acompanharUsuarios(['ninguém']))).toBe('Identificador');
  expect(await tagOf(motor.importarChavesDoBackup('{', ''))).toBe('Json');
  // Kind 5 is the fifth tag, `Decifrar`, whose fields are a code and the message.
  expect(erroDaCifra.read([5, 8, 'de outro'])).toMatchObject({
    tag: 'Decifrar',
    inner: { codigo: CodigoDaFalha.MismatchedSender, mensagem: 'de outro' },
  });
});
