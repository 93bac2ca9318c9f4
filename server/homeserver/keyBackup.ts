/*
 * Keeps encrypted room keys for an account in numbered backups and serves them over HTTP. Handlers
 * for an existing backup reach it through `find`; an upload goes through `current`, which accepts
 * the newest one alone, and then `store`, which decides key by key whether the upload wins. All
 * state hangs off the account through `backupsOf`. Key changes raise the etag, which is returned
 * with the key count, so that a client can tell that the content has moved on.
 */
import { type Context, Hono } from 'hono';
import { isRecord, type Json, number, record } from '../../src/base/json';
import { saved } from '../saved';
import { type Account, type Homeserver, MatrixError } from './homeserver';
import { body, type Env, signedIn } from './session';

interface Backup {
  /**
   * The decimal text of `made` at creation, "1" for the first, so that it compares directly with
   * what a path or query gives.
   */
  version: string;
  algorithm: unknown;
  authData: unknown;
  /**
   * Raised by one for each key stored and by one for a deletion that removed something.
   */
  etag: number;
  /** Room id to session id to the encrypted key. */
  rooms: Map<string, Map<string, Json>>;
}

/** All backups that the account has not deleted, the current one last; `made` numbers them. */
const backupsOf = saved('keyBackups', (_account: Account) => ({ made: 0, versions: [] as Backup[] }));

/**
 * Counted afresh on each call, so no total has to be kept in step: rooms with 3 and 2 sessions
 * give 5, no rooms give 0.
 */
const count = (backup: Backup): number => [...backup.rooms.values()].reduce((sum, room) => sum + room.size, 0);
const state = (backup: Backup) => ({ etag: String(backup.etag), count: count(backup) });

const missing = (error: string) => new MatrixError(404, 'M_NOT_FOUND', error);

/**
 * Without a version it takes the last entry, the newest. It throws rather than return nothing, so
 * callers can use the result unchecked.
 */
function find(account: Account, version: string | undefined): Backup {
  const { versions } = backupsOf(account);
  const backup = version === undefined ? versions.at(-1) : versions.find((one) => one.version === version);
  if (!backup) throw missing(version === undefined ? 'No current backup version' : 'Unknown backup version');
  return backup;
}

/** The backup that new keys may go into: only the current one. */
function current(account: Account, version: string | undefined): Backup {
  const backup = find(account, version);
  // `find` has already thrown if the account has no backup, so the list has a last entry here.
  const newest = backupsOf(account).versions.at(-1)!;
  // An older backup stays readable but takes no more keys. With "1" and "2" present, an upload to
  // "1" gets a 403 that names "2", so the client knows where to go.
  if (backup !== newest)
    throw new MatrixError(403, 'M_WRONG_ROOM_KEYS_VERSION', 'Wrong backup version.', {
      current_version: newest.version,
    });
  return backup;
}

/**
 * Whether an uploaded key replaces the stored one: a verified one wins, then the one that decrypts from an earlier
 * message on, then the one that was forwarded less often.
 */
function isBetter(key: Json, stored: Json): boolean {
  // When the two differ in verification, that alone decides: a verified key at index 9 replaces an
  // unverified one at index 5.
  if (key.is_verified !== stored.is_verified) return key.is_verified === true;
  const [first, storedFirst] = [number(key.first_message_index), number(stored.first_message_index)];
  // Index 3 beats 5, and 7 does not. Both comparisons are strict, so an equal copy is not better
  // and a repeated upload leaves the etag alone.
  return first === storedFirst ? number(key.forwarded_count) < number(stored.forwarded_count) : first < storedFirst;
}

function store(backup: Backup, roomId: string, sessions: Json): void {
  const room = backup.rooms.get(roomId) ?? new Map<string, Json>();
  // Attaches a newly made room map to the backup; for a known room it sets the same map again.
  backup.rooms.set(roomId, room);
  for (const [id, key] of Object.entries(sessions)) {
    if (!isRecord(key) || !isRecord(key.session_data)) throw new MatrixError(400, 'M_BAD_JSON', 'Invalid session data');
    const stored = room.get(id);
    // A losing key is skipped without an error: the upload still succeeds, and the stored key and
    // the etag stay as they were.
    if (stored && !isBetter(key, stored)) continue;
    room.set(id, key);
    // Counts keys, not requests: an upload in which three keys win raises the etag by 3.
    backup.etag += 1;
  }
}

/**
 * The routes for keys insist on a version, while reading a version's description may leave it out
 * and get the current one.
 */
