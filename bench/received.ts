/*
 * Checks that memory doesn't grow much with the number of messages received in a closed room.
 * Messages are put straight into the homeserver in batches, and the page has to show the last of
 * each batch before the next one is sent.
 */
import { adult, openAs } from '../e2e/people';
import { sendEvent } from '../server/homeserver/events';
import { createAccount } from '../server/homeserver/identity';
import { changeMembership, createRoom } from '../server/homeserver/rooms';
import { inChromium } from './inChromium';
import { heldMemory } from './memory';

const [FEW, MANY] = [1000, 10_000];
/** Fewer than one sync brings, so that none leaves a gap in the timeline. */
const AT_ONCE = 35;

/** Memory of an app that receives messages in a room that isn't open. */
export const received = inChromium(async ({ url, hs }, window) => {
  const ana = await adult('ana', url);
  const account = createAccount(hs, 'bia');
  const room = createRoom(hs, account, { name: 'Família', preset: 'public_chat' });
  changeMembership(hs, room, ana.userId, ana.userId, 'join');
  const page = await openAs(window, ana);
  const devtools = await page.context().newCDPSession(page);
  let count = 0;
  const after = async (messages: number) => {
    while (count < messages) {
      // `end` is set once for each batch, so the totals are rounded up to whole batches: 1000 is
      // passed at 1015, and 10,000 at 10,010.
      for (const end = count + AT_ONCE; count < end; ) {
        count += 1;
        const content = { msgtype: 'm.text', body: `mensagem ${count}` };
        sendEvent(hs, { account, roomId: room.id, type: 'm.room.message', content });
      }
      await page.getByText(new RegExp(`mensagem ${count}$`)).waitFor();
    }
    return heldMemory(devtools);
  };
  // Both measurements use the same page, and `count` carries on, so the second adds to the
  // messages of the first.
  const [few, many] = [await after(FEW), await after(MANY)];
  return [[`memory after ${MANY} received messages, against ${FEW}`, many / few, 1.5]];
});
