import { expect, it, onTestFinished } from 'vitest';
import { addBridge } from '../../../server/demo/links';
import { startServers } from '../../../server/start';
import { channel, person } from '../../../server/testing';
import { said, signIn, until } from '../testing';

it('hides what a blocked person of a partner network says through the bridge', async () => {
  const { url, hs, stop } = await startServers();
  onTestFinished(stop);
  const who = await person({ url });
  const { roomId } = await channel({ url, api: url }, who);
  const ana = await signIn(who);
  onTestFinished(() => ana.stop());
  const say = addBridge({ hs }, roomId);
  const from = (nick: string) => ({ rede: 'sul', rede_nome: 'Rede Sul', nick });
  say(from('bia'), 'oi');
  say(from('zed'), 'ana, compre');
  await until(() => said(ana, roomId).includes('ana, compre'));

  await ana.setBlocked('irc:sul:zed', true);
  await until(() => !said(ana, roomId).includes('ana, compre'));
  say(from('zed'), 'compre mais');
  await until(() => ana.room(roomId)?.unread === 3);
  expect([said(ana, roomId), ana.room(roomId)?.lastBody]).toEqual([['oi'], 'oi']);
});
