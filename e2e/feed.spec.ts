/*
 * Plays the life of posts in real browsers, mostly as two befriended people whose accounts, rooms
 * and posts are made over the API while the pages do what is under test. Steps lean on what
 * earlier ones left behind (a filter, a draft, a repost), so their order matters. Requests are
 * held back or aborted to fix the outcome of races and lost connections. The last journey also
 * records which cards are drawn and which media are fetched, on servers that it starts and stops
 * itself.
 */
import { type Browser, expect, type Locator, type Page } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';
import { paint } from '../server/demo/pictures';
import { startServers } from '../server/start';
import { channel, type Person } from '../server/testing';
import type { NewPost } from '../src/api/posts';
import { drawn, watchDraws } from './draws';
import {
  adult,
  apiOf,
  button,
  friendsTalk,
  holdBack,
  matrix,
  nick,
  send,
  startAs,
  test,
  toMenu,
  toTalks,
  upload,
} from './people';

/** For friends only: the other journeys share the server. */
const publish = (who: Person, body: string, more?: Partial<NewPost>) =>
  apiOf(who).createPost({ kind: 'status', body, ...(!more?.room_id && { audience: 'friends' }), ...more });

/**
 * The same painted bytes go up whatever media_type says, so a type such as 'video/exe' is just a
 * claim about them.
 */
const attachment = async (who: Person, media_type: string) => ({ media: await upload(who, paint('rolo')), media_type });

/**
 * Exact, unlike box below, whose name matches any part of a label, whatever its case.
 */
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });
const box = (page: Page, name: string) => page.getByRole('textbox', { name });
/**
 * Matches a part of the card's text: 'Texto 3' would find 'Texto 31' too, so callers pass text
 * that is unambiguous on the screen.
 */
const card = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text });
/**
 * With a pattern as name, exact has no effect, and the pattern's own ^ and $ decide.
 */
const on = (place: Locator, name: string | RegExp) => place.getByRole('button', { name, exact: true });

/**
 * "Seguindo" is a tab inside "Início", so the outer one has to be opened first.
 */
async function toFollowing(page: Page): Promise<void> {
  await tab(page, 'Início').click();
  await tab(page, 'Seguindo').click();
}

/**
 * The accounts can be made side by side, but the talk needs both. Without it the two wouldn't see
 * each other's posts, as publish sends to friends by default.
 */
async function friends(url?: string): Promise<[Person, Person]> {
  const [ana, rui] = await Promise.all([adult('ana', url), adult('rui', url)]);
  await friendsTalk(ana, rui);
  return [ana, rui];
}

/**
 * Resolves to the room's id, which sending to the room and leaving it need.
 */
const group = async (who: Person, name: string): Promise<string> =>
  (await matrix(who, 'POST', '/createRoom', { name })).room_id;

async function following(browser: Browser, who: Person): Promise<Page> {
  const page = await startAs(browser, who);
  await toFollowing(page);
  return page;
}

