/*
 * Lets a demo bridge and a second person write in one channel, and follows how blocking both
 * authors, then freeing one, changes the reader's timeline and room preview.
 */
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

  // Zed speaks through the bridge's account, so he is blocked by an id made of network and nick.
  for (const id of ['irc:sul:zed', rui.userId]) await ana.setBlocked(id, true);
  await until(() => said(ana, roomId).length === 1);
  expect(ana.room(roomId)?.lastBody).toBe('oi');
  say(from('zed'), 'compre mais');
  // Blocked messages still count as unread: oi, compre, venda and compre mais make 4. This wait
  // shows that the hidden message has arrived before its absence is checked.
  await until(() => ana.room(roomId)?.unread === 4);
  expect([said(ana, roomId), ana.room(roomId)?.lastBody]).toEqual([['oi'], 'oi']);
  await ana.setBlocked(rui.userId, false);
  await until(() => said(ana, roomId).includes('venda'));
});
