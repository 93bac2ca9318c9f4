/*
 * Runs chat sessions against a test server while something that the encryption relies on is
 * broken: the device's store, the start of the engine, the room for new records or the requests
 * that carry keys. A test breaks one thing, checks what the person can still read and send, and
 * then expects the held-back text to open once the trouble is over, or the line to stay marked as
 * unreadable. The breakages replace shared things such as `fetch`, `IDBObjectStore.prototype.put`
 * or a static member of `ChatSession`, so each comes with a way to put the old value back.
 */
import { expect, it, onTestFinished } from 'vitest';
import { ask, type Person, person } from '../../server/testing';
import { ChatSession } from '../session/ChatSession';
import { channel, friendsTalk, group, intercept, signIn, signInAll, testServer, until } from '../session/testing';
import { nomeSeguro } from './storeNames';
import { reads } from './testing';

const finished = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    // Both handlers are set in the same turn that made the request, so its event can't fire before
    // someone listens.
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Fault injection: each damages something of the device's store, and gives what repairs it. */
const faults: Record<string, (store: string) => Promise<() => unknown>> = {
  'another passphrase': async (store) => {
    // The entry is overwritten, not removed: the engine finds a passphrase, but not the one that
    // its store was made with. The repair writes back the exact string read here.
    const key = `vorla.cifra.${store}`;
    const right = localStorage.getItem(key)!;
    localStorage.setItem(key, 'f'.repeat(64));
    return () => localStorage.setItem(key, right);
  },
  'a damaged store': async (store) => {
    const database = await finished(indexedDB.open(`/cifra/${store}::matrix-sdk-crypto`));
    // Opens a new transaction on each call. IndexedDB commits a transaction by itself once it has
    // no request pending, so one kept until the repair would long be closed.
    const records = () => database.transaction('core', 'readwrite').objectStore('core');
    const account = await finished(records().get('account'));
    // Only the ciphertext changes and the rest of the record stays, so the account is found but
    // can't be decrypted. The untouched `account` object remains in memory for the repair.
    await finished(records().put({ ...account, ciphertext: 'AAAA' }, 'account'));
    return () => finished(records().put(account, 'account'));
  },
  'no engine': async () => {
    const { prepararCifra } = ChatSession;
    ChatSession.prepararCifra = () => Promise.reject(new Error('404'));
    return () => {
      ChatSession.prepararCifra = prepararCifra;
    };
  },
};

it.each(Object.entries(faults))('with %s the chat goes on, and nothing is lost', async (_name, spoil) => {
  const creds = await person(testServer(), 'ana');
  const [before, bia] = [await signIn(creds), await signIn('bia')];
  const secret = await friendsTalk(before, bia);
  await bia.submit(secret, 'guardado');
  await reads(before, secret, 'guardado');
  // The session stops before its store is spoiled, so the next sign-in with the same credentials
  // is the one that meets the damage.
  before.stop();

  const mend = await spoil(nomeSeguro(`tarvelo:${creds.userId}:${creds.deviceId}`));
  const without = await signIn(creds);
  // The failure must be known, not pending: `cryptoReady` false with `loaded` true gives
  // 'sem-cifra', while `loaded` false as well would still give 'carregando'.
  expect([without.cryptoReady, without.e2ee.state]).toEqual([false, 'sem-cifra']);
  const open = await channel(bia, [without]);
  await without.submit(open, 'sigo aqui');
  await reads(bia, open, 'sigo aqui');
  // Whether the call rejects is of no interest here. What counts is that the line ends up marked
  // as failed in the timeline.
  await without.submit(secret, 'em claro?').catch(() => {});
  await until(() => without.timeline(secret).find(({ failed }) => failed));
  without.stop();

  await mend();
  // The key of this line was stored before the damage. Reading it now shows that the session
  // without encryption neither wiped nor replaced the store.
  await reads(await signIn(creds), secret, 'guardado');
});

/** A stranger floods a device with unreadable to-device messages, more than it can hold until its engine is back. */
async function floodDevice({ userId, deviceId }: Person): Promise<void> {
  const zed = await person(testServer(), 'zed');
  const messages = { [userId]: { [deviceId]: { ciphertext: 'lixo' } } };
  // Each request has its own transaction id, 0 to 999, because a homeserver takes a repeated id
  // for a resend and delivers nothing new.
  for (let i = 0; i < 1000; i += 1) await ask(zed, 'PUT', `/sendToDevice/m.room.encrypted/${i}`, { messages });
}

it.each(['later in the same run', 'at the next start'])('opens what came without the engine %s', async (when) => {
  const creds = await person(testServer(), 'ana');
  const [before, bia] = [await signIn(creds), await signIn('bia')];
  const secret = await friendsTalk(before, bia);
  before.stop();

  const mend = await faults['no engine']!('');
  // Covers a test that fails before its own `mend()`. Running it twice does no harm, as it only
  // assigns the saved function again.
  onTestFinished(() => void mend());
  let ana = await signIn(creds);
  // Another homeserver would take too long for it.
  if (when === 'at the next start' && !process.env.HOMESERVER) await floodDevice(creds);
  // After a flood, the room key for this line stands in the queue behind the thousand unreadable
  // messages.
  await bia.submit(secret, 'sem motor');
  await until(() => ana.timeline(secret).find(({ undecryptable }) => undecryptable));
  // With the next sync the server counts the key as delivered.
  await ana.setShowRead(false);
  await ana.setShowRead(true);
  mend();
  // The repair has to work both ways: for a new session on the same device, and for the running
  // one, which gets its engine through `resume()`.
  if (when === 'at the next start') {
    ana.stop();
    ana = await signIn(creds);
  } else ana.resume();
  await reads(ana, secret, 'sem motor');
  await bia.submit(secret, 'com motor');
  await reads(ana, secret, 'com motor');
  await ana.submit(secret, 'abriu');
  await reads(bia, secret, 'abriu');
});

