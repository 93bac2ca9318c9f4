/*
 * Takes one friendship through a moving clock to check that the birthday stays hidden until it is
 * shared with friends, and that the countdown follows the day of São Paulo and not of UTC.
 */
import { expect, it, onTestFinished } from 'vitest';
import { DAY, HOUR } from '../../../src/base/calendar';
import { person, productApi, servers } from '../../testing';

it('shows a birthday to friends who may see it, by the day of São Paulo', async () => {
  const net = await servers();
  onTestFinished(() => net.stop());
  const [ana, rui] = await Promise.all([person(net, 'ana'), person(net, 'rui')]);
  const [her, his] = [productApi(net, ana), productApi(net, rui)];
  await her.requestFriend(rui.userId);
  await his.acceptFriend(ana.userId);
  // Ten in the evening there, while UTC has the next day.
  await net.clock.advance(DAY - ((net.clock.now() - HOUR) % DAY));
  // From 10:00 UTC, the line above advances 15 hours, to 01:00 UTC. This date is therefore still
  // tomorrow in São Paulo, and `em_dias` is 1, not 0.
  const tomorrow = new Date(net.clock.now());
  await his.setBirthday({ nascimento: `2000-${tomorrow.toISOString().slice(5, 10)}` });
  expect(await her.friendBirthdays()).toEqual([]);
  await his.setBirthday({ visibilidade: 'amigos' });
  const coming = { user: rui.userId, dia: tomorrow.getUTCDate(), mes: tomorrow.getUTCMonth() + 1 };
  expect(await her.friendBirthdays()).toEqual([{ ...coming, em_dias: 1 }]);
  await net.clock.advance(DAY);
  expect(await her.friendBirthdays()).toEqual([{ ...coming, em_dias: 0 }]);
});