function versionOf(c: Context<Env>): string {
  const version = c.req.query('version');
  if (!version) throw new MatrixError(400, 'M_MISSING_PARAM', "Missing string query parameter 'version'");
  return version;
}

/** The keys of a whole backup, of one room or of one session, by how much of the path was given. */
const KEYS = ['/keys', '/keys/:roomId', '/keys/:roomId/:sessionId'].map(
  (path) => `/_matrix/client/v3/room_keys${path}`,
);

export function keyBackupRoutes(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  const versions = '/_matrix/client/v3/room_keys/version';
  const app = new Hono<Env>()
    .post(versions, known, async (c) => {
      const { algorithm, auth_data: authData } = await body(c);
      if (!algorithm || !isRecord(authData)) throw new MatrixError(400, 'M_MISSING_PARAM', 'Missing params');
      const backups = backupsOf(c.var.account);
      // Never lowered on deletion, so a number is not used twice: after making "1" and "2" and
      // deleting "2", the next is "3".
      backups.made += 1;
      const version = String(backups.made);
      backups.versions.push({ version, algorithm, authData, etag: 0, rooms: new Map() });
      return c.json({ version });
    })
    .get(`${versions}/:version?`, known, (c) => {
      const backup = find(c.var.account, c.req.param('version'));
      const { version, algorithm, authData } = backup;
      return c.json({ version, algorithm, auth_data: authData, ...state(backup) } as Json);
    })
    .put(`${versions}/:version`, known, async (c) => {
      const backup = find(c.var.account, c.req.param('version'));
      const request = await body(c);
      // The body may leave its version out; the backup's own then stands in and the check passes.
      if ((request.version ?? backup.version) !== backup.version)
        throw new MatrixError(400, 'M_INVALID_PARAM', 'Version in body does not match');
      // A backup's algorithm is fixed when it is made; this route can change its auth data only.
      if (request.algorithm !== backup.algorithm)
        throw new MatrixError(400, 'M_INVALID_PARAM', 'Algorithm does not match');
      backup.authData = request.auth_data;
      return c.json({});
    })
    .delete(`${versions}/:version`, known, (c) => {
      const backups = backupsOf(c.var.account);
      // An unknown version leaves the list as it was and is still answered with success. Deleting
      // the last entry makes the one before it current again.
      backups.versions = backups.versions.filter(({ version }) => version !== c.req.param('version'));
      return c.json({});
    });

  // Registers the same three handlers on each path; which parameters are absent tells them how
  // wide the request reaches.
  for (const path of KEYS)
    app
      .get(path, known, (c) => {
        const { roomId, sessionId } = c.req.param() as { roomId?: string; sessionId?: string };
        const { rooms } = find(c.var.account, versionOf(c));
        // An unknown room yields an empty object, not a 404. Only the request for a single session
        // reports a missing key.
        const sessions = (id: string) => Object.fromEntries(rooms.get(id) ?? []);
        if (!roomId)
          return c.json({ rooms: Object.fromEntries([...rooms.keys()].map((id) => [id, { sessions: sessions(id) }])) });
        if (!sessionId) return c.json({ sessions: sessions(roomId) });
        const key = rooms.get(roomId)?.get(sessionId);
        if (!key) throw missing('No room_keys found');
        return c.json(key);
      })
      .put(path, known, async (c) => {
        const { roomId, sessionId } = c.req.param() as { roomId?: string; sessionId?: string };
        const request = await body(c);
        const backup = current(c.var.account, versionOf(c));
        // Brings all three body shapes to that of a whole backup, room id to `{ sessions }`, so
        // that one loop stores them. With a session id in the path, the body is the key itself.
        const rooms = !roomId
          ? record(request.rooms)
          : { [roomId]: { sessions: sessionId ? { [sessionId]: request } : request.sessions } };
        for (const [id, room] of Object.entries(rooms)) store(backup, id, record(record(room).sessions));
        return c.json(state(backup));
      })
      .delete(path, known, (c) => {
        const { roomId, sessionId } = c.req.param() as { roomId?: string; sessionId?: string };
        // Uses `find`, not `current`: keys can be deleted from an older backup too.
        const backup = find(c.var.account, versionOf(c));
        const before = count(backup);
        if (sessionId) backup.rooms.get(roomId!)?.delete(sessionId);
        else if (roomId) backup.rooms.delete(roomId);
        else backup.rooms.clear();
        // A deletion can only lower the count, so an equal count means that nothing was removed
        // and the etag must stay.
        if (count(backup) !== before) backup.etag += 1;
        return c.json(state(backup));
      });
  return app;
}
