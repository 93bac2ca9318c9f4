import { Hono } from 'hono';
import { createMiddleware } from 'hono/factory';
import { phoneKey } from '../../../src/account/contact';
import { path } from '../../../src/api/operation';
import { MINUTE } from '../../../src/base/calendar';
import { record, texts } from '../../../src/base/json';
import { keptWith } from '../../../src/base/keptWith';
import { fold } from '../../../src/base/strings';
import { classifySearch, contentSearchQuery, type PeopleQuery } from '../../../src/people/search';
import { localpart } from '../../../src/text/nick';
import { nothingIfRefused, refreshed } from '../channels/channelRooms';
import { Reader } from '../posts/reader';
import type { Post } from '../posts/store';
import type { Account, Channel, Product } from '../product';
import { type Env, knownAccount, Refusal } from '../request';
import { friendState } from './people';

const SEARCHES_A_MINUTE = 30;
const MOST_HITS = 20;
const MOST_POSTS = 30;

/** Whether a query finds an account by what its owner made searchable: parts of a nick, but only whole contacts. */
const finds: Record<PeopleQuery['kind'], (account: Account, query: string) => boolean> = {
  nick: ({ userId, searchPrefs }, query) =>
    searchPrefs.por_nick && localpart(userId).toLowerCase().includes(query.toLowerCase()),
  email: ({ contact, searchPrefs }, query) =>
    searchPrefs.por_email && contact.email_verificado === true && contact.email === query,
  telefone: ({ contact, searchPrefs }, query) =>
    searchPrefs.por_telefone &&
    contact.telefone_verificado === true &&
    phoneKey(contact.telefone ?? '') === phoneKey(query),
};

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
      // Who has not used the product yet is known to the homeserver only, and by the whole nick.
      if (wanted.kind === 'nick')
        await knownAccount(product, product.userId(wanted.query.toLowerCase())).catch(nothingIfRefused);
      const found = [...product.accounts.values()].filter(
        (account) =>
          account !== me &&
          !Object.values(product.services).some(({ userId }) => userId === account.userId) &&
          !account.blocks.has(me.userId) &&
          finds[wanted.kind](account, wanted.query),
      );
      const isAskedFor = found.some(({ searchPrefs }) => searchPrefs.so_canal_comum);
      const mates = isAskedFor ? await channelMates(product, token) : new Set();
      const results = found
        .filter(({ userId, searchPrefs }) => !searchPrefs.so_canal_comum || mates.has(userId))
        .toSorted((a, b) => a.userId.length - b.userId.length || a.userId.localeCompare(b.userId))
        .slice(0, MOST_HITS)
        .map((account) => ({ user: account.userId, kind: wanted.kind, state: friendState(me, account) }));
      return c.json({ results });
    });
}
