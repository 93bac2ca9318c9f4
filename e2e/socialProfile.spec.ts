/*
 * Plays out the social profile end to end: dressing it, following, befriending, the wall of
 * scraps, the photo grid, and what happens when loads or saves fail. Each test makes its own
 * people with `adult`, so no test leans on what another left behind. Calls through `apiOf` quickly
 * set up posts, friendships and settings, and the browser pages then do and check what a person
 * would. Where two people meet, each has a page of their own, and the steps alternate between
 * them: what one does has to happen before the other looks.
 */
import { expect, type Page } from '@playwright/test';
import { paint } from '../server/demo/pictures';
import type { Person } from '../server/testing';
import { EMPTY_EXTRAS } from '../src/people/extras';
import { EMPTY_BIO } from '../src/people/profile';
import { expectAccessible } from './accessible';
import {
  adult,
  answer,
  apiOf,
  befriend,
  button,
  holdBack,
  nick,
  openAs,
  restart,
  test,
  textbox,
  upload,
} from './people';

/**
 * A string has to match the whole name. A pattern ignores `exact`, which serves tabs whose names
 * carry a changing count.
 */
const tab = (page: Page, name: string | RegExp) => page.getByRole('tab', { name, exact: true });
const see = (page: Page, text: string) => expect(page.getByText(text, { exact: true })).toBeVisible();
/**
 * Finds by accessible label, so it checks what a screen reader is told, such as '1 seguidor', even
 * where the screen splits or draws it otherwise.
 */
const told = (page: Page, name: string) => expect(page.getByLabel(name, { exact: true })).toBeVisible();
/**
 * Matches any part of the text. The scraps numbered below therefore end in a dot: 'recado 1.'
 * doesn't find 'recado 10.' as well.
 */
const scrap = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text });

/** Opens somebody's profile, from the list of conversations. */
async function visit(page: Page, who: Person): Promise<void> {
  // Has to start where 'Adicionar amigo' is shown. The search stays open behind the profile, and
  // `visitAgain` counts on that.
  await button(page, 'Adicionar amigo').click();
  await page.getByPlaceholder('Apelido, e-mail ou telefone').fill(nick(who));
  await button(page, `Abrir perfil de ${nick(who)}`).click();
}

/**
 * Goes back to the search that `visit` left open and opens the profile anew, to show what has
 * changed since. Waiting for the search field keeps the next press from landing on the screen that
 * is being left.
 */
async function visitAgain(page: Page, who: Person): Promise<void> {
  await button(page, 'Voltar').click();
  await expect(page.getByPlaceholder('Apelido, e-mail ou telefone')).toBeVisible();
  await button(page, `Abrir perfil de ${nick(who)}`).click();
}

/**
 * Leaves the tab of the own profile and returns, so that it shows what others did in the meantime.
 */
async function ownAgain(page: Page): Promise<void> {
  await tab(page, 'Canais').click();
  await tab(page, 'Você').click();
}

const PHOTO = paint('praia');

