/*
 * Handles the server's side of end-to-end encryption: devices publish keys, other users query them
 * and claim one-time keys, and to-device messages wait in an inbox. The state sits on the `Device`
 * objects, where the routes write it and `deviceSync` reads it. Each message takes its position
 * from `hs.advance()`, and a later sync's `since` is compared with that position to drop what has
 * arrived. The cross-signing and key backup routes are mounted here as well.
 */
import { isDeepStrictEqual } from 'node:util';
import { Hono } from 'hono';
import { isRecord, type Json, record, text, texts } from '../../src/base/json';
import { saved } from '../saved';
import { crossSigningKeys, crossSigningRoutes, withSignatures } from './crossSigning';
import { deviceLists, noteDeviceChange } from './deviceLists';
import { fromToken } from './history';
import { type Account, type Device, type Homeserver, MatrixError } from './homeserver';
import { keyBackupRoutes } from './keyBackup';
import { body, type Env, signedIn } from './session';

/** Keys are named "algorithm:id". */
const algorithm = (name: string): string => name.slice(0, name.indexOf(':'));

function keyCounts(device: Device): Record<string, number> {
  // Starts at 0 so that this algorithm is reported even when its keys have run out; others appear
  // only while they have keys.
  const counts: Record<string, number> = { signed_curve25519: 0 };
  for (const name of device.oneTimeKeys.keys()) counts[algorithm(name)] = (counts[algorithm(name)] ?? 0) + 1;
  return counts;
}

/** The part of a sync for this device alone: to-device messages, stale device lists, and how many keys are left. */
export function deviceSync(hs: Homeserver, account: Account, device: Device, since: number): Json {
  // A client that syncs from `since` has received everything up to it, so that part can go: with
  // positions 5 and 8 and `since` 5, only 8 stays. Later messages remain, and are sent again if
  // the same `since` is repeated.
  device.inbox = device.inbox.filter(({ position }) => position > since);
  return {
    to_device: { events: device.inbox.map(({ event }) => event) },
    device_lists: since > 0 ? deviceLists(hs, account, since) : { changed: [], left: [] },
    device_one_time_keys_count: keyCounts(device),
    device_unused_fallback_key_types: [...device.fallbackKeys].filter(([, { used }]) => !used).map(([type]) => type),
  };
}

function uploadKeys(hs: Homeserver, account: Account, device: Device, request: Json): void {
  const keys = request.device_keys;
  if (isRecord(keys)) {
    // The names inside the keys must match the signed-in device, or it could publish keys in
    // another device's name.
    if (keys.user_id !== account.userId || keys.device_id !== device.id)
      throw new MatrixError(400, 'M_BAD_JSON', 'device_keys are not those of the device that uploads them');
    // Uploading identical keys again is no change, and other users are not told to fetch them
    // anew.
    if (!isDeepStrictEqual(keys, device.keys)) {
      device.keys = keys;
      noteDeviceChange(hs, account);
    }
  }
  for (const [name, key] of Object.entries(record(request.one_time_keys))) {
    const stored = device.oneTimeKeys.get(name);
    // The same key under the same name passes, so a repeated upload does no harm; different
    // content under a stored name is refused.
    if (stored && !isDeepStrictEqual(stored, key))
      throw new MatrixError(400, 'M_UNKNOWN', `One time key ${name} already exists.`);
    // Setting an existing name keeps its place in the map, so a repeat does not make an old key
    // look new to `claimKey`.
    device.oneTimeKeys.set(name, key as Json);
  }
  // Filed by algorithm, so a new fallback key replaces the previous one and counts as unused
  // again.
  for (const [name, key] of Object.entries(record(request.fallback_keys)))
    device.fallbackKeys.set(algorithm(name), { key: { [name]: key }, used: false });
}

