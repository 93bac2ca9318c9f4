/*
 * Tests the adapter from the outside, through the exports of the index, over a stub in place of
 * the native engine. A helper installs the stub and opens a machine on it, and a test adds just
 * the engine methods that its path reaches. What the stub was given is collected in arrays, which
 * the tests compare at the end. The last two tests need no engine and check plain value classes.
 */
import { expect, it } from 'vitest';
import { ErroDaCifra } from '../motor/erro';
import type { MotorDaCifra } from '../motor/motor';
import { EstrategiaDeEnvio } from '../motor/records';
import { codigoDoErro, instalarMotorNativo, type MotorNativo } from './engine';
import * as crypto from './index';

const SALA = new crypto.RoomId('!a:s');
const ANA = new crypto.UserId('@ana:s:8448');

/** A machine over a stub of the engine, and the arguments with which its store was opened. */
async function machine(motor: Partial<MotorDaCifra> = {}, store = crypto.StoreHandle.open('loja')) {
  // Each opening adds four values: user, device, folder and passphrase. Opening the engine again
  // adds four more, so the length tells how often it was opened.
  const opened: unknown[] = [];
  instalarMotorNativo({
    abrir: async (...values) => {
      opened.push(...values);
      const keys = async () => ({ curve25519: 'c', ed25519: 'e' });
      // The test's own methods come last and so can replace the three defaults. The cast allows
      // the others to be absent; calling one of those fails with a TypeError.
      return { usuario: () => ANA.id, aparelho: () => 'A', chavesDoAparelho: keys, ...motor } as MotorDaCifra;
    },
    pastaDoCofre: (name) => `/pasta/${name}`,
    senhaDoCofre: async (name) => `senha de ${name}`,
    versaoDoMotor: () => 'VorlaCifra 2, matrix-sdk-crypto 0.19.1 e mais',
  } as MotorNativo);
  return { opened, machine: await crypto.OlmMachine.initFromStore(ANA, new crypto.DeviceId('A'), await store) };
}

it('says so while no engine is installed', async () => {
  // Has to run before any test that installs an engine, since the installed one is a variable of
  // the module that nothing sets back to undefined.
  await expect(crypto.initAsync()).rejects.toThrow('motor nativo da cifra não instalado neste aparelho');
  await machine();
  await crypto.initAsync();
  // The version is the run of non-blank characters after the library's name, so it ends before ' e
  // mais'.
  expect(crypto.getVersions()).toMatchObject({ matrix_sdk_crypto: '0.19.1', vodozemac: '?' });
});

it('opens a store under its own passphrase, or else under the kept one', async () => {
  expect((await machine()).opened).toEqual([ANA.id, 'A', '/pasta/loja', 'senha de loja']);
  // Each byte becomes two hex digits: 1 gives 01 and 255 gives ff. The `slice(2)` leaves out user
  // and device.
  const withKey = crypto.StoreHandle.openWithKey('loja', Uint8Array.of(1, 255));
  expect((await machine({}, withKey)).opened.slice(2)).toEqual(['/pasta/loja', '01ff']);
  // An empty key still counts as given: `initFromStore` falls back with `??`, where `||` would
  // take the kept passphrase.
  const withEmptyKey = crypto.StoreHandle.openWithKey('loja', new Uint8Array());
  expect((await machine({}, withEmptyKey)).opened.slice(2)).toEqual(['/pasta/loja', '']);
  // Without a name neither the folder nor the passphrase is looked up.
  expect((await machine({}, crypto.StoreHandle.open())).opened.slice(2)).toEqual([undefined, undefined]);
});

