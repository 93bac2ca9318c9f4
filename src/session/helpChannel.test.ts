/*
 * Takes `joinHelpChannel` through its outcomes in order: no such channel, a channel to join, and
 * one already joined.
 */
import { expect, it, vi } from 'vitest';
import { HELP_CHANNEL } from './helpChannel';
import { signInAll, until } from './testing';

it.skipIf(process.env.HOMESERVER)('leads to the help channel once there is one', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  await expect(ana.joinHelpChannel()).rejects.toThrow('o canal de ajuda ainda não existe neste servidor (');
  const made = await bia.client.createRoom({ preset: 'public_chat' as never, room_alias_name: HELP_CHANNEL });
  expect(await ana.joinHelpChannel()).toBe(made.room_id);
  // The next call checks membership in Ana's own store, so the room must have synced first.
  await until(() => ana.room(made.room_id));
  const join = vi.spyOn(ana, 'joinRoomId');
  expect(await ana.joinHelpChannel()).toBe(made.room_id);
  expect(join).not.toHaveBeenCalled();
});
