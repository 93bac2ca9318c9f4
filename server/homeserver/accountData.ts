/*
 * Serves the private records that an account keeps on the server: account data, either global or
 * for one room, room tags and sync filters. Tags have no store of their own; they live inside the
 * room's m.tag record, so changing one rewrites that record through setAccountData. Each handler
 * passes through ownAccount, after the sign-in middleware has put the requester into the context.
 * Filters are kept apart, in a list for each user.
 */
import { type Context, Hono } from 'hono';
import { type Json, record } from '../../src/base/json';
import { forbidden } from './authRules';
import { type Account, type AccountDatum, type Homeserver, MatrixError } from './homeserver';
import { body, type Env, signedIn } from './session';

/** Types that are written through endpoints of their own. */
const WRITTEN_ELSEWHERE = ['m.fully_read', 'm.push_rules'];

/**
 * For a room without data this returns a new map that is not attached to the account. That is fine
 * for reading, but a writer must put the map back, as setAccountData does.
 */
const dataOf = (account: Account, roomId?: string): Map<string, AccountDatum> =>
  roomId === undefined ? account.accountData : (account.roomAccountData.get(roomId) ?? new Map());

/** Stores a record for the account, or for the account in one room; the next sync of each device delivers it. */
export function setAccountData(hs: Homeserver, account: Account, type: string, content: Json, roomId?: string): void {
  const data = dataOf(account, roomId);
  // Each write takes a new position, even if the content is the same as before.
  data.set(type, { content, position: hs.advance() });
  // Attaches the map that dataOf made for a first record; for later ones this changes nothing.
  if (roomId !== undefined) account.roomAccountData.set(roomId, data);
}

/** The account in the path, which must be the requester's own. */
export function ownAccount(c: Context<Env>): Account {
  if (c.req.param('user') !== c.var.account.userId) throw forbidden('Cannot do this for other users.');
  return c.var.account;
}

/** Account data, the tags among them, and stored filters. */
export function accountData(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  const user = '/_matrix/client/v3/user/:user';
  const places = [`${user}/account_data/:type`, `${user}/rooms/:room/account_data/:type`];
  const tags = `${user}/rooms/:room/tags`;
  const tagsOf = (c: Context<Env>): Json =>
    record(dataOf(ownAccount(c), c.req.param('room')).get('m.tag')?.content.tags);
  // Replaces the whole set of tags, so callers pass the complete set and not just the changed one.
  const setTags = (c: Context<Env>, content: Json) => {
    setAccountData(hs, ownAccount(c), 'm.tag', { tags: content }, c.req.param('room'));
    return c.json({});
  };

  return new Hono<Env>()
    .on('GET', places, known, (c: Context<Env>) => {
      // The global path has no room parameter, so dataOf gets undefined and picks the account's
      // own map.
      const datum = dataOf(ownAccount(c), c.req.param('room')).get(c.req.param('type') ?? '');
      if (!datum) throw new MatrixError(404, 'M_NOT_FOUND', 'Account data not found');
      return c.json(datum.content);
    })
    .on('PUT', places, known, async (c: Context<Env>) => {
      const type = c.req.param('type') ?? '';
      const account = ownAccount(c);
      if (WRITTEN_ELSEWHERE.includes(type))
        throw new MatrixError(405, 'M_BAD_JSON', `Cannot set ${type} through this API.`);
      setAccountData(hs, account, type, await body(c), c.req.param('room'));
      return c.json({});
    })
    .get(tags, known, (c) => c.json({ tags: tagsOf(c) }))
    .put(`${tags}/:tag`, known, async (c) => setTags(c, { ...tagsOf(c), [c.req.param('tag')]: await body(c) }))
    .delete(`${tags}/:tag`, known, (c) => {
      // Copies all tags but the named one. Removing a tag that is not there still succeeds.
      const { [c.req.param('tag')]: _, ...rest } = tagsOf(c);
      return setTags(c, rest);
    })
    .post(`${user}/filter`, known, async (c) => {
      const { userId } = ownAccount(c);
      const filters = hs.filters.get(userId) ?? [];
      // Stored before the body is awaited, so that two first uploads at the same time share one
      // list.
      hs.filters.set(userId, filters);
      // push returns the new length, so the id is the index: the first filter gets "0", the second
      // "1".
      return c.json({ filter_id: String(filters.push(await body(c)) - 1) });
    })
    .get(`${user}/filter/:filter`, known, (c) => c.json(storedFilter(hs, ownAccount(c), c.req.param('filter'))));
}

export function storedFilter(hs: Homeserver, { userId }: Account, id: string): Json {
  // An id that is no number becomes NaN, finds nothing and ends in the 404 below.
  const filter = hs.filters.get(userId)?.[Number(id)];
  if (!filter) throw new MatrixError(404, 'M_NOT_FOUND', 'No such filter');
  return filter;
}
