/*
 * Serves the profile and user directory routes of the homeserver as one Hono app. Reading a
 * profile needs no sign-in, while searching and writing pass through `known`, which puts the
 * caller's account in the context. A write checks the value, stores it on the account object and
 * then sends it on to the rooms through `spreadProfile`. Search reads those same account objects,
 * so a stored change shows there at once.
 */
import { type Context, Hono } from 'hono';
import { number, text } from '../../src/base/json';
import { finds } from '../../src/base/strings';
import { imitates } from '../../src/text/lookalikes';
import { localpart } from '../../src/text/nick';
import { ownAccount } from './accountData';
import { stateEvent } from './authRules';
import { shareRoom } from './deviceLists';
import { type Account, type Homeserver, MatrixError, profileOf } from './homeserver';
import { isReserved } from './identity';
import { changeMembership } from './rooms';
import { body, type Env, signedIn } from './session';

/**
 * Maps each key in requests and paths to the property of the account; the routes for single fields
 * are generated from it.
 */
const FIELDS = { displayname: 'displayname', avatar_url: 'avatarUrl' } as const;

const LONGEST = { displayname: 256, avatarUrl: 1000 };

/** Copies the account's new name or avatar into its membership event in every room. */
function spreadProfile(hs: Homeserver, { userId }: Account): void {
  // Invitations and past memberships are left alone, because sending 'join' for them would bring
  // the person into the room.
  for (const [roomId, event] of hs.memberships.get(userId) ?? [])
    if (event.content.membership === 'join') changeMembership(hs, hs.rooms.get(roomId)!, userId, userId, 'join');
}

/** Profiles and the user directory. */
export function profiles(hs: Homeserver): Hono<Env> {
  const known = signedIn(hs);
  const found = (c: Context): Account => {
    const account = hs.accounts.get(c.req.param('user') ?? '');
    if (!account) throw new MatrixError(404, 'M_NOT_FOUND', 'Profile was not found');
    return account;
  };
  /** The network's services find everybody, others the people of public rooms and of their own. */
  const findable = (userId: string, by: string): boolean =>
    isReserved(localpart(by)) ||
    shareRoom(hs, userId, by) ||
    [...(hs.memberships.get(userId) ?? [])].some(([roomId, event]) => {
      const rule = stateEvent(hs.rooms.get(roomId)!, 'm.room.join_rules');
      return event.content.membership === 'join' && rule?.content.join_rule === 'public';
    });

  const app = new Hono<Env>()
    .get('/_matrix/client/v3/profile/:user', (c) => c.json(profileOf(found(c))))
    .post('/_matrix/client/v3/user_directory/search', known, async (c) => {
      const request = await body(c);
      const term = text(request.search_term);
      const limit = Math.min(number(request.limit, 10), 50);
      const { userId: me } = c.var.account;
      // The cheap comparisons run before `findable`, which may go through all of a person's rooms.
      const results = [...hs.accounts.values()]
        .filter(
          ({ userId, displayname }) =>
            userId !== me && finds(term, localpart(userId), displayname) && findable(userId, me),
        )
        // The closest first.
        .sort((a, b) => text(a.displayname).length - text(b.displayname).length);
      // With 12 matches and a limit of 10, ten accounts are returned and `limited` is true.
      return c.json({
        limited: results.length > limit,
        results: results.slice(0, limit).map((account) => ({
          user_id: account.userId,
          display_name: account.displayname ?? null,
          avatar_url: account.avatarUrl ?? null,
        })),
      });
    });
  for (const [name, field] of Object.entries(FIELDS)) {
    const path = `/_matrix/client/v3/profile/:user/${name}`;
    app.get(path, (c) => {
      const value = found(c)[field];
      // An unset field answers with an empty object; 404 is left for an unknown account.
      return c.json(value ? { [name]: value } : {});
    });
    app.put(path, known, async (c) => {
      // The staff's service counts as an administrator of the server.
      const account = c.var.account.userId === `@operserv:${hs.name}` ? found(c) : ownAccount(c);
      const { [name]: value } = await body(c);
      if (typeof value !== 'string') throw new MatrixError(400, 'M_MISSING_PARAM', `Missing key '${name}'`);
      if (value.length > LONGEST[field]) throw new MatrixError(400, 'M_UNKNOWN', `The ${name} is too long`);
      if (field === 'displayname' && imitates(value) && !isReserved(localpart(account.userId)))
        throw new MatrixError(400, 'M_EXCLUSIVE', 'este nome pode ser confundido com outro');
      // An empty string clears the field, so that reading it gives an empty object. The value is
      // stored before the spreading, since `spreadProfile` passes on no value itself.
      account[field] = value || undefined;
      spreadProfile(hs, account);
      return c.json({});
    });
  }
  return app;
}
