/*
 * Checks how a room's notify level is written as push rules, read back, and lifted when a mute's
 * time is over, and how preferences and pushers are kept. A timed mute lives in two places, a push
 * rule and an end in the room's data, and several tests put the two at odds on purpose. Each test
 * makes its own sessions and rooms. What another device or a direct write changed arrives by sync,
 * hence the many waits.
 */
import { ConditionKind, PushRuleActionName, PushRuleKind } from 'matrix-js-sdk';
import { expect, it, vi } from 'vitest';
import { otherDevice, person } from '../../../server/testing';
import { DEFAULT_NOTIFY } from '../../notify/prefs';
import type { ChatSession } from '../ChatSession';
import { MUTE_UNTIL_EVENT } from '../eventTypes';
import { channel, nick, signIn, signInAll, stallSync, testServer, until } from '../testing';

const HOUR = 3_600_000;

it('lets a room call the user as much as they want', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(bia, [ana]);
  const say = async (body: string) => {
    const { event_id } = await bia.client.sendMessage(roomId, { msgtype: 'm.text', body } as never);
    // Resolves once Ana's client has the event, not merely when the homeserver took it.
    return until(() => ana.client.getRoom(roomId)!.findEventById(event_id));
  };
  const end = Date.now() + HOUR;
  // Each round sends two messages, the second with Ana's name: "all" counts 2, "mentions" 1 and
  // "mute" none. The fourth round repeats the first to show that a mute leaves nothing behind.
  const levels = [
    { notify: 'all', ts: 0, unread: 2, highlight: 1 },
    { notify: 'mentions', ts: 0, unread: 1, highlight: 1 },
    { notify: 'mute', ts: end, unread: 0, highlight: 0 },
    { notify: 'all', ts: 0, unread: 2, highlight: 1 },
  ] as const;
  for (const { ts, ...told } of levels) {
    await ana.setNotify(roomId, told.notify, ts);
    // As long as the local copy holds the old end, an hour ahead, `notifyLevel` answers "mute"
    // whatever the rules say.
    await until(() => ana.roomData(roomId, MUTE_UNTIL_EVENT).ts === ts);
    await say('oi');
    const last = await say(`oi, ${nick(ana)}`);
    await expect.poll(() => ana.room(roomId)).toMatchObject(told);
    // Brings the count back to zero, so that the next round starts afresh.
    await ana.client.sendReadReceipt(last);
    await until(() => !ana.room(roomId)!.unread);
  }
});

it('knows what was muted in another client, and lets it sound again', async () => {
  const ana = await signIn();
  const [muted, mentions, loud] = [await channel(ana, []), await channel(ana, []), await channel(ana, [])];
  const { Override, RoomSpecific } = PushRuleKind;
  const conditions = [{ kind: ConditionKind.EventMatch, key: 'room_id', pattern: muted } as const];
  // `silenced` looks for a missing `Notify`, so this older action means the same as the empty list
  // that `setNotify` writes.
  const silent = [PushRuleActionName.DontNotify];
  await ana.client.addPushRule('global', Override, muted, { conditions, actions: silent });
  await ana.client.addPushRule('global', RoomSpecific, mentions, { actions: silent });
  // A rule for the room that does notify must not count as silencing it.
  await ana.client.addPushRule('global', RoomSpecific, loud, { actions: [PushRuleActionName.Notify] });
  const levels = () => [muted, mentions, loud].map((roomId) => ana.notifyLevel(roomId)).join();
  await until(() => levels() === 'mute,mentions,all');
  // `setNotify` deletes the rules of both kinds under the room's id, whoever wrote them. It then
  // loads the rules anew, so the level can be checked without waiting.
  await ana.setNotify(muted, 'all');
  expect(levels()).toBe('all,mentions,all');
});

it('ends a mute whose time ran out while the app was closed', async () => {
  const account = await person(testServer(), 'ana');
  const ana = await signIn(account);
  const [over, lasting] = [await channel(ana, []), await channel(ana, [])];
  // Over after one millisecond, long before the second sign-in, but its push rule is still on the
  // homeserver and keeps the room muted until the session removes it.
  await ana.setNotify(over, 'mute', Date.now() + 1);
  await ana.setNotify(lasting, 'mute');
  ana.stop();
  const again = await signIn(account);
  await until(() => again.notifyLevel(over) === 'all');
  expect(again.notifyLevel(lasting)).toBe('mute');
});

