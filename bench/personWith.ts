import { adult } from '../e2e/people';
import { sendEvent } from '../server/homeserver/events';
import { createAccount } from '../server/homeserver/identity';
import { changeMembership, createRoom } from '../server/homeserver/rooms';
import { addPost } from '../server/product/posts/store';
import type { RunningServers } from '../server/start';
import type { Person } from '../server/testing';

/** So many rooms, to compare. */
export const [FEW, MANY] = [30, 300];

/** Somebody with posts in their feed and so many rooms, half of them channels, each with another person's line. */
export async function personWith({ url, hs, product }: RunningServers, rooms: number): Promise<Person> {
  const who = await adult('ana', url);
  for (let n = 0; n < rooms; n += 1) {
    const name = `sala-${rooms}-${n}`;
    const account = createAccount(hs, name);
    const room = createRoom(hs, account, { name, preset: 'public_chat', room_alias_name: n % 2 ? name : undefined });
    changeMembership(hs, room, who.userId, who.userId, 'join');
    sendEvent(hs, { account, roomId: room.id, type: 'm.room.message', content: { msgtype: 'm.text', body: 'oi' } });
  }
  for (const body of ['Bom dia!', 'Terceira xícara. #café'])
    addPost(product, who.userId, { kind: 'status', body, audience: 'friends' });
  return who;
}
