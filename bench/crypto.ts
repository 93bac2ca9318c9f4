/*
 * Runs one encrypt-and-decrypt loop on two packages that are called the same way, the app's own
 * and the library's, and reports the ratio of their times. `talk` prepares a machine and returns
 * the timed loop; `encryption` installs the engine first, then prepares both machines and runs
 * them in turn.
 */
import * as library from '@matrix-org/matrix-sdk-crypto-wasm';
import { wasmEngine } from '../src/crypto/motor/wasmMotor';
import * as app from '../src/crypto/package';
import { instalarMotorNativo, type MotorNativo } from '../src/crypto/package/engine';
import type { Figure } from './figure';

const MESSAGES = 1000;
const ROUNDS = 5;
const USER = '@ana:localhost';
const ROOM = '!sala:localhost';

/** Returns a measurement that encrypts and decrypts the messages with a machine of that package. */
async function talk(crypto: typeof library) {
  // Made anew for each call, since `shareRoomKey` uses up the ids in its list.
  const user = () => new crypto.UserId(USER);
  const room = () => new crypto.RoomId(ROOM);
  const store = await crypto.StoreHandle.open(null, null);
  const machine = await crypto.OlmMachine.initFromStore(user(), new crypto.DeviceId('A'), store);
  return async () => {
    const start = performance.now();
    for (let n = 0; n < MESSAGES; n += 1) {
      // Encrypting needs a shared room key, so this comes before message 0, and again at 100, 200
      // and so on up to 900.
      if (n % 100 === 0) await machine.shareRoomKey(room(), [user()], new crypto.EncryptionSettings());
      const body = JSON.stringify({ msgtype: 'm.text', body: `mensagem ${n}` });
      const content = JSON.parse(await machine.encryptRoomEvent(room(), 'm.room.message', body));
      const event = { event_id: `$${n}`, type: 'm.room.encrypted', sender: USER, content, origin_server_ts: n };
      const trust = new crypto.DecryptionSettings(crypto.TrustRequirement.Untrusted);
      JSON.parse((await machine.decryptRoomEvent(JSON.stringify(event), room(), trust)).event);
    }
    return performance.now() - start;
  };
}

/** The overhead of the app's crypto package over the engine under it. */
export async function encryption(): Promise<Figure[]> {
  const { MotorDaCifra, ...functions } = await wasmEngine();
  instalarMotorNativo({ ...functions, abrir: MotorDaCifra.abrir } as MotorNativo);
  const [own, engine] = [await talk(app as unknown as typeof library), await talk(library)];
  let [ownMs, engineMs] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Other work on the machine only adds time, so the fastest round tells most. 24 ms against 20
    // ms would give 1.2, within the limit of 1.3.
    ownMs = Math.min(ownMs, await own());
    engineMs = Math.min(engineMs, await engine());
  }
  return [['encryption through the app’s package, against the engine alone', ownMs / engineMs, 1.3]];
}
