/*
 * Drives the search screens in a browser against a running server. Each test first makes its
 * people and channels through the server's interfaces, then acts as one person on the page and
 * checks what the lists show. A random word made for each test marks its names and texts, so exact
 * counts hold whatever else the server contains. Failures and delays come from intercepted
 * requests, set up before the press that triggers them. The steps within a test build on one
 * another, since memberships and typed text carry over.
 */
import { expect, type Page } from '@playwright/test';
import { channel, type Person, person, productApi } from '../server/testing';
import { path } from '../src/api/operation';
import { FORUM_POST } from '../src/community/forum';
import { CHANNEL_EVENT } from '../src/session/eventTypes';
import { channelKeyProof } from '../src/text/digest';
import { MODES_EVENT } from '../src/text/modesState';
import { expectAccessible } from './accessible';
import { drawn, watchDraws } from './draws';
import { adult, button, field, listOnlyThoseOf, matrix, nick, openAs, test, write } from './people';

const url = process.env.APP!;
const net = { api: url, url };

/** A word that no other journey's channel holds. */
const fresh = () => `z${crypto.randomUUID().slice(0, 8)}`;

const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).first();
const box = (page: Page, name: string) => page.getByRole('textbox', { name });
const rows = (page: Page) => button(page, /^(Abrir|Entrar em|Pedir para entrar em) #/);

/**
 * A new state event replaces the whole content of the earlier one of its type. Callers therefore
 * repeat `registered: true` beside the rules or the age limit, or it would be lost.
 */
const setState = (by: Person, roomId: string, type: string, content: object) =>
  matrix(by, 'PUT', path`/rooms/${roomId}/state/${type}/`, content);

async function teenager(): Promise<Person> {
  const who = await person({ url }, 'bia');
  // Born on the last day of the year, this person is 14 until 30 December and 15 on the 31st. That
  // is above a limit of 13 and below one of 18 on whatever day the tests run.
  await productApi(net, who).declareAge(`${new Date().getFullYear() - 15}-12-31`);
  return who;
}

test('channels are found, and entered by their rules, their password or a request', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const word = fresh();
  const make = (name: string, fields = {}) => channel(net, rui, { alias: `${word}-${name}`, ...fields });
  const ruled = await make('regras', { registered: true });
  const locked = await make('senha');
  const closed = await make('pedido', { entry_mode: 'invite' });
  const rules = { items: ['Sem spam'], version: 1, show_on_join: true };
  await setState(rui, ruled.roomId, CHANNEL_EVENT, { registered: true, rules });
  // The room holds a proof derived from the password, not the password itself. The proof takes in
  // the room's id, so it can be made only once the channel exists.
  await setState(rui, locked.roomId, MODES_EVENT, { key: channelKeyProof(locked.roomId, 'batuque') });

  const page = await openAs(browser, ana);
  await tab(page, 'Canais').click();
  await button(page, 'Buscar canais').click();
  await box(page, 'Buscar canais').fill(`#${word}`);
  await expect(page.getByText(/^3 canais públicos/)).toBeVisible();
  await expect(button(page, `Entrar em #${locked.name}, pede senha`)).toBeVisible();
  await expectAccessible(page);

  await button(page, `Entrar em #${ruled.name}`).click();
  await button(page, 'Cancelar').click();
  await expect(page.getByRole('alert')).toHaveText('Entrada cancelada.');
  await button(page, `Entrar em #${ruled.name}`).click();
  await button(page, 'Aceito').click();
  await expect(field(page)).toBeVisible();
  await button(page, 'Voltar').click();
  await expect(box(page, 'Buscar canais')).toHaveValue(`#${word}`);

  await button(page, `Entrar em #${locked.name}, pede senha`).click();
  await box(page, 'Senha do canal').fill('pagode');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('Senha errada. Tente de novo.');
  await box(page, 'Senha do canal').fill('batuque');
  await button(page, `Entrar em #${locked.name} com a senha`).click();
  // The first star stands for the letter that `slice` cuts off: the word z1a2b3c4d gives
  // `*1a2b3c4d-s*`. That fits the channel ending in `-senha`, but not `-regras` or `-pedido`,
  // hence one result.
  await write(page, `/list *${word.slice(1)}-s*`);
  await expect(page.getByText(/^1 canal público/)).toBeVisible();

  await box(page, 'Buscar canais').fill(word);
  await expect(page.getByText(/^3 canais públicos/)).toBeVisible();
  await button(page, `Pedir para entrar em #${closed.name}`).click();
  await expect(button(page, `Pedido enviado em #${closed.name}`)).toBeDisabled();
  const staff = productApi(net, rui);
  const [request] = await staff.pedidosEntrada(closed.roomId);
  await staff.decidirPedidoEntrada(closed.roomId, request!.id, true);
  // Nothing is reloaded after the approval: the press waits until the row itself has turned from
  // 'Pedido enviado em' into 'Abrir'.
  await button(page, `Abrir #${closed.name}`).click();
  await expect(field(page)).toHaveAttribute('placeholder', `#${closed.name}`);
  await button(page, 'Voltar').click();
  await button(page, 'Minhas').click();
  await expect(page.getByText('3 canais públicos em que você está')).toBeVisible();
});

