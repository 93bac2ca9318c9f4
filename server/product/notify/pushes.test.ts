/*
 * Tests pushes from end to end, against running servers whose push service is replaced by a
 * function that records each call in `pushed`. The tests share the servers and that record, so
 * each uses push keys of its own and reads its part with `sentTo`. Pushes go out after the request
 * that caused them has been answered, which is why the tests poll with `until` before they
 * compare.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { DAY } from '../../../src/base/calendar';
import type { Json } from '../../../src/base/json';
import { reminderBody } from '../../../src/notify/agenda';
import { listen } from '../../listen';
import { startServers } from '../../start';
import { ask, channel, type Person, person, productApi } from '../../testing';
import { nextMonthly } from './monthly';

const pushed: [string, Json][] = [];
const running = await startServers({
  async push({ pushkey }, data) {
    pushed.push([pushkey, data]);
    // The key "velha" plays a phone whose key has expired; the others take every push.
    return pushkey === 'velha' ? 'gone' : 'sent';
  },
});
const net = { url: running.url, api: running.url };
afterAll(running.stop);

const until = (check: () => unknown) => vi.waitUntil(check, { timeout: 30_000, interval: 20 });
const sentTo = (key: string) => pushed.filter(([pushkey]) => pushkey === key).map(([, data]) => data);
const register = (who: Person, pushkey: string) =>
  productApi(net, who).pushRegister({ app_id: 'app', pushkey, device_name: 'x' });

it('posts only ids to pushers, waits for no gateway, and ends those whose key is rejected', async () => {
  const [ana, bia] = await Promise.all([person(net), person(net)]);
  const { roomId } = await channel(net, bia);
  await ask(ana, 'POST', `/join/${roomId}`, {});
  const heard: unknown[] = [];
  const dead = await listen(async (request) => {
    heard.push(await request.json());
    // This gateway takes the request and never answers, so a homeserver that waited for it would
    // not get to the others.
    return new Promise<never>(() => {});
  });
  const { gateway_url } = await productApi(net, ana).pushConfig();
  // "muda" hangs, "boa" works, "velha" is reported gone, and "alheia" is a pusher on the
  // homeserver that no account registers here.
  const gateways = {
    muda: `${dead.url}/_matrix/push/v1/notify`,
    boa: gateway_url,
    velha: gateway_url,
    alheia: gateway_url,
  };
  for (const [pushkey, url] of Object.entries(gateways)) {
    if (pushkey !== 'alheia') await register(ana, pushkey);
    const names = { app_id: 'app', app_display_name: 'a', device_display_name: 'd', lang: 'pt' };
    await ask(ana, 'POST', '/pushers/set', { ...names, kind: 'http', pushkey, data: { url, format: 'event_id_only' } });
  }
  // Matrix's default push rules keep m.notice messages silent, so only the second message may show
  // up below.
  await ask(bia, 'PUT', `/rooms/${roomId}/send/m.room.message/1`, { msgtype: 'm.notice', body: 'calado' });
  const { event_id } = await ask(bia, 'PUT', `/rooms/${roomId}/send/m.room.message/2`, {
    msgtype: 'm.text',
    body: 'oi',
  });

  const keys = async () => ((await ask(ana, 'GET', '/pushers')).pushers as Json[]).map(({ pushkey }) => pushkey).join();
  // The gateway rejects "velha" as gone and "alheia" as ownerless, and the homeserver then drops
  // both pushers. The hanging one stays, since silence is no rejection.
  await until(async () => heard.length && sentTo('boa').length && (await keys()) === 'muda,boa');
  expect(heard).toEqual([{ notification: { event_id, room_id: roomId, devices: [expect.anything()] } }]);
  // The exact comparison also proves that neither the sender nor the text is passed on.
  expect(sentTo('boa')).toEqual([{ event_id, room_id: roomId, unread: 0 }]);
  expect(sentTo('alheia')).toEqual([]);
  await dead.stop();
});

it('pushes only to the account that registered a key last', async () => {
  const [ana, bia, caio] = await Promise.all([person(net), person(net), person(net)]);
  for (const pushkey of ['uma', 'outra']) await register(ana, pushkey);
  // Bia takes the key over from Ana, so Caio's request to Ana may reach only "outra".
  await register(bia, 'uma');
  await productApi(net, caio).requestFriend(ana.userId);
  await until(() => sentTo('outra').length);
  // Ana no longer holds this key, so her removal must leave Bia's registration alone.
  await productApi(net, ana).pushUnregister({ app_id: 'app', pushkey: 'uma' });
  await productApi(net, ana).requestFriend(bia.userId);
  await until(() => sentTo('uma').length);
  expect(sentTo('uma')).toMatchObject([{ type: 'app.vorla.friend', content: { user_id: ana.userId } }]);
});

// São Paulo goes from the 31st to the 28th and back to the 31st. Lisbon enters summer time on 28
// March 2027, so 09:00 there moves from 09:00 to 08:00 UTC. Tokyo's start is still 30 November in
// UTC, and its next month lies in a new year.
it.each([
  ['America/Sao_Paulo', '2027-01-31T23:00-03:00', ['2027-02-28T23:00-03:00', '2027-03-31T23:00-03:00']],
  ['Europe/Lisbon', '2027-02-28T09:00Z', ['2027-03-28T09:00+01:00', '2027-04-28T09:00+01:00']],
  ['Asia/Tokyo', '2027-12-01T00:30+09:00', ['2028-01-01T00:30+09:00', '2028-02-01T00:30+09:00']],
])('keeps the day and the hour of a monthly reminder in %s', (zone, start, later) => {
  const first = Date.parse(start);
  const second = nextMonthly(first, zone, first);
  expect([second, nextMonthly(first, zone, second)]).toEqual(later.map(Date.parse));
});

it('fires a monthly reminder once a month with nobody asking, and reads only notices that exist', async () => {
  const ana = await person(net);
  const api = productApi(net, ana);
  await register(ana, 'mensal');
  const reminder = { at: Date.now() + 60_000, text: 'aluguel', room_id: '!a' };
  await expect(api.createReminder(reminderBody(reminder, true, 'Lua/Base'))).rejects.toMatchObject({ status: 400 });
  await api.createReminder(reminderBody(reminder, true, 'America/Manaus'));
  await running.clock.advance(40 * DAY);
  // Due after a minute and again a month later, it fires twice within 40 days; a third time would
  // come after 59 days at the earliest.
  expect(sentTo('mensal')).toMatchObject(Array(2).fill({ content: { title: 'Lembrete: aluguel', room_id: '!a' } }));
  await api.inboxRead((await api.inbox())[0]!.id);
  await expect(api.inboxRead('nenhum')).rejects.toMatchObject({ status: 404 });
});