it('ends mutes of notifications when their time is over', async () => {
  const [ana] = await signInAll('ana');
  const [over, lasting, forGood] = [await channel(ana, []), await channel(ana, []), await channel(ana, [])];
  // The end has passed, yet the level is still "mute" through the push rule until the mute is
  // expired.
  await ana.setNotify(over, 'mute', Date.now() - 1);
  // Legacy format: some versions had no push rule for a mute with an end.
  await ana.setRoomData(lasting, MUTE_UNTIL_EVENT, { ts: Date.now() + 60_000 });
  await ana.setNotify(forGood, 'mute');
  // `expireMutes` picks its rooms by the local copy of the ends, so both must have arrived.
  await until(() => ana.roomData(lasting, MUTE_UNTIL_EVENT).ts && ana.roomData(over, MUTE_UNTIL_EVENT).ts);
  // Only `over` qualifies: `lasting` has 60 s left, and `forGood` has the end 0, which stands for
  // no end.
  await ana.ensureSystemChannels();
  expect([over, lasting, forGood].map((roomId) => ana.notifyLevel(roomId))).toEqual(['all', 'mute', 'mute']);
});

it('keeps a room silent that was muted anew while this device slept', async () => {
  const account = await person(testServer(), 'ana');
  const [phone, laptop] = await Promise.all([signIn(account), signIn(await otherDevice(account))]);
  const roomId = await channel(phone, []);
  await phone.setNotify(roomId, 'mute', Date.now() + 1);
  await until(() => laptop.muteEnd(roomId));
  const catchUp = await stallSync(laptop);
  const end = Date.now() + HOUR;
  await phone.setNotify(roomId, 'mute', end);
  // The laptop still holds the first end, which is over, and so picks the room. Before it acts it
  // reads the end from the homeserver, finds one an hour ahead and leaves the mute alone.
  // Otherwise it would write 0, and the wait below would not see `end`.
  await laptop.expireMutes();
  catchUp();
  await until(() => laptop.muteEnd(roomId) === end);
});

it('does not forget the end of a mute that the homeserver was too busy to end', async () => {
  const ana = await signIn();
  const roomId = await channel(ana, []);
  const end = Date.now() + HOUR;
  await ana.setNotify(roomId, 'mute', end);
  await until(() => ana.roomData(roomId, MUTE_UNTIL_EVENT).ts === end);
  // Taken before the spy is set, since the mock would otherwise call itself.
  const { fetch } = globalThis;
  const busy = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async (request, init) =>
      init?.method === 'DELETE'
        ? Response.json({ errcode: 'M_LIMIT_EXCEEDED', error: 'devagar' }, { status: 429 })
        : fetch(request, init),
    );
  // Deleting the rules is the first step of `setNotify`, and an error other than a missing rule
  // stops it there. The end is thus not overwritten, and `expireMutes` can find the room again
  // later.
  await expect(ana.setNotify(roomId, 'all')).rejects.toThrow('devagar');
  busy.mockRestore();
  expect([ana.notifyLevel(roomId), ana.roomData(roomId, MUTE_UNTIL_EVENT).ts]).toEqual(['mute', end]);
});

it('keeps the notification settings in the account', async () => {
  const ana = await signIn();
  expect(ana.notifyPrefs()).toEqual(DEFAULT_NOTIFY);
  // Replaces the preferences as a whole, hence the spread defaults.
  await ana.setNotifyPrefs({ ...DEFAULT_NOTIFY, preview: 'none' });
  expect(ana.notifyPrefs().preview).toBe('none');
});

it('has the homeserver tell one phone of one account at a time', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const phone = {
    appId: 'app.quindaro.android',
    pushkey: 'ficha',
    gatewayUrl: 'https://push.test/_matrix/push/v1/notify',
  };
  const pushers = async ({ client }: ChatSession) => (await client.getPushers()).pushers;
  await ana.registerPusher({ ...phone, deviceName: 'Celular', data: { so_id: 1 }, eventIdOnly: true });
  expect(await pushers(ana)).toMatchObject([
    { kind: 'http', app_id: phone.appId, pushkey: 'ficha', lang: 'pt-BR', device_display_name: 'Celular' },
  ]);
  // The gateway's address and the format join the caller's own data.
  expect((await pushers(ana))[0]!.data).toEqual({ so_id: 1, url: phone.gatewayUrl, format: 'event_id_only' });
  // Same app and pushkey from another account: registering with `append: false` makes the
  // homeserver drop Ana's pusher, so her list goes from 1 to 0.
  await bia.registerPusher({ ...phone, deviceName: 'Celular' });
  expect([(await pushers(ana)).length, (await pushers(bia)).length]).toEqual([0, 1]);
  await bia.removePusher(phone.appId, 'ficha');
  expect(await pushers(bia)).toEqual([]);
});
