import { expect, it } from 'vitest';
import { signInAll, until } from '../testing';

it('lists the people of all rooms once, those who are there first', async () => {
  const [ana, bia, caio, dora] = await signInAll('ana', 'bia', 'caio', 'dora');
  await bia.setMyPresence('unavailable');
  await caio.setMyPresence('busy');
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
});