it('shares room keys for a week or a hundred messages with every device, unless told otherwise', async () => {
  const configs: unknown[] = [];
  const { machine: olm } = await machine({
    compartilharChaveDaSala: async (_sala, _usuarios, config) => {
      configs.push(config);
      // The checks below show that type 3 becomes a `ToDeviceRequest`, with the engine's id also
      // as its transaction id.
      return [{ id: 'p', tipo: 3, corpo: '{}', tipoDoEvento: 'm.room.encrypted' } as never];
    },
  });
  const [request] = await olm.shareRoomKey(SALA, [ANA], new crypto.EncryptionSettings());
  // `shareRoomKey` divides the period of the settings by 1000n, and the engine gets 7 × 24 × 3600
  // × 1000 = 604,800,000 milliseconds.
  expect(configs).toEqual([
    {
      rotacaoMs: 604_800_000n,
      rotacaoMensagens: 100n,
      visibilidadeDoHistorico: 'shared',
      estrategia: EstrategiaDeEnvio.TodosOsAparelhos,
    },
  ]);
  expect(request).toBeInstanceOf(crypto.ToDeviceRequest);
  expect(request).toMatchObject({ id: 'p', txn_id: 'p', type: crypto.RequestType.ToDevice });
  expect(crypto.CollectStrategy.deviceBasedStrategy(true, false).eq(crypto.CollectStrategy.allDevices())).toBe(true);
  expect(crypto.CollectStrategy.deviceBasedStrategy(false, true).estrategia).toBe(1);
});

it('tells the library whose devices a key query concerned', async () => {
  const told: string[][] = [];
  const { machine: olm } = await machine({ marcarPedidoEnviado: async () => {} });
  olm.registerDevicesUpdatedCallback(async (userIds) => void told.push(userIds));
  // Only this answer reaches the callback: the second names no user, and the third belongs to
  // another type of request.
  await olm.markRequestAsSent('1', crypto.RequestType.KeysQuery, '{"device_keys":{"@bia:s":{}}}');
  await olm.markRequestAsSent('2', crypto.RequestType.KeysQuery, '{"device_keys":{}}');
  await olm.markRequestAsSent('3', crypto.RequestType.KeysUpload, '{}');
  expect(told).toEqual([['@bia:s']]);
  expect(olm.queryKeysForUsers([ANA])).toMatchObject({ id: '', body: `{"device_keys":{"${ANA.id}":[]}}` });
});

it('hands on why an event can’t be read', async () => {
  // Gives the refusal back as a value, so that its identity can be checked as well as its fields.
  const failing = async (error: Error) => {
    const { machine: olm } = await machine({ decifrarEventoDaSala: () => Promise.reject(error) });
    return olm.decryptRoomEvent('{}', SALA).catch((refusal) => refusal);
  };
  // Code 0 is a code like the others. `codigoDoErro` asks for a number and `decifrar` for
  // undefined; a test for truth would pass this error on unchanged.
  const missing = await failing(new ErroDaCifra('Decifrar', { codigo: 0, mensagem: 'sem chave' }));
  expect(missing).toBeInstanceOf(crypto.MegolmDecryptionError);
  expect(missing).toMatchObject({ code: crypto.DecryptionErrorCode.MissingRoomKey, description: 'sem chave' });
  // Without a code the machine throws the very same object again, which `toBe` proves.
  const other = new ErroDaCifra('Cofre', { mensagem: 'disco cheio' });
  expect(await failing(other)).toBe(other);
  expect([{ codigo: 3 }, { codigo: '3' }, null].map(codigoDoErro)).toEqual([3, undefined, undefined]);
});

it('imports all sessions of a room, and lets the library read what waited for them', async () => {
  const imported: string[] = [];
  const { machine: olm } = await machine({
    importarChavesDoBackup: async (sessions, version) => {
      imported.push(sessions, version);
      return { importadas: 2n, total: 2n };
    },
  });
  const told: string[] = [];
  olm.registerRoomKeyUpdatedCallback(async (keys) => void told.push(...keys.map(({ sessionId }) => sessionId)));
  const session = { algorithm: 'm.megolm.v1.aes-sha2', sender_key: 'k' };
  // Two `RoomId` objects with the same id are two keys of this map, with one session each. The
  // import has to merge them by id, or y would overwrite x.
  const byRoom = new Map(['x', 'y'].map((id) => [new crypto.RoomId(SALA.id), new Map([[id, session]])]));
  expect(await olm.importBackedUpRoomKeys(byRoom)).toMatchObject({ importedCount: 2, totalCount: 2 });
  expect(imported).toEqual([JSON.stringify({ [SALA.id]: { x: session, y: session } }), '']);
  // The callback hears of the sessions that were handed in, as the engine answers with counts
  // only.
  expect(told).toEqual(['x', 'y']);
});