test('one dresses a profile; another sees it, follows, befriends and writes', async ({ browser }) => {
  test.slow();
  const [ana, rui, bia] = await Promise.all([adult('ana'), adult('rui'), adult('bia')]);
  // Only Bia is a friend at first. Rui has to be a stranger until Ana accepts him near the end, or
  // the friends' post would show too early.
  await befriend(ana, bia);
  const photo = { media: await upload(ana, PHOTO), media_type: 'image/png' };
  await apiOf(ana).createPost({ kind: 'status', body: 'na praia', audience: 'public', ...photo });
  await apiOf(ana).createPost({ kind: 'status', body: 'só para os meus', audience: 'friends' });
  // One after the other, not side by side: the viewer is later expected to begin with 'primeiro
  // story'.
  for (const body of ['primeiro story', 'segundo story']) await apiOf(ana).createPost({ kind: 'story', body });
  const [hers, his] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);

  await tab(hers, 'Você').click();
  await button(hers, 'Editar perfil').click();
  // The tags have to reach the visitor as plain characters, which Rui's page checks below.
  await textbox(hers, 'Sobre você').fill('Gosto de <b>mar</b>');
  await textbox(hers, 'Link do perfil').fill('javascript:alert(1)');
  await button(hers, 'Salvar perfil').click();
  await see(hers, 'O link precisa ser https://.');
  await textbox(hers, 'Link do perfil').fill('www.example.com/ana');
  await textbox(hers, 'GitHub').fill('@ana');
  await button(hers, 'Salvar perfil').click();
  await see(hers, 'Salvo');
  await expect(textbox(hers, 'GitHub')).toHaveValue('https://github.com/ana');
  await button(hers, 'Voltar').click();

  await button(hers, 'Personalizar').click();
  // Each choice comes back on Rui's page: the cover with its mood, Bia as a friend to open, no
  // 'Lives' tab, and 'Fotos' as the tab that is open at first.
  for (const name of ['Capa Aurora', 'Humor 🎧', `+ ${nick(bia)}`, 'Ocultar Lives', 'Inicial Fotos'])
    await button(hers, name).click();
  await textbox(hers, 'Frase do humor').fill('no fone');
  // The '#' is typed on purpose; the visitor is to be told 'Interesse: surfe' without it.
  await textbox(hers, 'Novo interesse').fill('#surfe, Surfe');
  await button(hers, 'Salvar personalização').click();
  await see(hers, 'Salvo');
  await button(hers, 'Voltar').click();

  await visit(his, ana);
  await see(his, 'Gosto de <b>mar</b>');
  await expect(his.getByRole('link', { name: 'example.com/ana' })).toHaveAttribute(
    'href',
    'https://www.example.com/ana',
  );
  await expect(his.getByRole('link', { name: 'GitHub' })).toHaveAttribute('href', 'https://github.com/ana');
  for (const name of ['Capa do perfil. Humor: 🎧 no fone', `Abrir perfil de ${nick(bia)}`, 'Interesse: surfe'])
    await told(his, name);
  await expect(tab(his, 'Fotos')).toHaveAttribute('aria-selected', 'true');
  await expect(tab(his, 'Lives')).toBeHidden();
  await button(his, 'na praia').click();
  await told(his, `Perfil de ${nick(ana)}`);
  await button(his, 'Voltar').click();
  await button(his, `Ver story de ${nick(ana)}`).click();
  await expect(his.getByText('primeiro story').first()).toBeVisible();
  await his.keyboard.press('Escape');

  await tab(his, 'Publicações').click();
  // Ana has two status posts, but a stranger gets just the public one. The stories don't count as
  // articles here.
  await expect(his.getByRole('article')).toHaveCount(1);
  await button(his, 'Seguir').click();
  await told(his, '1 seguidor');
  // The first press sends a friend request and the second, on the same button under its new name,
  // takes it back. The request that Ana accepts later is the one sent along with 'Mensagem'.
  await button(his, 'Adicionar').click();
  await button(his, 'Pedido enviado').click();
  await expect(button(his, 'Adicionar')).toBeEnabled();
  await button(his, 'Mensagem').click();
  await answer(his, 'Enviar pedido');
  await expect(button(his, 'Pedido enviado')).toBeVisible();

  // Her profile was opened before Rui followed, so it has to be shown again to count him.
  await ownAgain(hers);
  await told(hers, '1 seguidor');
  await tab(hers, /^Conversas/).click();
  await visit(hers, rui);
  await see(hers, 'Segue você');
  await told(hers, '1 seguindo');
  await button(hers, 'Aceitar').click();
  await expect(button(hers, 'Amigos')).toBeVisible();

  // Now that they are friends, the second post appears, and 'Mensagem' opens the conversation
  // without asking for a request first.
  await visitAgain(his, ana);
  await tab(his, 'Publicações').click();
  await see(his, 'só para os meus');
  await button(his, 'Mensagem').click();
  await expect(textbox(his, 'Mensagem')).toBeVisible();

  await button(his, 'Voltar').click();
  await expect(button(his, 'Seguindo')).toBeVisible();
  await button(his, 'Menu').click();
  await his.getByText('Bloquear perfil').click();
  // Blocking also ends the following, so the count falls from 1 to 0, and the posts are gone from
  // view.
  await told(his, '0 seguidores');
  await see(his, 'Nenhuma publicação ainda.');
});

