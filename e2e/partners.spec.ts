/*
 * Runs the app against servers and an IRC network made for each test, with plain IRC clients on
 * the other side that see the raw lines. The first test is one long talk whose steps build on each
 * other: the nick taken, the channel joined and the private talk closed early on are what later
 * steps start from. The second follows a teenager from being refused to chatting, and reads what
 * the guardian gets to see.
 */
import { expect, type Page } from '@playwright/test';
import { plainClient } from '../server/irc/testing';
import { link } from '../server/product/family/links';
import { otherDevice, person, productApi } from '../server/testing';
import { drawn, watchDraws } from './draws';
import { openSetting, setting } from './openSetting';
import { acceptRules, card, enterSala, switchedOn, test, toChannels } from './partners';
import { adult, button, message, nick, restart, toMenu, toTalks, write } from './people';

/**
 * The word boundary keeps `sala` from matching a longer word, and leaves room for what follows the
 * name, such as an unread count.
 */
const row = (page: Page, name: string) => button(page, new RegExp(`^(canal )?${name}\\b`));

test('an adult talks with a plain IRC client, in a channel and in private', async ({ browser, net }) => {
  test.slow();
  const ana = await adult('ana', net.url);
  const bia = await plainClient(net.ircPort, 'bia', '#sala');
  // Takes Ana's nick on the network before the app comes, which therefore has to go by the nick
  // with `_1`.
  await plainClient(net.ircPort, nick(ana));
  const me = `${nick(ana)}_1`;
  const from = (rest: string) => new RegExp(`^:${me}!\\S+ ${rest}`);
  bia.send('TOPIC #sala :pão de queijo');
  const page = await switchedOn(browser, ana);
  await restart(page);
  await enterSala(page);
  await expect(page.getByText('Tópico: pão de queijo')).toBeVisible();
  await bia.hears(from('JOIN'));

  await test.step('both ways, whole', async () => {
    // The line break has to become a space: sent as it is, it would end the IRC line and make
    // `QUIT` a command.
    await write(page, 'olá\nQUIT');
    await bia.hears(from('PRIVMSG #sala :olá QUIT$'));
    await write(page, '/me acena');
    await bia.hears(from('PRIVMSG #sala :\x01ACTION acena\x01$'));
    // 2000 times `ã` is 4000 bytes in UTF-8, far over the 512 of a classic IRC line, so the text
    // arrives in pieces. The `!` marks the last one, which is awaited before the runs of `ã` are
    // joined and counted; lines of another kind add nothing.
    await write(page, `${'ã'.repeat(2000)}!`);
    await bia.hears(/ã!$/);
    expect(bia.heard.flatMap((line) => line.match(/:(ã+)!?$/)?.[1] ?? []).join('')).toHaveLength(2000);
    bia.send(`PRIVMSG #sala :\x0304vermelho\x03 para ${me}`);
    const red = message(page, `vermelho para ${me}`).getByText('vermelho', { exact: true });
    await expect(red).toHaveAttribute('style', /color/);
  });

  await test.step('nothing but text', async () => {
    await button(page, 'Gravar mensagem de voz').click();
    await expect(page.getByRole('alert')).toHaveText('Não disponível nesta rede.');
  });

  await test.step('a private talk, its refusal, and its return', async () => {
    await message(page, `vermelho para ${me}`).dblclick();
    await expect(page.getByText('Não cifrada')).toBeVisible();
    await write(page, 'psiu');
    await bia.hears(from('PRIVMSG bia :psiu$'));
    // Leaves nobody under the name the private talk was opened with, so the next line must be
    // refused; `/msg beta` later addresses the same client by its new nick.
    bia.send('NICK beta');
    await bia.hears(/ NICK /);
    await write(page, 'cadê?');
    await expect(page.getByText('bia não está nesta rede agora.')).toBeVisible();
    await button(page, 'Mais opções').click();
    await button(page, 'Fechar conversa').click();
    await card(page, 'Abrir').click();
    await write(page, '/msg beta mais uma');
    await expect(message(page, 'mais uma')).toBeVisible();
    await button(page, 'Mais opções').click();
    await button(page, 'Fechar conversa').click();
    await expect(card(page, 'Abrir')).toBeVisible();
    await button(page, 'Voltar').click();
    await toTalks(page);
    // Back under the old nick, whose talk was closed: the private line alone must bring its row
    // back.
    bia.send('NICK bia', `PRIVMSG ${me} :voltei`);
    await expect(row(page, 'bia')).toHaveAccessibleName(/1 não lida/);
  });

  await test.step('closed and opened again', async () => {
    await toChannels(page);
    await row(page, 'sala').click();
    await button(page, 'Mais opções').click();
    await button(page, 'Sair do canal').click();
    await bia.hears(from('PART'));
    await enterSala(page);
    await bia.hears(from('JOIN'));
    await expect(message(page, 'olá QUIT')).toBeVisible();
  });

  await test.step('back after a reload; a line draws its own row', async () => {
    await watchDraws(page, 'l');
    await toTalks(page);
    await toChannels(page);
    await row(page, 'sala').click();
    bia.send('PRIVMSG #sala :um');
    await expect(message(page, 'um')).toBeVisible();
    await write(page, 'dois');
    await expect(message(page, 'dois')).toBeVisible();
    await drawn(page);
    bia.send('PRIVMSG #sala :três');
    await expect(message(page, 'três')).toBeVisible();
    expect((await drawn(page)).size).toBe(1);
  });

  await test.step('on a second device, until it is switched off there', async () => {
    const second = await switchedOn(browser, await otherDevice(ana));
    // The bare nick and `_1` are both still in use, so this device gets `_2`.
    await bia.hears(/_2!\S+ JOIN :?#sala/);
    await second.getByRole('switch').click();
    await bia.hears(/_2!\S+ QUIT :.*Até logo/);
  });

  await test.step('the next account in this browser is asked anew, and is in no channel', async () => {
    const rui = await adult('rui', net.url);
    await button(page, 'Voltar').click();
    await toMenu(page);
    await button(page, 'Sair desta conta').click();
    await bia.hears(from('QUIT'));
    await button(page, 'Já tenho conta').click();
    await page.getByRole('textbox', { name: 'Apelido' }).fill(nick(rui));
    await page.getByLabel('Senha', { exact: true }).fill(rui.password);
    await page.keyboard.press('Enter');
    await setting(page, 'Outras redes');
    await acceptRules(page);
    // Asks the server rather than the page; the empty `canais` shows that Ana's channel did not
    // pass to Rui.
    const saved = () => productApi({ api: net.url }, rui).ircParceirosPrefs();
    await expect.poll(saved).toEqual({ ligada: true, canais: {} });
  });
});

test("a teenager needs a guardian, who reads the channel's lines and no private ones", async ({ browser, net }) => {
  const [mother, teen] = [await adult('mae', net.url), await person(net, 'bel')];
  // The first of January has been reached on any day of the year, so the teenager is 15 whenever
  // this runs.
  await productApi({ api: net.url }, teen).declareAge(`${new Date().getFullYear() - 15}-01-01`);
  const zed = await plainClient(net.ircPort, 'zed', '#sala');
  const { page } = await openSetting(browser, 'Outras redes', teen);
  await expect(page.getByText('você precisa ter um responsável vinculado')).toBeVisible();

  // Written straight into the product of the running servers, without going through the app.
  link(net.product, net.product.account(mother.userId), net.product.account(teen.userId));
  // The answer to the first opening may still be on its way.
  await expect(async () => {
    await page.keyboard.press('Escape');
    await button(page, /^Outras redes/).click();
    await expect(page.getByText('Seu responsável pode ver as conversas desta área.')).toBeVisible({ timeout: 5000 });
  }).toPass();
  await acceptRules(page);
  await restart(page);
  await enterSala(page);
  await expect(page.getByRole('note').first()).toHaveText('Seu responsável pode ver as conversas desta área.');
  await zed.hears(/^:bel.* JOIN/);
  zed.send(`PRIVMSG ${nick(teen)} :só entre nós`, 'PRIVMSG #sala :me passa seu zap');
  await expect(message(page, 'me passa seu zap')).toBeVisible();
  await write(page, 'não passo');

  const read = async () => (await productApi({ api: net.url }, mother).familiaIrcExterno(teen.userId)).linhas;
  // The newest line comes first. `toMatchObject` also compares the length of the list, so the
  // private `só entre nós` would fail this as a third entry.
  await expect.poll(read, { timeout: 30_000 }).toMatchObject([
    { janela: '#sala', texto: 'não passo', minha: true, riscos: [] },
    { janela: '#sala', de: 'zed', riscos: ['contato'] },
  ]);
});
