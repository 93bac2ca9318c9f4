/*
 * Has two signed-in accounts share a room, and checks that one's local lines and clearing leave
 * the other's view as it was.
 */
import { expect, it } from 'vitest';
import { group, said, say, signInAll, until } from '../testing';

it('keeps the last sixty answers of the app, until the user empties the conversation', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await group(ana, bia);
  await say(bia, roomId, 'velha');
  await until(() => said(ana, roomId).length);
  const notices = Array.from({ length: 61 }, (_, i) => `aviso ${i}`);
  ana.say(roomId, ...notices);
  const shown = () => ana.timeline(roomId).map(({ body }) => body);
  // Of 61 notices the last 60 stay, so 'aviso 0' is gone; bia's message is no local line and takes
  // none of those places.
  expect(shown().slice(-61)).toEqual(['velha', ...notices.slice(1)]);

  await ana.clear(roomId);
  await until(() => !shown().length);
  ana.say(roomId, 'limpo');
  await say(bia, roomId, 'nova');
  await until(() => said(ana, roomId).length);
  expect(shown()).toEqual(['limpo', 'nova']);
  expect(ana.canPaginate(roomId)).toBe(false);
  expect(said(bia, roomId)).toEqual(['velha', 'nova']);
});
