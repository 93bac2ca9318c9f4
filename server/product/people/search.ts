import { Hono } from 'hono';
import { createMiddleware } from 'hono/factory';
import { phoneKey } from '../../../src/account/contact';
import { path } from '../../../src/api/operation';
import { MINUTE } from '../../../src/base/calendar';
import { list, record, text, texts } from '../../../src/base/json';
import { keptWith } from '../../../src/base/keptWith';
import { finds, fold } from '../../../src/base/strings';
import { classifySearch, contentSearchQuery, type PeopleQuery } from '../../../src/people/search';
import { isBridgeAccount, serverOf } from '../../../src/session/people/accounts';
import { localpart, nickOf } from '../../../src/text/nick';
import { agentAccounts } from '../channels/agents';
import { asChanserv, nothingIfRefused, refreshed } from '../channels/channelRooms';
import { Reader } from '../posts/reader';
import type { Post } from '../posts/store';
import type { Account, Channel, Product } from '../product';
import { type Env, knownAccount, Refusal } from '../request';
import { isService } from '../services';
import { friendState } from './people';

const SEARCHES_A_MINUTE = 30;
const MOST_HITS = 20;
/** The most people that a homeserver's directory lists at once. */
const MOST_LISTED = 50;
const MOST_POSTS = 30;

/** Whether a query finds an account by what its owner made searchable: parts of a nick, but only whole contacts. */
const isFoundBy: Record<PeopleQuery['kind'], (account: Account, query: string, nick?: string) => boolean> = {
  nick: ({ userId, searchPrefs }, query, nick) => searchPrefs.por_nick && finds(query, localpart(userId), nick),
  email: ({ contact, searchPrefs }, query) =>
    searchPrefs.por_email && contact.email_verificado === true && contact.email === query,
  telefone: ({ contact, searchPrefs }, query) =>
    searchPrefs.por_telefone &&
    contact.telefone_verificado === true &&
    phoneKey(contact.telefone ?? '') === phoneKey(query),
};

/** Whether this is a person who can use the product, which takes an account on the same homeserver. */
function isPerson(product: Product, userId: string): boolean {
  const { chanserv } = product.services;
  return (
    serverOf(userId) === serverOf(chanserv.userId) &&
    !isService(product, userId) &&
    !isBridgeAccount(userId, chanserv.userId) &&
    !agentAccounts(product).has(userId)
  );
}

/**
 * The nicks of those whom the homeserver finds, by user id. Only the homeserver knows what people go by, and who has not
 * used the product yet.
 */
async function nicksLike(product: Product, query: string): Promise<Map<string, string>> {
  const search = { search_term: query, limit: MOST_LISTED };
  const [{ results }] = await Promise.all([
    asChanserv(product, 'POST', '/user_directory/search', search).catch(nothingIfRefused),
    // The directory may leave out who is in no channel.
    knownAccount(product, product.userId(fold(query))).catch(nothingIfRefused),
  ]);
  const nicks = new Map<string, string>();
  for (const { user_id, display_name } of list(results).map(record)) {
    const id = text(user_id);
    if (!isPerson(product, id)) continue;
    // Makes an account of the product for who has none yet.
    product.account(id);
    nicks.set(id, nickOf(id, text(display_name)));
  }
  return nicks;
}

/** Everybody who shares a channel with the owner of the token. */
async function channelMates({ matrix, channels }: Product, token: string): Promise<Set<string>> {
  const { joined_rooms } = await matrix(token, 'GET', '/joined_rooms');
  const rooms = texts(joined_rooms).filter((room) => channels.has(room));
  const people = await Promise.all(rooms.map((room) => matrix(token, 'GET', path`/rooms/${room}/joined_members`)));
  return new Set(people.flatMap(({ joined }) => Object.keys(record(joined))));
}

/** Rate limit for each account, over a sliding window of a minute. */
const rationed = ({ clock }: Product) => {
  const asked = keptWith((_: Account): number[] => []);
  return createMiddleware<Env>((c, next) => {
    const times = asked(c.var.me);
    while (times[0]! <= clock.now() - MINUTE) times.shift();
    if (times.length >= SEARCHES_A_MINUTE) throw new Refusal(429, 'muitas buscas seguidas');
    times.push(clock.now());
    return next();
  });
};

/** Full-text search over the posts that listed, open channels show to everybody, as far as the reader may see them. */
function postsWith(product: Product, reader: Reader, query: string) {
  const wanted = fold(query);
  const current = keptWith((channel: Channel) => refreshed(product, channel));
  const isFound = async ({ kind, room_id = '', parent_id, body }: Post) => {
    const channel = product.channels.get(room_id);
    if (!channel || parent_id || (kind !== 'status' && kind !== 'live') || !fold(body).includes(wanted)) return false;
    const [{ listed, entryMode }, { privacy }] = await Promise.all([current(channel), reader.standing(room_id)]);
    return listed && entryMode === 'open' && privacy[kind] === 'public';
  };
  return reader.list(isFound, MOST_POSTS);
}

/** Finding people and posts. */
export function search(product: Product): Hono<Env> {
  return new Hono<Env>()
    .get('/v1/posts/search', rationed(product), async (c) => {
      const query = contentSearchQuery(c.req.query('q') ?? '');
      return c.json({ posts: query ? await postsWith(product, new Reader(product, c.var.me), query) : [] });
    })
    .get('/v1/people/search', rationed(product), async (c) => {
      const { me, token } = c.var;
      const wanted = classifySearch(c.req.query('q') ?? '');
      if (!wanted) return c.json({ results: [] });
      const { kind, query } = wanted;
      const nicks = kind === 'nick' ? await nicksLike(product, query) : new Map<string, string>();
      const found = [...product.accounts.values()].filter(
        (account) =>
          account !== me &&
          isPerson(product, account.userId) &&
          !account.blocks.has(me.userId) &&
          isFoundBy[kind](account, query, nicks.get(account.userId)),
      );
      const isAskedFor = found.some(({ searchPrefs }) => searchPrefs.so_canal_comum);
      const mates = isAskedFor ? await channelMates(product, token) : new Set();
      // The account of that very name first, then who goes by it.
      const distance = ({ userId }: Account) => {
        const exact = [localpart(userId), nicks.get(userId) ?? ''].findIndex((name) => fold(name) === fold(query));
        return exact < 0 ? userId.length : exact;
      };
      const results = found
        .filter(({ userId, searchPrefs }) => !searchPrefs.so_canal_comum || mates.has(userId))
        .toSorted((a, b) => distance(a) - distance(b) || a.userId.localeCompare(b.userId))
        .slice(0, MOST_HITS)
        .map((account) => ({ user: account.userId, kind, state: friendState(me, account) }));
      return c.json({ results });
    });
}