test('the chips narrow the list, typing asks once and draws no row, and a late answer is dropped', async ({
  browser,
}) => {
  const [bia, rui] = await Promise.all([teenager(), adult('rui')]);
  const word = fresh();
  const adults = await channel(net, rui, { alias: `${word}-adultos`, min_age: 18 });
  const own = await channel(net, rui, { alias: `${word}-meu` });
  const local = await channel(net, rui, { alias: `${word}-local` });
  // The page asks for details only when a search changes the list.
  await channel(net, rui);
  await matrix(bia, 'POST', path`/join/${own.roomId}`);
  await productApi(net, rui).setChannelLocation(local.roomId, { language: 'pt' });
  await productApi(net, rui).setChannelLocation(adults.roomId, { language: 'en' });
  // Given a list, `toHaveText` checks the number and the order of the matches as well as their
  // texts, so a row too many fails just like a missing one.
  const expectShown = (page: Page, names: string[]) =>
    expect(page.getByText(`${word}-`)).toHaveText(names.map((name) => `${word}-${name}`));

  const page = await openAs(browser, bia);
  await watchDraws(page, 'c');
  const asked: string[] = [];
  page.on('request', (request) => asked.push(request.url().match(/publicRooms|channels\?q|discovery/)?.[0] ?? ''));
  const described = () => page.waitForResponse(/discovery/);
  await page.clock.install();
  await Promise.all([described(), tab(page, 'Busca').click()]);
  await expect(rows(page).first()).toBeVisible();

  // With its clock paused, the debounce never runs out between two keys, however slow the machine is.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 10_000));
  // Emptied in place, because the listener above goes on pushing to this same array. What opening
  // the tab asked for is thereby left out of the count.
  asked.length = 0;
  await box(page, 'Buscar canais').pressSequentially(word);
  await Promise.all([described(), page.clock.resume()]);
  // Nine keys lead to one request of each kind. Other addresses were noted as empty strings and
  // are filtered out; sorting makes the order of the requests irrelevant.
  expect(asked.filter(Boolean).sort()).toEqual(['channels?q', 'discovery', 'publicRooms']);

  await expect(page.getByText(`${word}-`).first()).toHaveText(own.name);
  await button(page, 'Mais gente').click();
  await expectShown(page, ['adultos', 'local', 'meu']);
  // With one for adults among them, the line does not call them suitable.
  await expect(page.getByText('3 canais públicos', { exact: true })).toBeVisible();
  for (const [chip, ...names] of [
    ['Minhas', 'meu'],
    ['Português', 'local'],
    ['Minha idade', 'local', 'meu'],
  ]) {
    // Each chip is pressed again after its check, so that the filters do not add up. 'Minha idade'
    // leaves out `adultos`, whose limit of 18 is above bia's age.
    await button(page, chip!).click();
    await expectShown(page, names);
    await button(page, chip!).click();
  }
  await expectShown(page, ['adultos', 'local', 'meu']);
  // Proves that draws are recorded at all; without this, the empty set expected after the typed
  // space would show nothing.
  expect(await drawn(page)).toContain(local.roomId);
  await box(page, 'Buscar canais').press('End');
  await page.keyboard.type(' ');
  await expect(box(page, 'Buscar canais')).toHaveValue(`${word} `);
  expect(await drawn(page)).toEqual(new Set());

  const { promise: held, resolve: release } = Promise.withResolvers<void>();
  await page.route(/channels\?q=.*-local/, (route) => held.then(() => route.continue()));
  // Makes sure that the request for `-local` is under way before the text changes. Replaced
  // sooner, the text might never be asked for, and there would be no late answer to drop.
  await Promise.all([page.waitForRequest(/q=.*-local/), box(page, 'Buscar canais').fill(local.name)]);
  await box(page, 'Buscar canais').fill(own.name);
  await expectShown(page, ['meu']);
  await Promise.all([page.waitForEvent('requestfinished', (one) => /q=.*-local/.test(one.url())), release()]);
  // bia is a member of `own` but not of `local`. Had the late answer replaced the list, this chip
  // would leave no channel instead of one.
  await button(page, 'Minhas').click();
  await expect(page.getByText('1 canal público em que você está')).toBeVisible();

  await tab(page, 'Pessoas').click();
  await tab(page, 'Canais').click();
  await expect(box(page, 'Buscar canais')).toHaveValue(own.name);
});

