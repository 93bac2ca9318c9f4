/*
 * Tests push rules, unread counts and notifications end to end: two matrix-js-sdk clients talk to
 * one test homeserver that all the tests share. Bia sends, and the counts are read from what Ana's
 * client has learned by syncing, so the tests wait with `soon` before they look. Each test that
 * needs a room makes a new one, which keeps its counts apart from the others.
 */
import {
  EventType,
  type MatrixClient,
  Method,
  MsgType,
  NotificationCountType,
  Preset,
  PushRuleKind,
} from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { client } from '../client';
import { homeserver, person, type TestHomeserver } from '../testing';

let hs: TestHomeserver;
let ana: MatrixClient & { stop(): void };
let bia: typeof ana;

beforeAll(async () => {
  hs = await homeserver();
  [ana, bia] = [await client(await person(hs, 'ana')), await client(await person(hs, 'bia'))];
});
afterAll(async () => {
  ana.stop();
  bia.stop();
  await hs.stop();
});

const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 10_000, interval: 20 });

/** A room that Ana made and Bia came into. */
async function shared(): Promise<string> {
  const { room_id: roomId } = await ana.createRoom({ preset: Preset.PublicChat });
  await bia.joinRoom(roomId);
  // The join reaches Ana's client by sync, which may be later than the answer to Bia's own
  // request.
  await soon(() => expect(ana.getRoom(roomId)?.getJoinedMemberCount()).toBe(2));
  return roomId;
}

const say = (body: string, roomId: string, more = {}) =>
  bia.sendMessage(roomId, { msgtype: MsgType.Text, body, ...more });

const counts = (roomId: string) => {
  const room = ana.getRoom(roomId)!;
  return [
    room.getUnreadNotificationCount(NotificationCountType.Total),
    room.getUnreadNotificationCount(NotificationCountType.Highlight),
  ];
};

it('counts what is unread and what calls the person, until it is read', async () => {
  const roomId = await shared();
  const name = ana.getUserId()!;
  const localpart = name.slice(1, name.indexOf(':'));
  await say('bom dia', roomId);
  await say('aviso', roomId, { msgtype: MsgType.Notice });
  await say(`${localpart}: viu isso?`, roomId);
  await say(`${localpart}x não é ela`, roomId);
  await say('só o nome ligado', roomId, { 'm.mentions': { user_ids: [name] } });
  const { event_id: last } = await say(`${localpart} sem menção`, roomId, { 'm.mentions': {} });
  // Five of the six count, as a notice is silent. The two highlights are the message with the name
  // as a whole word and the one that lists Ana in `m.mentions`; the name followed by an x is
  // another word, and an empty `m.mentions` turns the search for names off.
  await soon(() => expect(counts(roomId)).toEqual([5, 2]));

  const highlights = await ana.http.authedRequest<{ notifications: { event: { content: { body: string } } }[] }>(
    Method.Get,
    '/notifications',
    { only: 'highlight', limit: '5' },
  );
  expect(highlights.notifications.map(({ event }) => event.content.body)).toEqual([
    'só o nome ligado',
    `${localpart}: viu isso?`,
  ]);

  // The receipt needs the event object, which Ana's client has only after a sync brought it.
  await soon(() => expect(ana.getRoom(roomId)!.findEventById(last)).toBeTruthy());
  await ana.sendReadReceipt(ana.getRoom(roomId)!.findEventById(last)!);
  await say('mais uma', roomId);
  await soon(() => expect(counts(roomId)).toEqual([1, 0]));
});

it('keeps a muted room silent, and says so in the next sync', async () => {
  const roomId = await shared();
  await ana.setRoomMutePushRule('global', roomId, true);
  await soon(() =>
    expect(ana.getAccountData(EventType.PushRules)?.getContent().global.room).toMatchObject([{ rule_id: roomId }]),
  );
  await say('calada', roomId);
  const { event_id: last } = await say('calada de novo', roomId);
  // Without this wait the zeros could just mean that the messages had not arrived yet.
  await soon(() => expect(ana.getRoom(roomId)!.findEventById(last)).toBeTruthy());
  expect(counts(roomId)).toEqual([0, 0]);
});

it('puts a new rule before the older ones, or where it is told', async () => {
  const rule = (id: string, query = {}) =>
    ana.http.authedRequest(Method.Put, `/pushrules/global/override/${id}`, query, { conditions: [], actions: [] });
  await rule('um');
  await rule('dois');
  await rule('tres', { after: 'dois' });
  await rule('quatro', { before: 'um' });
  const order = async () =>
    (await ana.getPushRules()).global.override!.filter((each) => !each.default).map((each) => each.rule_id);
  // The list grows as um; then dois, um; then dois, tres, um; and at last quatro goes in before
  // um.
  expect(await order()).toEqual(['dois', 'tres', 'quatro', 'um']);
  for (const id of await order()) await ana.deletePushRule('global', PushRuleKind.Override, id);
  expect(await order()).toEqual([]);
});