test('scraps are left, approved, refused, barred, reported and removed', async ({ browser }) => {
  test.slow();
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await befriend(ana, rui);
  // With scraps as the first tab, both profiles open straight on the wall and no step has to
  // choose it.
  for (const who of [ana, rui]) await apiOf(who).setMyExtras({ ...EMPTY_EXTRAS, default_tab: 'scraps' });
  const [hers, his] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);
  await visit(his, ana);
  await textbox(his, 'Deixar um recado').fill('bom dia');
  await button(his, 'Enviar recado').click();
  await see(his, 'Enviado. Aparece no mural quando for aprovado.');
  await expect(textbox(his, 'Deixar um recado')).toHaveValue('');
  // Together with 'bom dia' from the page this makes the four that Ana's tab announces.
  for (const body of ['bobagem', 'chato', 'feio']) await apiOf(rui).leaveScrap(ana.userId, body);

  await tab(hers, 'Você').click();
  await expect(tab(hers, /4 recados aguardando aprovação/)).toBeVisible();
  await expectAccessible(hers);
  // Decides on one waiting scrap by keyboard, then waits until `left` scraps can still be
  // approved. Without that wait the next decision could meet a list that is about to change. The
  // four calls count down 3, 2, 1, 0.
  const decide = async (text: string, name: string, left: number) => {
    const chip = scrap(hers, text).getByRole('button', { name });
    await expect(chip).toBeEnabled();
    await chip.press('Enter');
    await expect(hers.getByRole('button', { name: 'Aprovar' })).toHaveCount(left);
  };
  await decide('bom dia', 'Aprovar', 3);
  await decide('feio', 'Aprovar', 2);
  await decide('bobagem', 'Recusar', 1);
  // Refuses the scrap and bars its writer as well, which Rui meets when he comes back.
  await decide('chato', 'Bloquear', 0);
  await see(hers, 'Bloqueado para recados.');
  // 'feio' was approved above so that there is something on the wall to report. Reporting takes it
  // down, and 'bom dia' alone remains.
  await scrap(hers, 'feio').getByRole('button', { name: 'Denunciar' }).click();
  await button(hers, 'Assédio').click();
  await see(hers, 'Denúncia enviada. O recado saiu do mural.');

  await visitAgain(his, ana);
  await see(his, 'Você não pode deixar recado aqui.');
  // A list of one pattern also checks the count: exactly one scrap, holding 'bom dia'.
  await expect(his.getByRole('article')).toHaveText([/bom dia/]);
  await button(hers, 'Configurações de recados').click();
  // Has to come before Rui writes again: while he is barred he is told that he can't leave a
  // scrap.
  await button(hers, `Desbloquear ${nick(rui)}`).click();
  await see(hers, 'Ninguém bloqueado.');
  await button(his, 'Remover').click();
  await see(his, 'Nenhum recado no mural ainda. Seja a primeira pessoa.');
  // From here on a friend's scrap skips the approval, so the same button answers 'Já está no
  // mural' where it first said that it had to wait.
  await apiOf(ana).setScrapSettings({ who: 'friends', auto_friends: true });
  await textbox(his, 'Deixar um recado').fill('boa noite');
  await button(his, 'Enviar recado').click();
  await see(his, 'Enviado. Já está no mural.');
});

