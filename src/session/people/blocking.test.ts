import { expect, it, onTestFinished } from 'vitest';
import { addBridge } from '../../../server/demo/links';
import { startServers } from '../../../server/start';
import { ask, channel, person } from '../../../server/testing';
import { said, signIn, until } from '../testing';

it('hides what a blocked person says in a channel, also from a partner network through the bridge', async () => {
  const { url, hs, stop } = await startServers();
  onTestFinished(stop);
  const [who, rui] = [await person({ url }), await person({ url }, 'rui')];
  const { roomId } = await channel({ url, api: url }, who);
  const ana = await signIn(who);
  onTestFinished(() => ana.stop());
  const say = addBridge({ hs }, roomId);
  const from = (nick: string) => ({ rede: 'sul', rede_nome: 'Rede Sul', nick });
  say(from('bia'), 'oi');
  say(from('zed'), 'compre');
  await ask(rui, 'POST', `/join/${roomId}`);
  await ask(rui, 'PUT', `/rooms/${roomId}/send/m.room.message/1`, { msgtype: 'm.text', body: 'venda' });
  await until(() => said(ana, roomId).includes('venda'));
  await ask(rui, 'POST', '/createRoom', { is_direct: true, invite: [who.userId], preset: 'trusted_private_chat' });
  await ana.acceptContact((await until(() => ana.contactRequests()[0])).roomId);

  for (const id of ['irc:sul:zed', rui.userId]) await ana.setBlocked(id, true);
  await until(() => said(ana, roomId).length === 1);
  expect(ana.room(roomId)?.lastBody).toBe('oi');
  say(from('zed'), 'compre mais');
  await until(() => ana.room(roomId)?.unread === 4);
  expect([said(ana, roomId), ana.room(roomId)?.lastBody]).toEqual([['oi'], 'oi']);

  // Display names and the reasons for leaving can carry messages too.
  await ask(rui, 'PUT', `/profile/${rui.userId}/displayname`, { displayname: 'vou_te_achar' });
  await ask(rui, 'POST', `/rooms/${roomId}/leave`, { reason: 'te acho' });
  const isAway = () => ana.client.getRoom(roomId)?.getMember(rui.userId)?.membership === 'leave';
  await until(isAway);
  expect(JSON.stringify([ana.timeline(roomId), ana.rooms(), ana.contacts()])).not.toContain('ach');
  await ana.setBlocked(rui.userId, false);
  await until(() => said(ana, roomId).includes('venda'));
});
