/*
 * Builds rooms on a test server and checks which people a session offers as contacts, in which
 * order, and that loading the member lists completes them.
 */
import { expect, it } from 'vitest';
import { channel, flood, numbered, signInAll, until } from '../testing';

it('lists the people of all rooms once, those who are there first', async () => {
  const [ana, bia, caio, dora] = await signInAll('ana', 'bia', 'caio', 'dora');
  await bia.setMyPresence('unavailable');
  await caio.setMyPresence('busy');
  // Caio is in both rooms, so he would show up twice if people weren't gathered by id.
  for (const guests of [
    [bia, caio],
    [caio, dora],
  ]) {
    const { room_id } = await ana.client.createRoom({ invite: guests.map(({ userId }) => userId) });
    for (const { client } of guests) await client.joinRoom(room_id);
  }
  const names = () => ana.contacts().map(({ name, presence }) => `${name} ${presence}`);
  const expected = [`${dora.myName()} online`, `${caio.myName()} busy`, `${bia.myName()} unavailable`];
  await until(() => names().join() === expected.join());
  expect(ana.contacts(1)).toMatchObject([{ id: dora.userId }]);
  ana.setAppBots([dora.userId]);
  expect(ana.contacts(1)).toMatchObject([{ id: caio.userId }]);
});

it('finds those who have long been silent', async () => {
  const [ana, bia, dora] = await signInAll('ana', 'bia', 'dora');
  const id = await channel(ana, [bia]);
  // Sixty later messages from ana push bia's join out of what dora's first sync brings, so dora
  // knows only ana until she loads the members.
  await flood(ana, id, numbered('conversa', 60));
  await dora.joinRoomId(id);
  await until(() => dora.contacts().length === 1);
  await dora.loadContacts();
  await until(() => dora.contacts().length === 2);
});