test('a long wall is drawn as one scrolls, down to its first scrap', async ({ browser }) => {
  const [ana, rui, bia] = await Promise.all([adult('ana'), adult('rui'), adult('bia')]);
  await befriend(ana, rui);
  await apiOf(ana).setMyExtras({ ...EMPTY_EXTRAS, default_tab: 'scraps' });
  // Rui is a friend, so his 120 scraps go up at once. Bia isn't, so her 30 wait for approval, and
  // the page has 150 to show in both states.
  await apiOf(ana).setScrapSettings({ who: 'everyone', auto_friends: true });
  // Every seventh scrap is much longer (7, 14, up to 119), so the rows differ in height and a
  // position can't be worked out from one fixed height.
  for (let n = 1; n <= 120; n += 1)
    await apiOf(rui).leaveScrap(ana.userId, `recado ${n}.${n % 7 ? '' : ' mais comprido'.repeat(12)}`);
  for (let n = 1; n <= 30; n += 1) await apiOf(bia).leaveScrap(ana.userId, `espera ${n}.`);
  const page = await openAs(browser, ana);
  // As on a slow device, which is never idle while it scrolls.
  await page.addInitScript(() => {
    // The callback is never run, so rows that were left for an idle moment would never be drawn.
    // An init script works from the next load on, hence the restart below.
    window.requestIdleCallback = () => 0;
  });
  await restart(page);
  await tab(page, 'Você').click();
  await see(page, 'espera 30.');
  // Fewer articles than the 150 scraps shows that the wall isn't drawn all at once.
  expect(await page.getByRole('article').count()).toBeLessThan(150);
  // Brings the mouse over the list, since the wheel scrolls what lies under it.
  await scrap(page, 'espera 30.').hover();
  // True if at least one row overlaps the window. A row from -40 to 10 counts, as its lower edge
  // is still inside; one from -60 to -10 doesn't.
  const isSeen = (rows: Element[]) =>
    rows.some((row) => row.getBoundingClientRect().top < innerHeight && row.getBoundingClientRect().bottom > 0);
  // Each round scrolls 500 pixels, waits for some row to be in view and looks briefly for the
  // oldest scrap. Not finding it fails the round, and the next starts without a pause, until the
  // end of the wall is reached.
  await expect(async () => {
    await page.mouse.wheel(0, 500);
    await expect.poll(() => page.getByRole('article').evaluateAll(isSeen), 'no stretch stays blank').toBe(true);
    await expect(scrap(page, 'recado 1.')).toBeInViewport({ timeout: 100 });
  }).toPass({ intervals: [0] });
});

test('what failed to load is not saved over, and a late answer replaces nothing', async ({ browser }) => {
  const ana = await adult('ana');
  const api = apiOf(ana);
  await api.setMyBio({ ...EMPTY_BIO, vorla: 'guardada' });
  await api.setScrapSettings({ who: 'nobody', auto_friends: false });
  const page = await openAs(browser, ana);
  // The paths that these screens load from. The `$` leaves out addresses that go on after the last
  // word.
  const loads = /\/v1\/.*\/(profile|extras|scraps|settings)$/;
  // Opens a screen while its loads are cut off, and expects an alert and no `control`: a form
  // without its stored values could save blanks over them. The loads are let through before
  // 'Tentar de novo' is pressed, and then the control has to appear.
  const failsFirst = async (open: string, control: string) => {
    await page.route(loads, (route) => route.abort());
    await button(page, open).click();
    await expect(page.getByRole('heading', { name: new RegExp(`^${open}`) })).toBeVisible();
    await expect(page.getByRole('alert')).toContainText('sem conexão');
    await expect(page.getByLabel(control)).toBeHidden();
    await page.unroute(loads);
    await button(page, 'Tentar de novo').click();
    await expect(page.getByLabel(control)).toBeVisible();
  };

  await tab(page, 'Você').click();
  await failsFirst('Personalizar', 'Salvar personalização');
  await button(page, 'Voltar').click();
  await failsFirst('Editar perfil', 'Salvar perfil');
  await expect(textbox(page, 'Sobre você')).toHaveValue('guardada');
  const answerBio = await holdBack(page, '**/v1/me/profile');
  await textbox(page, 'Sobre você').fill('mudada');
  await button(page, 'Salvar perfil').click();
  // While the save of 'mudada' is held, the field returns to its first value. Once the answer is
  // in, 'mudada' is what is stored, so 'guardada' counts as a change again and can be saved.
  await textbox(page, 'Sobre você').fill('guardada');
  answerBio(true);
  await expect(button(page, 'Salvar perfil')).toBeEnabled();
  await button(page, 'Salvar perfil').click();
  await see(page, 'Salvo');
  await expect(textbox(page, 'Sobre você')).toHaveValue('guardada');
  await textbox(page, 'Sobre você').fill('ainda escrevendo');
  // This time the editor is closed and opened again with the save still under way. The profile
  // shows the old text until then, and the late answer must not cost the newer text.
  const answerLeft = await holdBack(page, '**/v1/me/profile');
  await button(page, 'Salvar perfil').click();
  await button(page, 'Voltar').click();
  await see(page, 'guardada');
  await button(page, 'Editar perfil').click();
  await expect(page.getByRole('heading', { name: 'Editar perfil' })).toBeVisible();
  answerLeft(true);
  await expect(textbox(page, 'Sobre você')).toHaveValue('ainda escrevendo');
  await button(page, 'Voltar').click();

  // Cuts the same loads for the wall itself. `failsFirst` lifts this too, as its `unroute` removes
  // every handler for the pattern.
  await page.route(loads, (route) => route.abort());
  await tab(page, 'Scraps').click();
  await see(page, 'Não deu para carregar os recados.');
  await failsFirst('Configurações de recados', 'Aprovar recados de amigos automaticamente');
  // Two settings change while the first save is held back. When that one fails, only its own
  // change is undone: 'who' returns to 'nobody', while `auto_friends` stays true on the page and
  // on the server.
  const answerWho = await holdBack(page, '**/v1/me/scraps/settings');
  await page.getByRole('radio', { name: 'Qualquer pessoa' }).click();
  await page.getByRole('switch').click();
  answerWho(false);
  await expect(page.getByRole('radio', { name: 'Ninguém' })).toBeChecked();
  await expect.poll(() => api.scrapSettings()).toEqual({ who: 'nobody', auto_friends: true });
  await expect(page.getByRole('switch')).toBeChecked();
});

