/*
 * Gives two accounts 10 and 200 posts and times the return from the talks to each one's feed. Both
 * pages are ready before `medians` starts, which then alternates between them.
 */
import { adult, startAs, toTalks } from '../e2e/people';
import { addPost } from '../server/product/posts/store';
import { inChromium } from './inChromium';
import { medians } from './medians';
import { timeToDraw } from './timeToDraw';

const ROUNDS = 9;
const BODY = 'Terceira xícara. Agora sim, bom dia! Quem mais começa com um `coado`? #café';

/** Coming back to a long feed against coming back to a short one, in Chromium. */
export const feed = inChromium(async ({ url, product }, window) => {
  const opening = async (posts: number) => {
    const ana = await adult('ana', url);
    for (let n = 0; n < posts; n += 1)
      addPost(product, ana.userId, { kind: 'status', body: BODY, audience: 'friends' });
    const page = await startAs(window, ana);
    await page.getByRole('article').first().waitFor();
    return async () => {
      // Leaves the feed, so that the press on its tab has to show it again. The round ends there,
      // which is where the next one starts.
      await toTalks(page);
      await page.getByRole('heading', { name: 'Conversas' }).waitFor();
      return timeToDraw(page, '[role=tab][aria-label="Início"]', '[role=article]');
    };
  };
  const { short, long } = await medians(ROUNDS, { short: await opening(10), long: await opening(200) });
  return [['coming back to a feed of 200 posts, against one of 10', long / short]];
});