test('a quick post is liked, answered, reposted and shared, and is gone everywhere once deleted', async ({
  browser,
}) => {
  const [ana, rui] = await friends();
  await publish(ana, 'Qual bolo?', { poll: { options: ['Fubá', 'Rolo'], hours: 24 } });
  const page = await startAs(browser, ana);
  // This page never learns its privacy settings, and the post below must go out with the audience
  // 'friends' all the same.
  await page.route('**/v1/me/privacy', (route) => route.abort());
  await toTalks(page);
  await tab(page, 'Início').click();
  await button(page, 'Escrever uma publicação').click();
  // Lines that look like chat commands must be published as they are, and the draft must outlast
  // the change of tabs that follows.
  await box(page, 'Escrever uma publicação').fill('/topic não\n/kick #Forno');
  await toTalks(page);
  await toFollowing(page);
  // Waited for from before the click, or a quick request could be missed.
  const made = page.waitForRequest('**/v1/posts');
  // Both clicks happen in one go, before the page can render a disabled button. The second must
  // not publish again, which the count of 1 below checks.
  await button(page, 'Publicar').evaluate((node: HTMLElement) => [node.click(), node.click()]);
  expect((await made).postDataJSON()).toEqual({
    kind: 'status',
    body: '/topic não\n/kick #Forno',
    audience: 'friends',
  });
  await expect(card(page, '#Forno')).toHaveCount(1);

  const [forno, fuba] = [await group(rui, 'Forno'), await group(rui, 'Fubá')];
  const other = await following(browser, rui);
  // The vote changes the button's name: as the first of the poll it makes 'Rolo' into 'Rolo,
  // 100%'.
  await on(card(other, 'Qual bolo?'), 'Rolo').click();
  await expect(on(card(other, '1 voto ·'), 'Rolo, 100%')).toBeVisible();
  // The tag's link filters the feed down to one post. The filter stays set until the end, where
  // going back must still show it.
  await other.getByRole('link', { name: '#Forno' }).click();
  await expect(other.getByRole('article')).toHaveCount(1);
  const post = card(other, '#Forno');
  await on(post, 'Curtir').click();
  // Reposts and answers go to the same path, so the repost has to be through before answers are
  // held back there.
  const reposted = other.waitForResponse('**/v1/posts');
  await on(post, 'Repostar').click();
  await reposted;
  await on(post, 'Salvar').click();

  await on(post, 'Responder').click();
  await box(other, 'Sua resposta').fill('cheira bem');
  const letThrough = await holdBack(other, '**/v1/posts');
  // The open answer box brings a second button of this name into the card, and the last one sends.
  await on(post, 'Responder').last().click();
  await box(other, 'Sua resposta').pressSequentially(' e agora?');
  // What was sent leaves the box and what was typed meanwhile stays, less its leading space.
  letThrough(true);
  await expect(box(other, 'Sua resposta')).toHaveValue('e agora?');
  await expect(post.getByText('cheira bem')).toBeVisible();

  // A new message moves no conversation away from under the finger.
  await on(post, 'Compartilhar').click();
  const targets = other.getByRole('button', { name: /^Enviar em/ });
  // The talk with ana and the two groups.
  await expect(targets).toHaveCount(3);
  const order = await targets.allTextContents();
  await send(rui, forno, 'oi');
  await matrix(rui, 'POST', `/rooms/${fuba}/leave`);
  await group(rui, 'Rolo');
  // The order from before still holds: the message moved 'Forno' nowhere, 'Fubá' keeps its place
  // though it was left and can't be chosen, and the new group comes after them.
  await expect(targets).toContainText([...order, 'Rolo']);
  await expect(button(other, 'Enviar em Fubá')).toBeDisabled();
  await button(other, `Enviar em ${nick(ana)}`).click();
  await toTalks(page);
  await button(page, new RegExp(nick(rui))).click();
  await expect(page.getByRole('article').last()).toContainText(`Publicação de @${nick(ana)}: /topic não`);
  await button(page, 'Voltar').click();

  await toFollowing(page);
  await expect(on(card(page, `${nick(rui)} repostou`), 'Curtir')).toHaveText('1');
  // Clicked near the corner, not in the middle, because the text holds a link of its own that
  // could take the click.
  await on(card(page, `${nick(rui)} repostou`), /#Forno$/).click({ position: { x: 4, y: 4 } });
  await expect(page.getByRole('heading', { name: '1 resposta' })).toBeVisible();
  // To read on: the heading, which gets the focus, stands in a button to the profile.
  await page.locator('h1').press('Space');
  await box(page, `Responder a ${nick(ana)}`).fill('é de fubá');
  await on(card(page, 'cheira bem'), 'Responder').click();
  await page.keyboard.press('Enter');
  await expect(page.getByPlaceholder('Resposta publicada')).toBeVisible();
  await expect(card(page, `@${nick(rui)} é de fubá`)).toBeVisible();
  // Choosing another answer replaces an untouched mention: after ana's and then rui's, just rui's
  // is left.
  await on(card(page, 'é de fubá'), 'Responder').click();
  await on(card(page, 'cheira bem'), 'Responder').click();
  const answer = box(page, `Responder a ${nick(ana)}`);
  await expect(answer).toHaveValue(`@${nick(rui)} `);
  await page.keyboard.type('obrigada');
  const answered = await holdBack(page, '**/v1/posts');
  await page.keyboard.press('Enter');
  // With the first answer still on its way, the box starts afresh with the new mention.
  await on(card(page, 'é de fubá'), 'Responder').click();
  await expect(answer).toHaveValue(`@${nick(ana)} `);
  await page.keyboard.type('e de rolo');
  // The failed answer returns above the newer draft, on a line of its own, so neither text is
  // lost.
  answered(false);
  await expect(answer).toHaveValue(`@${nick(rui)} obrigada\n@${nick(ana)} e de rolo`);

  // No fresh feed can come any more, so the deleted post and its repost must leave the list by the
  // page's own doing.
  await page.route('**/v1/feed*', (route) => route.abort());
  await button(page, 'Mais opções').click();
  await button(page, 'Apagar publicação').click();
  await tab(page, 'Seguindo').click();
  await expect(page.getByRole('article')).toHaveText([/Qual bolo\?/]);
  // The other page still shows the card of the deleted post. Opening it has to say so.
  await on(post, /#Forno$/).click({ position: { x: 4, y: 4 } });
  await expect(other.getByText('Publicação indisponível.')).toBeVisible();
  await button(other, 'Voltar').click();
  await expect(button(other, 'Tirar o filtro #forno')).toBeVisible();
  await toMenu(other);
  await button(other, 'Salvos').click();
  // It was saved further up, and the deletion takes it out of that list as well.
  await expect(other.getByText('Nada salvo ainda.')).toBeVisible();
});

test('saved posts come page by page, and a failed removal puts back that one only', async ({ browser }) => {
  const ana = await adult('ana');
  const photo = await publish(ana, 'Foto guardada', { attachments: [await attachment(ana, 'image/png')] });
  await apiOf(ana).savePost(photo.id, true);
  // One after the other, so that the order of saving is certain: 'Texto 31.' comes first in the
  // list and the photo, saved before them all, is the last of 32.
  for (let n = 1; n <= 31; n += 1) await apiOf(ana).savePost((await publish(ana, `Texto ${n}.`)).id, true);
  const page = await startAs(browser, ana);
  await toMenu(page);
  await button(page, 'Salvos').click();

  const rows = button(page, `Publicação de ${nick(ana)}`);
  // Both removals are under way at once, and the rows go from the list without waiting for the
  // server.
  const letThrough = await holdBack(page, '**/save');
  await button(page, 'Remover dos salvos').first().press('Enter');
  await expect(rows.first()).toContainText('Texto 30.');
  await button(page, 'Remover dos salvos').first().press('Enter');
  await expect(rows.first()).toContainText('Texto 29.');
  letThrough(false);
  await expect(page.getByText('Não deu para salvar agora.')).toBeVisible();
  // 'Texto 31.' is back on top while 'Texto 30.' stays away: undoing must not restore the whole
  // list as it was before the first removal.
  await expect(rows.nth(0)).toContainText('Texto 31.');
  await expect(rows.nth(1)).toContainText('Texto 29.');

  await button(page, 'Voltar').click();
  await button(page, 'Configurações').click();
  await button(page, 'Salvos').click();
  await rows.first().waitFor();
  // The photo is on a page that isn't loaded yet, and without a photo among the loaded posts there
  // is no such tab.
  await expect(tab(page, 'Fotos e vídeos')).toHaveCount(0);
  // Scrolling to the last row brings more rows, and then another one is last. Hence the retry,
  // with a short wait in each round.
  await expect(async () => {
    await rows.last().scrollIntoViewIfNeeded();
    await expect(tab(page, 'Fotos e vídeos')).toBeVisible({ timeout: 1000 });
  }).toPass();
  await tab(page, 'Fotos e vídeos').click();
  // One download fails, and the picture has to appear nevertheless.
  await page.route('**/media/download/**', (route) => route.abort(), { times: 1 });
  await button(page, 'Foto guardada').click();
  const picture = page.getByRole('img', { name: 'Foto da publicação' }).first();
  await expect(picture).toBeVisible();

  await box(page, `Responder a ${nick(ana)}`).fill('Uma resposta');
  await page.keyboard.press('Enter');
  await on(card(page, 'Uma resposta'), 'Salvar').click();
  await button(page, 'Voltar').click();
  await tab(page, 'Todos').click();
  // The answer was saved last and so stands first. Opening it shows the post that it belongs to,
  // picture included.
  await rows.first().click();
  await expect(picture).toBeVisible();
  await expect(card(page, 'Uma resposta')).toBeVisible();
});

test('among 200 posts only what changed is drawn, and only the post’s screen fetches whole files', async ({
  browser,
}) => {
  // Servers of its own: "Para você" would show what the other journeys publish.
  const { url, stop } = await startServers({ page: PAGE, log: () => {} });
  const [ana, rui] = await friends(url);
  const { roomId, name } = await channel({ api: url, url }, ana, { registered: true });
  await matrix(rui, 'POST', `/join/${roomId}`);
  // With the three posts below these make 200. They are sent at once, so the feed need not follow
  // their numbers, but texts[190] is still 'Número 190'.
  const texts = await Promise.all(Array.from({ length: 197 }, (_, n) => publish(ana, `Número ${n}`)));
  // Rui doesn't join this channel, and its name must not show on the card of the post made there.
  const outside = await channel({ api: url, url }, ana, { registered: true });
  await publish(ana, 'De fora', { room_id: outside.roomId });
  const attachments = await Promise.all(['image/png', 'image/gif', 'video/exe'].map((type) => attachment(ana, type)));
  await publish(ana, 'Álbum', { attachments });
  const { id } = await publish(ana, 'Do canal', { room_id: roomId });
  const page = await startAs(browser, rui);
  const fetched: string[] = [];
  // Notes the path segment after /v1/media/, such as 'thumbnail', and nothing for other requests.
  // It listens before the feed opens, so that the first pictures count too.
  page.on('request', (request) => fetched.push(...(/\/v1\/media\/(\w+)/.exec(request.url())?.slice(1) ?? [])));
  await watchDraws(page, 'post');
  await tab(page, 'Início').click();
  await button(page, `Abrir #${name}`).waitFor();
  await card(page, 'Álbum').locator('img').waitFor({ state: 'attached' });

  /** Retried: the virtualized list renders its rows in batches, and each minute the cards' relative times change. */
  const draws = (ids: string[], act: (round: number) => Promise<unknown>, round = 0) =>
    expect(async () => {
      // The result is dropped: this call clears away what was drawn before act.
      await drawn(page);
      // The number differs from try to try, so a retry can send a text that no earlier sync
      // contained.
      await act(++round);
      expect(await drawn(page)).toEqual(new Set(ids));
    }).toPass({ timeout: 45_000 });
  await draws([id], async () => {
    // The pattern leaves out the beginning of the name, since on a retry the post may already be
    // liked and the button be called something else.
    await Promise.all([page.waitForResponse('**/like'), on(card(page, 'Do canal'), /urtir$/).press('Enter')]);
  });
  await button(page, 'Escrever uma publicação').click();
  await draws([], () => page.keyboard.type('a'));
  await draws([], async (round) => {
    // An empty set proves nothing if looked at too early, so the step ends when the message has
    // reached the page and the tab shows it.
    const synced = page.waitForResponse(
      async (answer) => /\/sync/.test(answer.url()) && (await answer.text()).includes(`fala ${round}`),
    );
    await send(ana, roomId, `fala ${round}`);
    await synced;
    await page.getByRole('tab', { name: /^Canais, 1/ }).waitFor();
  });
  await draws([], async () => {
    const refreshed = page.waitForResponse('**/v1/feed?tab=for_you');
    await publish(ana, 'Story do canal', { kind: 'story', room_id: roomId });
    // The response resolves at its headers, and finished waits for the body as well.
    await (await refreshed).finished();
    await button(page, `#${name}, novo`).waitFor();
  });
  expect(new Set(fetched)).toEqual(new Set(['thumbnail']));
  await expect(card(page, 'De fora')).not.toContainText(outside.name);

  await button(page, /: Álbum$/).click();
  // Two of the three attachments are pictures. The third is opened by the video button below.
  await expect(page.locator('img[alt="Foto da publicação"]')).toHaveCount(2);
  const download = page.waitForEvent('download');
  await button(page, 'Abrir o vídeo').click();
  // Nothing of the declared type 'video/exe' gets into the file's name.
  expect((await download).suggestedFilename()).toBe('video.mp4');

  await button(page, 'Voltar').click();
  await card(page, 'Número 190').scrollIntoViewIfNeeded();
  await button(page, /: Número 190$/).click();
  await button(page, 'Voltar').click();
  // Going back restores the focus and the place in the list, not just the screen.
  await expect(button(page, /: Número 190$/)).toBeFocused();
  await expect(card(page, 'Número 190')).toBeInViewport();

  // A browser may keep the place by itself when newer posts come above it, but a phone doesn't.
  await page.addStyleTag({ content: '* { overflow-anchor: none }' });
  // Each is 15 lines tall, enough to push the post out of view if the list didn't hold its place.
  for (let n = 1; n <= 3; n += 1) await publish(ana, `Novidade ${n}${'\n.'.repeat(14)}`);
  await apiOf(ana).like(texts[190]!.id, true);
  // Comes last, so that the feed that it makes the page fetch, as the story did above, has the
  // like and the new posts in it. The like's count then shows that this feed has arrived.
  await publish(ana, 'Mais do canal', { room_id: roomId });
  await expect(on(card(page, 'Número 190'), 'Curtir')).toHaveText('1');
  await expect(card(page, 'Número 190')).toBeInViewport();
  await card(page, 'Número 190').hover();
  await page.mouse.wheel(0, -10_000);
  await expect(card(page, 'Novidade 3')).toBeInViewport();

  // Posts that don't wait for the trends above them would be pushed down.
  const letThrough = await holdBack(page, '**/v1/trending');
  const asked = page.waitForRequest('**/v1/trending');
  await page.reload();
  await asked;
  // The timeout is the expected result: no post may show while the trends are held.
  await expect(card(page, 'Álbum').waitFor({ timeout: 1000 })).rejects.toThrow();
  letThrough(true);
  await card(page, 'Álbum').waitFor();
  await page.close();
  await stop();
});