test('a grid of 300 photos fetches the thumbnails near the screen, and is found as it was left', async ({
  browser,
}) => {
  const ana = await adult('ana');
  const first = await apiOf(ana).createPost({
    kind: 'status',
    body: 'foto',
    media: await upload(ana, PHOTO),
    media_type: 'image/png',
  });
  const page = await openAs(browser, ana);
  // Copies a real post 300 times, so the shape is the server's own. Number 0 keeps its id, as
  // spreading 0 adds nothing; the rest become p1 to p299. `created` falls by one each time, which
  // keeps the newest first.
  const posts = Array.from({ length: 300 }, (_, n) => ({
    ...first,
    ...(n && { id: `p${n}` }),
    body: `foto ${n}`,
    media: `mxc://aqui/f${n}`,
    attachments: undefined,
    created: first.created - n,
  }));
  const fetched: string[] = [];
  await apiOf(ana).setMyExtras({ ...EMPTY_EXTRAS, default_tab: 'fotos' });
  await page.route('**/v1/users/*/posts', (route) => route.fulfill({ json: { posts } }));
  await page.route('**/media/*/aqui/*', (route) => {
    fetched.push(route.request().url());
    return route.fulfill({ body: PHOTO, contentType: 'image/png' });
  });

  await tab(page, 'Você').click();
  await button(page, 'foto 20').scrollIntoViewIfNeeded();
  await expect(button(page, 'foto 20').locator('img')).toBeAttached();
  // Keeps the addresses that aren't thumbnails 260 wide and expects none, so a failure prints the
  // offending ones. The limit below then shows that far fewer than 300 were fetched.
  expect(fetched.filter((url) => !/thumbnail.*width=260/.test(url))).toEqual([]);
  expect(fetched.length).toBeLessThan(120);

  await button(page, 'Menu').click();
  // On a busy machine the press may come so soon that the app takes it for a double tap.
  await expect(async () => {
    // Pressed only while it is there, so a round that is repeated after the menu has closed
    // doesn't go back once more.
    if (await button(page, 'Voltar').isVisible()) await button(page, 'Voltar').click();
    await expect(button(page, 'foto 20')).toBeInViewport({ timeout: 3000 });
  }).toPass();
});
