/*
 * Keeps each account's cross-signing keys and the signatures uploaded later, and merges the two
 * when keys are handed out. New keys pass from the owner's confirmation through validation to
 * storage, while signatures are verified one by one against keys that the server already holds for
 * the signer. Signatures are stored with the signer, not with the signed object, so reading them
 * back means looking in the signer's own map. Accepted new keys and signature uploads are noted as
 * device changes, which makes other users query again.
 */
import { Hono } from 'hono';
import { isRecord, type Json, record, texts } from '../../src/base/json';
import { saved } from '../saved';
import { noteDeviceChange } from './deviceLists';
import { type Account, type Homeserver, MatrixError } from './homeserver';
import { confirmOwner } from './interactive';
import { body, type Env, signedIn } from './session';
import { isSignedBy } from './signatures';

/**
 * These names are also the values expected in a key's `usage`, and with a suffix they form the
 * field names of requests and responses.
 */
const ROLES = ['master', 'self_signing', 'user_signing'] as const;
type Role = (typeof ROLES)[number];

const identityOf = saved('crossSigning', (_account: Account) => ({
  keys: {} as Partial<Record<Role, Json>>,
  /** The account's signatures on devices and master keys, by user id + "\n" + device or key id. */
  signed: new Map<string, Json>(),
}));

/** The one public key of a cross-signing key, with its id. */
const publicKey = (key: Json | undefined): [id: string, value: string] => {
  // Only the first entry counts. A missing key gives two empty strings, so callers can compare or
  // test the value without a check for undefined.
  const [id, value] = Object.entries(record(key?.keys))[0] ?? [];
  return [id ?? '', typeof value === 'string' ? value : ''];
};

/** A device or key with the signatures that its owner and the viewer have added since its upload. */
export function withSignatures(object: Json, owner: Account, id: string, viewer: Account): Json {
  // The signatures are merged into copies, because the object passed in may be the stored key
  // itself. Only the owner's and the viewer's additions are merged, so a viewer doesn't learn here
  // who else has signed the key.
  const signatures: Json = { ...record(object.signatures) };
  for (const signer of [owner, viewer]) {
    const added = identityOf(signer).signed.get(`${owner.userId}\n${id}`);
    if (added) signatures[signer.userId] = { ...record(signatures[signer.userId]), ...added };
  }
  return { ...object, signatures };
}

/** A user's cross-signing keys, named as in a key query. Only their owner gets the user-signing key. */
export function crossSigningKeys(owner: Account, viewer: Account): [name: string, key: Json][] {
  const { keys } = identityOf(owner);
  // Roles without a stored key are left out. Owner and viewer are compared as objects, so callers
  // must pass the account held by the homeserver and not a copy.
  return ROLES.filter((role) => keys[role] && (role !== 'user_signing' || owner === viewer)).map((role) => [
    `${role}_keys`,
    withSignatures(keys[role]!, owner, publicKey(keys[role])[1], viewer),
  ]);
}

function checkNewKeys(account: Account, keys: Partial<Record<Role, Json>>): void {
  // A master key in the same request takes precedence over the stored one. All three keys can thus
  // be replaced together, while a lone self-signing key has to be signed by the master key already
  // stored.
  const [masterId, master] = publicKey(keys.master ?? identityOf(account).keys.master);
  for (const role of ROLES) {
    const key = keys[role];
    if (!key) continue;
    if (key.user_id !== account.userId || !texts(key.usage).includes(role) || !publicKey(key)[1])
      throw new MatrixError(400, 'M_INVALID_PARAM', `Invalid ${role} key`);
    if (role !== 'master' && !isSignedBy(key, account.userId, masterId, master))
      throw new MatrixError(400, 'M_INVALID_SIGNATURE', `The ${role} key is not signed by the master key`);
  }
}

/** Verifies and stores the signer's signatures on one device or master key. Returns the error when they are refused. */
function sign(hs: Homeserver, signer: Account, userId: string, id: string, object: Json): Json | undefined {
  const owner = hs.accounts.get(userId);
  const { keys, signed } = identityOf(signer);
  // A signer can sign any user's master key, addressed by its public value, but devices only of
  // their own account, addressed by device id.
  const isMaster = owner && publicKey(identityOf(owner).keys.master)[1] === id;
  const device = owner === signer ? owner.devices.get(id) : undefined;
  const target = isMaster ? identityOf(owner).keys.master : device?.keys;
  if (!target) return { errcode: 'M_NOT_FOUND', error: 'No such key to sign' };

  const given = record(record(object.signatures)[signer.userId]);
  // Accepted signatures come from the signer's self-signing or user-signing key or from the keys
  // of one of their devices.
  const signers = new Map([publicKey(keys.self_signing), publicKey(keys.user_signing)]);
  for (const own of signer.devices.values())
    for (const [keyId, value] of Object.entries(record(own.keys?.keys))) signers.set(keyId, String(value));
  // The uploaded signatures are checked against the stored target, not against the uploaded
  // object, so a signature over different content fails.
  const valid = Object.keys(given).filter((keyId) =>
    isSignedBy({ ...target, signatures: { [signer.userId]: given } }, signer.userId, keyId, signers.get(keyId) ?? ''),
  );
  // One valid signature is enough. Of two given with one valid, the valid one is stored, the other
  // is dropped and no failure is reported.
  if (valid.length === 0) return { errcode: 'M_INVALID_SIGNATURE', error: 'Invalid signature' };
  const place = `${userId}\n${id}`;
  // Earlier signatures on the same object stay; only one with the same key id is replaced.
  signed.set(place, { ...signed.get(place), ...Object.fromEntries(valid.map((keyId) => [keyId, given[keyId]])) });
  return undefined;
}

export function crossSigningRoutes(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  return new Hono<Env>()
    .post('/_matrix/client/v3/keys/device_signing/upload', known, async (c) => {
      const request = await body(c);
      const { account } = c.var;
      const stored = identityOf(account).keys;
      const keys = Object.fromEntries(
        ROLES.filter((role) => isRecord(request[`${role}_key`])).map((role) => [role, request[`${role}_key`] as Json]),
      ) as Partial<Record<Role, Json>>;
      // Uploading the same public keys again succeeds at once, without confirmation and without
      // changing what is stored.
      const isNew = ROLES.some((role) => keys[role] && publicKey(keys[role])[1] !== publicKey(stored[role])[1]);
      if (!isNew) return c.json({});
      // The first master key needs no confirmation; from then on, any changed key does.
      if (stored.master) {
        const { unfinished } = confirmOwner(hs, 'cross-signing keys', request, account);
        if (unfinished) return c.json(unfinished, 401);
      }
      // All keys are checked before any is stored, so one invalid key leaves the old set whole.
      // Roles missing from the request keep their stored keys.
      checkNewKeys(account, keys);
      Object.assign(stored, keys);
      noteDeviceChange(hs, account);
      return c.json({});
    })
    .post('/_matrix/client/v3/keys/signatures/upload', known, async (c) => {
      const { account } = c.var;
      const failures: Record<string, Json> = {};
      // Refusals are collected by user and object id, so one bad signature doesn't stop the rest,
      // and the request still succeeds.
      for (const [userId, objects] of Object.entries(await body(c))) {
        for (const [id, object] of Object.entries(record(objects))) {
          const refusal = sign(hs, account, userId, id, record(object));
          if (refusal) failures[userId] = { ...failures[userId], [id]: refusal };
        }
        const owner = hs.accounts.get(userId);
        if (owner) noteDeviceChange(hs, owner);
      }
      return c.json({ failures });
    });
}
