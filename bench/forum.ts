/*
 * Fills two channels' forums with 50 and 500 events and times how long each takes to open from its
 * channel. The events go straight into the homeserver, without the page's help. `opening` leaves a
 * page in the channel and returns the repeatable measurement, which `medians` runs for both in
 * turn.
 */
import { enter } from '../e2e/community';
import { adult, button, openAs } from '../e2e/people';
import { sendEvent } from '../server/homeserver/events';
import { channel } from '../server/testing';
import { FORUM_POST, FORUM_REPLY } from '../src/community/forum';
import { inChromium } from './inChromium';
import { medians } from './medians';
import { timeToDraw } from './timeToDraw';

const ROUNDS = 9;
const BODY = 'Sai lindo do forno e **cinco minutos depois** vira panqueca.\n- polvilho azedo\n- forno a 180 °C';

/** Opening a long forum against opening a short one, in Chromium; each asks the server, and fills the screen. */
export const forum = inChromium(async ({ url, hs }, window) => {
  const opening = async (events: number) => {
    const ana = await adult('ana', url);
    const { roomId, name } = await channel({ api: url, url }, ana, { registered: true });
    const send = (type: string, content: object) =>
      sendEvent(hs, { account: hs.accounts.get(ana.userId)!, roomId, type, content: { body: BODY, ...content } });
    // Each turn sends a post, then a reply that needs the post's event id, so 50 events are 25
    // topics with one reply each.
    for (let n = 0; n < events / 2; n += 1)
      send(FORUM_REPLY, { post: send(FORUM_POST, { title: `Tópico ${n}` }).event_id });
    const page = await openAs(window, ana);
    await enter(page, name);
    return async () => {
      await button(page, /^Fórum/).waitFor();
      const time = await timeToDraw(page, '[aria-label^="Fórum"]', '[aria-label^="Tópico "]');
      // Goes back to the channel after the time is taken, since the next round presses the same
      // button again.
      await button(page, 'Voltar').click();
      await button(page, /^Fórum/).waitFor();
      return time;
    };
  };
  const { short, long } = await medians(ROUNDS, { short: await opening(50), long: await opening(500) });
  return [['opening a forum of 500 events, against one of 50', long / short, 2]];
});
