/*
 * Tracks whether users are online, through their syncs or by explicit request. `syncPresence` sets
 * the state and `syncEnds` moves the deadline in `endsOf`; when that passes, a clock timer runs
 * `endPresence`. All changes go through `setPresence`, which replaces the whole record and gives
 * it a new position only if something visible changed.
 */
import { Hono } from 'hono';
import { text } from '../../src/base/json';
import { saved } from '../saved';
import { ownAccount } from './accountData';
import { forbidden } from './authRules';
import { shareRoom } from './deviceLists';
import { type Homeserver, MatrixError, type Presence } from './homeserver';
import { body, type Env, signedIn } from './session';

const BUSY = 'org.matrix.msc3026.busy';
const STATES = ['online', 'unavailable', 'offline', BUSY];

/** Somebody whose last sync ended this long ago is offline. */
const OFFLINE_AFTER_MS = 30_000;

/** User id to the time at which they go offline unless they sync again. */
const endsOf = saved('presenceEnds', (_hs: Homeserver) => new Map<string, number>());

function setPresence(hs: Homeserver, userId: string, presence: string, statusMsg?: string): void {
  const before = hs.presence.get(userId);
  // Only "online" counts as activity. Other states keep the earlier time, or take the present one
  // if there is no record yet.
  const lastActive = presence === 'online' ? hs.clock.now() : (before?.lastActive ?? hs.clock.now());
  const same = before?.presence === presence && before.statusMsg === statusMsg;
  // An unchanged state keeps its position, so a client that syncs over and over does not create a
  // new change each time.
  hs.presence.set(userId, { presence, statusMsg, lastActive, position: same ? before.position : hs.advance() });
}

/** Applies the `set_presence` of a sync. "Busy" was set by the user, and no sync overwrites it. */
export function syncPresence(hs: Homeserver, userId: string, wanted = 'online'): void {
  if (!STATES.includes(wanted)) throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid set_presence');
  // Leaves the record untouched: such a sync neither shows the user as online nor sends them
  // offline.
  if (wanted === 'offline') return;
  const now = hs.presence.get(userId);
  // The status message is passed on because `setPresence` would otherwise clear it.
  setPresence(hs, userId, now?.presence === BUSY ? BUSY : wanted, now?.statusMsg);
}

/** Restarts the offline timeout of a user whose sync ends within that time, or has just ended. */
export function syncEnds(hs: Homeserver, userId: string, withinMs = 0): void {
  // Each call overwrites the earlier deadline. A sync that may wait 20 seconds puts it 50 seconds
  // from now.
  endsOf(hs).set(userId, hs.clock.now() + withinMs + OFFLINE_AFTER_MS);
}

function endPresence(hs: Homeserver, userId: string): void {
  // Without this the deadline, now past, would still be listed among the timers.
  endsOf(hs).delete(userId);
  setPresence(hs, userId, 'offline', hs.presence.get(userId)?.statusMsg);
}

/**
 * Times become relative: last active at 1,000 and `now` 4,000 give 3,000. Offline users get no
 * such figure.
 */
export const presenceContent = ({ presence, statusMsg, lastActive }: Presence, now: number) => ({
  presence,
  ...(statusMsg !== undefined && { status_msg: statusMsg }),
  ...(presence !== 'offline' && { last_active_ago: now - lastActive }),
  ...(presence === 'online' && { currently_active: true }),
});

export function presence(hs: Homeserver): Hono<Env> {
  // Passes a function, so the list is built from the deadlines that stand in `endsOf` at the time
  // of the call.
  hs.clock.timers(() => Array.from(endsOf(hs), ([userId, at]) => ({ at, run: () => endPresence(hs, userId) })));

  const known = signedIn(hs);
  const path = '/_matrix/client/v3/presence/:user/status';
  return new Hono<Env>()
    .get(path, known, (c) => {
      const userId = c.req.param('user');
      // Users may see their own presence; anybody else's requires a shared room.
      if (userId !== c.var.account.userId && !shareRoom(hs, userId, c.var.account.userId))
        throw forbidden('You are not allowed to see their presence.');
      return c.json(
        presenceContent(hs.presence.get(userId) ?? { presence: 'offline', lastActive: 0, position: 0 }, hs.clock.now()),
      );
    })
    .put(path, known, async (c) => {
      const { userId } = ownAccount(c);
      const request = await body(c);
      const state = text(request.presence);
      if (!STATES.includes(state)) throw new MatrixError(400, 'M_INVALID_PARAM', 'Invalid presence state');
      // An empty message is stored as undefined, which clears the earlier one and keeps
      // `status_msg` out of the answer.
      setPresence(hs, userId, state, text(request.status_msg) || undefined);
      return c.json({});
    });
}
