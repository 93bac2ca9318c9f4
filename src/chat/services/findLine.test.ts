import { expect, it } from 'vitest';
import { channel, flood, goAway, numbered, pause, said, say, signIn, until } from '../../session/testing';
import { findLine } from './findLine';

it('goes on looking for a line when the connection is back', async () => {
  const before = await signIn();
  const roomId = await channel(before, []);
  const root = await say(before, roomId, 'raiz');
  await flood(before, roomId, numbered('linha', 60));
  before.stop();
  const ana = await signIn(before.creds);
  const isLoaded = () => ana.timeline(roomId).some(({ id }) => id === root);
  await until(() => said(ana, roomId).length);
  expect(isLoaded()).toBe(false);

  const back = goAway(ana);
  findLine(ana, roomId, root);
  await pause(100);
  back();
  await until(isLoaded);
});