/** Lets a device store no more keys, until the returned function is called. */
function fillUp({ creds }: ChatSession): () => void {
  const { put } = IDBObjectStore.prototype;
  // The patched prototype serves every session in this process. Matching the user and device in
  // the database name fills only this device, so the friend's keys are still stored.
  const isFull = ({ db }: IDBTransaction) => db.name.includes(`${nomeSeguro(creds.userId)}_${creds.deviceId}::`);
  // A plain `function`, because it needs the object store as `this`, to find the transaction and
  // to pass the call on to the saved `put`.
  IDBObjectStore.prototype.put = function (...values) {
    if (isFull(this.transaction)) throw new DOMException('', 'QuotaExceededError');
    return put.apply(this, values);
  };
  const makeRoom = () => void Object.assign(IDBObjectStore.prototype, { put });
  onTestFinished(makeRoom);
  return makeRoom;
}

it.each(['in the same run', 'at the next start'])('opens what came while the device was full %s', async (when) => {
  const creds = await person(testServer(), 'ana');
  const [before, bia] = [await signIn(creds), await signIn('bia')];
  const [secret, other] = [await friendsTalk(before, bia), await group(bia, before)];
  await bia.enableEncryption(other);
  // The device learns that the second room is encrypted while it can still store things; only then
  // is it filled.
  await until(() => before.room(other)!.encrypted);

  const makeRoom = fillUp(before);
  await bia.submit(secret, 'cheio');
  await until(() => before.timeline(secret).find(({ undecryptable }) => undecryptable));
  makeRoom();
  if (when === 'at the next start') before.stop();
  const ana = when === 'at the next start' ? await signIn(creds) : before;
  // Their keys go through the very session that the engine could not store.
  await ana.submit(secret, 'não abriu');
  await reads(bia, secret, 'não abriu');
  await bia.submit(other, 'e aqui?');
  await reads(ana, other, 'e aqui?');
  // This line's key arrived while nothing could be stored. It must open now although nobody sends
  // the line again.
  await reads(ana, secret, 'cheio');
});

/** Answers the first upload of keys in the server's place. */
function loseKeyUpload(answer: () => Response): void {
  const { fetch } = globalThis;
  onTestFinished(() => void Object.assign(globalThis, { fetch }));
  globalThis.fetch = async (request, init) => {
    if (!String(request).includes('/keys/upload')) return fetch(request, init);
    // The real `fetch` is back before the answer is given, so exactly one upload is lost and a
    // second try reaches the server.
    globalThis.fetch = fetch;
    return answer();
  };
}

it('uploads its keys again when the server did not take them', async () => {
  loseKeyUpload(() => Response.json({ errcode: 'M_UNKNOWN', error: 'lost' }, { status: 400 }));
  const [ana, bia] = [await signIn('ana'), await signIn('bia')];
  const roomId = await friendsTalk(ana, bia);
  await bia.submit(roomId, 'chegou?');
  await reads(ana, roomId, 'chegou?');
});

it('says which messages a device can’t read whose keys the server took and lost', async () => {
  // The answer claims that 50 one-time keys are stored, so the device sees no reason to upload
  // again, while the server has none to hand to Bia.
  loseKeyUpload(() => Response.json({ one_time_key_counts: { signed_curve25519: 50 } }));
  const [ana, bia] = [await signIn('ana'), await signIn('bia')];
  const roomId = await friendsTalk(ana, bia);
  await bia.submit(roomId, 'chegou?');
  await until(() => ana.timeline(roomId).find((line) => line.undecryptable));
  // The other direction still works, since Ana's message needs Bia's keys, not her own lost ones.
  await ana.submit(roomId, 'não abriu');
  await reads(bia, roomId, 'não abriu');
});

it.each(['<html>Bloqueado', 'null'])('sends a room key again that got the receipt %s', async (page) => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await friendsTalk(ana, bia);
  let pages = 0;
  // `pages` is counted only for to-device requests, as `&&` stops earlier for other addresses. The
  // first one finds 0 and gets the page with status 200; the second finds 1 and goes through.
  intercept(ana, async (address, send) =>
    address.includes('/sendToDevice/') && !pages++ ? new Response(page) : send(),
  );
  await ana.submit(roomId, 'um');
  // Without a proper receipt the line must fail, or Bia would get a message whose key never left.
  const { id } = await until(() => ana.timeline(roomId).find(({ failed }) => failed));
  await ana.submit(roomId, 'dois');
  await reads(bia, roomId, 'dois');
  ana.resend(roomId, id);
  await reads(bia, roomId, 'um');
});