/** Hands out a one-time key, the oldest first; when all are gone, the fallback key. */
function claimKey(device: Device | undefined, wanted: string): Json | undefined {
  // A map iterates in insertion order, so the first match is the oldest. An unknown device gives
  // an empty list and, in the end, undefined.
  const name = [...(device?.oneTimeKeys.keys() ?? [])].find((key) => algorithm(key) === wanted);
  if (name) {
    const key = device!.oneTimeKeys.get(name);
    // Removed in the same synchronous step that reads it, so two claims cannot receive the same
    // key.
    device!.oneTimeKeys.delete(name);
    return { [name]: key };
  }
  const fallback = device?.fallbackKeys.get(wanted);
  // Marked but kept, since it may be handed out again. `deviceSync` then stops listing its type as
  // unused, which tells the device to upload another.
  if (fallback) fallback.used = true;
  return fallback?.key;
}

function queryKeys(hs: Homeserver, viewer: Account, wanted: Json): Json {
  const result: Record<string, Json> = {
    device_keys: {},
    master_keys: {},
    self_signing_keys: {},
    user_signing_keys: {},
  };
  for (const [userId, ids] of Object.entries(wanted)) {
    const owner = hs.accounts.get(userId);
    // An empty selection means all of the user's devices. Those that have not uploaded keys are
    // left out either way.
    const chosen = texts(ids);
    const devices = [...(owner?.devices.values() ?? [])].filter(
      ({ id, keys }) => keys && (chosen.length === 0 || chosen.includes(id)),
    );
    // Set for an unknown user too, who gets an empty object instead of an error.
    result.device_keys![userId] = Object.fromEntries(
      devices.map(({ id, keys, displayName }) => [
        id,
        {
          ...withSignatures(keys!, owner!, id, viewer),
          unsigned: displayName ? { device_display_name: displayName } : {},
        },
      ]),
    );
    // Each `name` must be one of the groups prepared in `result`, or this assignment would fail.
    if (owner) for (const [name, key] of crossSigningKeys(owner, viewer)) result[name]![userId] = key;
  }
  return { ...result, failures: {} };
}

/**
 * The requests that a device has already sent, so that a retry is not delivered twice.
 */
const sentBy = saved('sentToDevice', (_device: Device) => new Set<string>());

export function keys(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  return new Hono<Env>()
    .post('/_matrix/client/v3/keys/upload', known, async (c) => {
      uploadKeys(hs, c.var.account, c.var.device, await body(c));
      return c.json({ one_time_key_counts: keyCounts(c.var.device) });
    })
    .post('/_matrix/client/v3/keys/query', known, async (c) =>
      c.json(queryKeys(hs, c.var.account, record((await body(c)).device_keys))),
    )
    .post('/_matrix/client/v3/keys/claim', known, async (c) => {
      const claimed: Record<string, Json> = {};
      for (const [userId, devices] of Object.entries(record((await body(c)).one_time_keys)))
        for (const [id, wanted] of Object.entries(record(devices))) {
          const key = claimKey(hs.accounts.get(userId)?.devices.get(id), text(wanted));
          // Devices with nothing to give are simply absent from the answer. The spread keeps what
          // was claimed from the same user's other devices.
          if (key) claimed[userId] = { ...claimed[userId], [id]: key };
        }
      return c.json({ one_time_keys: claimed, failures: {} });
    })
    .get('/_matrix/client/v3/keys/changes', known, (c) =>
      c.json(deviceLists(hs, c.var.account, fromToken(c.req.query('from') ?? ''))),
    )
    .put('/_matrix/client/v3/sendToDevice/:type/:txnId', known, async (c) => {
      const { type, txnId } = c.req.param();
      const { messages } = await body(c);
      const sent = sentBy(c.var.device);
      // The type is part of the entry, so one transaction id may be used again with another type.
      if (sent.has(`${type}\n${txnId}`)) return c.json({});
      sent.add(`${type}\n${txnId}`);
      for (const [userId, devices] of Object.entries(record(messages)))
        for (const [id, content] of Object.entries(record(devices))) {
          const all = hs.accounts.get(userId)?.devices;
          const event = { sender: c.var.account.userId, type, content };
          // `*` reaches every device of the user. An unknown device is undefined and skipped, and
          // no position is used up for it; each real delivery gets its own.
          for (const device of id === '*' ? (all?.values() ?? []) : [all?.get(id)])
            device?.inbox.push({ position: hs.advance(), event });
        }
      return c.json({});
    })
    .route('/', crossSigningRoutes(hs))
    .route('/', keyBackupRoutes(hs));
}
