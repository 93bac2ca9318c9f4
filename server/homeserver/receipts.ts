/*
 * Keeps what accounts have read and who is typing, and turns both into the ephemeral part of a
 * sync. The routes write into the room's receipts and typing maps and stamp each change with a
 * position from `hs.advance()`. `ephemeral` compares those stamps with the sync's `since` to pick
 * out what is new. The fully-read marker takes another path and goes into the account data of the
 * room.
 */
import { Hono } from 'hono';
import { type Json, number, text } from '../../src/base/json';
import { ownAccount, setAccountData } from './accountData';
import { joinedRoom } from './events';
import { type Account, type Homeserver, MatrixError, type Room } from './homeserver';
import { body, type Env, signedIn } from './session';

const TYPES = ['m.read', 'm.read.private', 'm.fully_read'];
const LONGEST_TYPING_MS = 120_000;

/** The position of the account's newest read receipt in the room, those of threads left aside. */
export function readUpTo(hs: Homeserver, room: Room, userId: string): number {
  // Each type is looked up without a thread first and under thread `main` only if that is missing.
  // Receipts at positions 12 and 15 give 15; no receipt, or one for an unknown event, counts as 0.
  const places = ['m.read', 'm.read.private'].map((type) => {
    const receipt = room.receipts.get(`${type}\n${userId}\n`) ?? room.receipts.get(`${type}\n${userId}\nmain`);
    return hs.events.get(receipt?.eventId ?? '')?.position ?? 0;
  });
  return Math.max(...places);
}

/** Moves a read receipt, which never goes back, or the fully-read marker. */
function markRead(
  hs: Homeserver,
  account: Account,
  room: Room,
  type: string,
  eventId: string,
  threadId?: string,
): void {
  if (type === 'm.fully_read') {
    setAccountData(hs, account, type, { event_id: eventId }, room.id);
    return;
  }
  // The thread is part of the key, so one account holds separate receipts per thread and type.
  const key = `${type}\n${account.userId}\n${threadId ?? ''}`;
  const place = (id = '') => hs.events.get(id)?.position ?? 0;
  // Compares places in the event order, not times. An unknown event has place 0 and is therefore
  // dropped without an error.
  if (place(room.receipts.get(key)?.eventId) >= place(eventId)) return;
  // This is the position of the change itself, not of the event read, so that a receipt for an old
  // event still reaches the next sync.
  const position = hs.advance();
  room.receipts.set(key, { type, userId: account.userId, eventId, threadId, ts: hs.clock.now(), position });
  room.changed = position;
}

function setTyping(hs: Homeserver, room: Room, userId: string, limitMs: number): void {
  const was = room.typing.has(userId);
  room.typing.delete(userId);
  if (limitMs > 0) room.typing.set(userId, hs.clock.now() + limitMs);
  // Only a start or a stop counts as a change; renewing the notice just moves its deadline and
  // wakes no sync.
  if (was !== limitMs > 0) room.changed = room.typingChanged = hs.advance();
}

/** A room's ephemeral events for a sync: read receipts and typing notices. */
export function ephemeral(room: Room, userId: string, since: number): { type: string; content: Json }[] {
  const content: Record<string, Record<string, Json>> = {};
  for (const receipt of room.receipts.values()) {
    if (receipt.position <= since || (receipt.type === 'm.read.private' && receipt.userId !== userId)) continue;
    const { eventId, type, ts, threadId } = receipt;
    content[eventId] ??= {};
    content[eventId][type] = {
      ...content[eventId][type],
      [receipt.userId]: { ts, ...(threadId && { thread_id: threadId }) },
    };
  }
  // A first sync omits an empty typing list, but a later one sends it, as that tells apps that the
  // last person stopped.
  const typing = room.typingChanged > since && (since > 0 || room.typing.size > 0);
  return [
    ...(Object.keys(content).length ? [{ type: 'm.receipt', content }] : []),
    ...(typing ? [{ type: 'm.typing', content: { user_ids: [...room.typing.keys()] } }] : []),
  ];
}

export function receipts(hs: Homeserver): Hono<Env> {
  hs.clock.timers(() =>
    [...hs.rooms.values()].flatMap((room) =>
      Array.from(room.typing, ([userId, at]) => ({ at, run: () => setTyping(hs, room, userId, 0) })),
    ),
  );

  const known = signedIn(hs);
  return new Hono<Env>()
    .put('/_matrix/client/v3/rooms/:room/typing/:user', known, async (c) => {
      const account = ownAccount(c);
      const room = joinedRoom(hs, c.req.param('room'), account.userId);
      const { typing, timeout } = await body(c);
      // A timeout of 300000 is cut to 120000, and anything but `typing: true` ends the notice at
      // once.
      setTyping(hs, room, account.userId, typing === true ? Math.min(number(timeout, 30_000), LONGEST_TYPING_MS) : 0);
      return c.json({});
    })
    .post('/_matrix/client/v3/rooms/:room/receipt/:type/:event', known, async (c) => {
      const { room, type, event } = c.req.param();
      if (!TYPES.includes(type)) throw new MatrixError(400, 'M_INVALID_PARAM', `Receipt type must be one of ${TYPES}`);
      const { thread_id: threadId } = await body(c);
      markRead(hs, c.var.account, joinedRoom(hs, room, c.var.account.userId), type, event, text(threadId) || undefined);
      return c.json({});
    })
    .post('/_matrix/client/v3/rooms/:room/read_markers', known, async (c) => {
      const room = joinedRoom(hs, c.req.param('room'), c.var.account.userId);
      const request = await body(c);
      for (const type of TYPES)
        if (typeof request[type] === 'string') markRead(hs, c.var.account, room, type, request[type]);
      return c.json({});
    });
}
