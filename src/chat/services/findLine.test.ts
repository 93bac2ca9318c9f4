/*
 * Checks that findLine brings in a line too old to be loaded at sign-in, even when loading fails
 * at first. One session writes the line and a flood after it, then a second one signs in with the
 * same credentials and has to page back to it.
 */
import { expect, it, vi } from 'vitest';
import { pause } from '../../base/promises';
import type { ChatSession } from '../../session/ChatSession';
import { channel, flood, goAway, intercept, numbered, said, say, signIn, until } from '../../session/testing';
import { findLine } from './findLine';

/** Fails the session's first request for a page, and mutes its change events: only a retry can find the line. */
const losePage = (session: ChatSession) => {
  vi.spyOn(session, 'subscribe').mockReturnValue(() => {});
  let isLost = false;
  intercept(session, async (address, send) => {
    // The flag is set before the throw, so one page request fails and later ones pass.
    if (isLost || !address.includes('/messages')) return send();
    isLost = true;
    throw new TypeError('fetch failed');
  });
  // Nothing to mend, since the fault occurs once; the caller still expects a function.
  return () => {};
};

it.each([
  ['the connection was away', goAway],
  ['a page did not come', losePage],
])('finds a line further back, also when %s', async (_, fail) => {
  const before = await signIn();
  const roomId = await channel(before, []);
  const root = await say(before, roomId, 'raiz');
  await flood(before, roomId, numbered('linha', 60));
  before.stop();
  const ana = await signIn(before.creds);
  const isLoaded = () => ana.timeline(roomId).some(({ id }) => id === root);
  await until(() => said(ana, roomId).length);
  expect(isLoaded()).toBe(false);

  const mend = fail(ana);
  findLine(ana, roomId, root);
  await pause(100);
  mend();
  await until(isLoaded);
});