test('a person, a post and a topic are found and opened, but none of a channel for adults by a teenager', async ({
  browser,
}) => {
  const [bia, rui] = await Promise.all([teenager(), adult('rui')]);
  const word = fresh();
  for (const [title, min_age] of [
    ['Pão', 13],
    ['Vinho', 18],
  ] as const) {
    const { roomId } = await channel(net, rui, { registered: true });
    // bia joins while the channel has no age limit yet. `min_age` is set at the end of each round,
    // so she is a member of the channel for adults too.
    await matrix(bia, 'POST', path`/join/${roomId}`);
    await productApi(net, rui).createPost({ kind: 'status', body: `${title} ${word}é`, room_id: roomId });
    await matrix(rui, 'PUT', path`/rooms/${roomId}/send/${FORUM_POST}/${title}`, { title, body: `Sobre ${word}é` });
    await setState(rui, roomId, CHANNEL_EVENT, { registered: true, min_age });
  }
  await channel(net, rui, { registered: true });
  const page = await openAs(browser, bia);
  await listOnlyThoseOf(page, rui);
  await page.getByRole('tab', { name: /^Canais/ }).click();
  // Without the channels' details, nobody knows which are for adults, also when the list itself came late.
  await page.route(/publicRooms/, (route) => route.fulfill({ status: 502 }), { times: 1 });
  await button(page, 'Descobrir canais').click();
  await expect(page.getByRole('alert')).toContainText('o servidor falhou');
  await tab(page, 'Seus canais').click();
  await expect(button(page, /^Sair de #/)).toHaveCount(2);
  await tab(page, 'Tudo').click();
  await page.route(/discovery/, (route) => route.abort());
  await button(page, 'Tentar de novo').click();
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  await expect(page.getByRole('heading', { level: 2 })).toHaveCount(0);
  await page.unroute(/discovery/);
  await button(page, 'Tentar de novo').click();
  // With the details loaded, the channel for 18 drops out, though bia is a member of it. She never
  // joined the third one, so it offers no 'Sair de' either.
  await expect(button(page, /^Sair de #/)).toHaveCount(1);
  await button(page, 'Lista de canais (/list)').click();

  await tab(page, 'Pessoas').click();
  await box(page, 'Apelido, e-mail ou telefone').fill(nick(rui));
  await button(page, `Abrir perfil de ${nick(rui)}`).click();
  await expect(button(page, /^Seguir/)).toBeVisible();
  await button(page, 'Voltar').click();

  await tab(page, 'Publicações').click();
  // The capital E without an accent has to find `é`, so the search must ignore both case and
  // accents.
  await box(page, 'Texto da publicação').fill(`${word}E`);
  await expect(page.getByText(`${word}é`)).toHaveText([`Pão ${word}é`]);
  await expectAccessible(page);
  await button(page, new RegExp(`: Pão ${word}é`)).press('Enter');
  await expect(box(page, 'Texto da publicação')).toHaveCount(0);
  await expect(page.getByText(`Pão ${word}é`)).toBeVisible();
  // With the search cut off, the post that is still shown after going back can only come from the
  // earlier result.
  await page.route(/posts\/search/, (route) => route.abort());
  const cut = page.waitForEvent('requestfailed', (one) => one.url().includes('posts/search'));
  await Promise.all([cut, button(page, 'Voltar').click()]);
  await expect(page.getByText(`Pão ${word}é`)).toBeVisible();

  await tab(page, 'Fóruns').click();
  await box(page, 'Título ou texto do tópico').fill(`${word}E`);
  await expect(button(page, /^Abrir tópico/)).toHaveText([/^Pão/]);
  await button(page, /^Abrir tópico/).click();
  await expect(page.getByRole('heading', { name: 'Pão' })).toBeVisible();
  await page.route(/\/v1\/channels\?q/, (route) => route.abort());
  await button(page, 'Voltar').click();
  await box(page, 'Título ou texto do tópico').fill(word);
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  await page.unroute(/\/v1\/channels\?q/);
  await button(page, 'Tentar de novo').click();
  await expect(button(page, /^Abrir tópico/)).toHaveText([/^Pão/]);
});