it('opens the engine anew, with its backup on, once it can store again', async () => {
  let isFull = true;
  const backups: string[] = [];
  const { machine: olm, opened } = await machine({
    receberSincronizacao: async () => {
      if (isFull) throw new ErroDaCifra('Cofre', { mensagem: 'disco cheio' });
      return { eventos: [], chavesDeSala: [] };
    },
    ligarBackup: async (key, version) => void backups.push(`${key} ${version}`),
    // Reopening closes the old engine and chains a `.catch()` to the call, so this must return a
    // promise.
    fechar: async () => {},
  });
  const sync = () => olm.receiveSyncChanges('[]', new crypto.DeviceLists(), new Map());
  await olm.enableBackupV1('chave', '1');
  // The first failure marks the machine as ahead. The second sync then starts with a batch without
  // messages, which fails too, so nothing is opened again and the four values of the first opening
  // remain.
  for (const _ of [1, 2]) await expect(sync()).rejects.toThrow('disco cheio');
  expect(opened).toHaveLength(4);
  isFull = false;
  // The first of these syncs stores its empty batch, opens the engine anew and switches the backup
  // on again. That clears the mark, so the second opens nothing: 4 + 4 = 8 values, and two backup
  // entries, one of them from `enableBackupV1`.
  for (const _ of [1, 2]) await sync();
  expect([opened.length, backups]).toEqual([8, ['chave 1', 'chave 1']]);
});

it('has no backup to tell of once it is closed', async () => {
  // Would surface as a rejection if the machine still asked the engine, instead of looking at its
  // own flag first.
  const closed = () => Promise.reject(new Error('null pointer'));
  const { machine: olm } = await machine({ fechar: async () => {}, backupLigado: closed });
  olm.close();
  expect(await olm.isBackupEnabled()).toBe(false);
});

it('refuses what the engine can’t do, each in the way that the library expects', async () => {
  const { machine: olm } = await machine();
  await expect(olm.sign()).rejects.toMatchObject({ name: 'NaoImplementadoNoNativo', metodo: 'sign' });
  expect(() => olm.encryptStateEvent()).toThrow(crypto.NaoImplementadoNoNativo);
  expect(await olm.getIdentity()).toBeUndefined();
  expect(() => new crypto.Sas()).toThrow('motor nativo da cifra: Sas ainda não existe no celular (ADR 0101)');
  // Finds own fields and inherited methods alike, so a name added to the list without a member on
  // the machine fails here.
  for (const name of crypto.METODOS_PENDENTES) expect(olm).toHaveProperty(name);
});

it('reads user ids whose server has a port, and empty ones', () => {
  // The id is split at its first colon, so the port stays with the server: 'ana' and 's:8448'.
  expect([ANA.localpart, ANA.serverName.name]).toEqual(['ana', 's:8448']);
  // `processed` builds such an id when a decrypted event names no sender, so reading its parts
  // must not throw.
  const nobody = new crypto.UserId('');
  expect([nobody.localpart, nobody.serverName.name]).toEqual(['', '']);
});

it('warns of unverified senders only when asked to be strict', () => {
  // The last argument says that the sender is not verified; the argument of `shieldState` decides
  // whether that shows.
  const info = new crypto.EncryptionInfo(ANA, undefined, 'k', undefined, undefined, false);
  // `toEqual` ignores fields that are undefined, so this also holds when the state carries an
  // undefined code.
  expect(info.shieldState(false)).toEqual({ color: crypto.ShieldColor.None });
  expect(info.shieldState(true).code).toBe(crypto.ShieldStateCode.UnverifiedIdentity);
});
