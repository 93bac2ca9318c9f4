/*
 * Tests how guardians and dependents use the family center, on servers of its own whose clock the
 * tests can move. The first two tests give the guardian and the dependent a page each, while other
 * accounts act through the API alone: their refused attempts become the requests that the guardian
 * answers. Effects are looked for in the other person's page or in the rules read from the server,
 * as one page alone could show a change that was not saved.
 */
import { expect, type Page } from '@playwright/test';
import { PAGE } from '../scripts/buildPage';
import { linked, linkUp, somebody, talkOf } from '../server/product/safety/testing';
import { type RunningServers, startServers } from '../server/start';
import { ask, channel, type Person } from '../server/testing';
import { MINUTE } from '../src/base/calendar';
import { familyInviteLink } from '../src/safety/familyEntry';
import { expectAccessible } from './accessible';
import { button, message, nick, openAs, restart, see, test, toMenu, toTab, write } from './people';

/**
 * The tests share these servers, so time moved forward by one has also passed for the next. The
 * api property repeats the address under the name that the helpers take.
 */
let net: RunningServers & { api: string };
test.beforeAll(async () => {
  const running = await startServers({ page: PAGE });
  net = { ...running, api: running.url };
});
test.afterAll(() => net.stop());

const tab = (page: Page, name: string) => page.getByRole('tab', { name }).first().click();

async function center(page: Page, first?: string): Promise<void> {
  await toMenu(page);
  await button(page, /^Família/).click();
  if (first) await tab(page, first);
}

test('a guardian and a teenager link their accounts, and the guardian undoes it', async ({ browser }) => {
  test.slow();
  const [mother, teo] = [await somebody(net, 'mae'), await somebody(net, 'teo', 15)];
  const [hers, his] = await Promise.all([openAs(browser, mother), openAs(browser, teo)]);
  const create = async (page: Page) => {
    await button(page, 'Criar código').click();
    return page.getByText(/^\w{4}-\w{4}$/).innerText();
  };
  await Promise.all([center(hers), center(his)]);
  await see(his, 'sua conta ainda não tem responsável');
  // Typed in lower case to show that letter case does not matter.
  await his.getByLabel('Código ou link do convite').fill((await create(hers)).toLowerCase());
  await button(his, 'Usar código').click();
  await see(his, `Esperando ${nick(mother)} confirmar`);
  // Refusing cancels this code, so the second attempt goes the other way with a new one, made by
  // the teenager and opened as a link.
  await button(hers, 'Não é').click();
  await see(hers, 'Convite cancelado.');

  await hers.goto(familyInviteLink(net.url, await create(his)));
  await toMenu(hers);
  await expect(button(hers, 'Usar código')).toBeVisible();
  // Closing the menu must not lose the code from the link; it is still there when the family
  // center opens.
  await hers.keyboard.press('Escape');
  await button(hers, /^Família/).click();
  await button(hers, 'Usar código').click();
  await see(his, `Usado por ${nick(mother)}`);
  await expectAccessible(his);
  await button(his, 'Confirmar').click();
  await see(his, `sua conta · responsável: ${nick(mother)}`);
  await expect(his.getByRole('tab', { name: 'Externas' })).toHaveCount(0);

  await hers.goto(net.url);
  await center(hers, 'Vínculo');
  await button(hers, 'Desfazer o vínculo…').click();
  await button(hers, 'Desfazer').click();
  await see(hers, 'ligar a conta de um dependente');
  expect((await teo.family.home()).guardians).toEqual([]);
});

test("a guardian's rules hold people and channels, and then the time", async ({ browser }) => {
  test.slow();
  const [[mother, teo], rui] = await Promise.all([linked(net), somebody(net, 'rui')]);
  const [eva, lia] = await Promise.all([somebody(net, 'eva'), somebody(net, 'lia')]);
  const [own, other] = [await channel(net, teo), await channel(net, rui)];
  const talk = await talkOf(eva, teo);
  const [hers, his] = await Promise.all([openAs(browser, mother), openAs(browser, teo)]);
  const rules = async () => (await mother.family.summary(teo.userId)).rules;

  await center(hers, 'Regras');
  const direct = hers.getByRole('switch', { name: 'Mensagens diretas' });
  // Fails a single save: the switch has to go back, and the next click gets through.
  await hers.route('**/rules', (route) => route.abort(), { times: 1 });
  await direct.click();
  await see(hers, 'sem conexão com o servidor');
  await expect(direct).not.toBeChecked();
  await direct.click();
  await hers.getByRole('switch', { name: 'Canais com aprovação' }).click();
  await expect.poll(rules).toMatchObject({ dm_approved_only: true, channels_need_approval: true });

  // Both attempts are refused, but each leaves a request for the guardian to answer below.
  await expect(rui.api.requestFriend(teo.userId)).rejects.toThrow('aprova');
  expect(await eva.says(talk)).toMatch('aprova');
  await toTab(his, 'Canais');
  await his.getByRole('button', { name: own.name }).click();
  await write(his, `/join #${other.name}`);
  await see(his, 'o pedido já foi para ele');

  // Impersonation: anybody can take the name that somebody else goes by.
  const { roomId } = await channel(net, lia);
  for (const who of [mother, rui]) await who.joins(roomId);
  // From here Lia goes by Rui's name, so only the handle in a request's label tells them apart.
  await ask(lia, 'PUT', `/profile/${lia.userId}/displayname`, { displayname: nick(rui) });
  // A line break, a handle and an age are written into the name to imitate the app's own text; the
  // labels below must still give his nick.
  await ask(rui, 'PUT', `/profile/${rui.userId}/displayname`, { displayname: 'duda\n@duda, 13 a 17 anos' });
  await expect(teo.api.requestFriend(lia.userId)).rejects.toThrow('aprova');

  await hers.reload();
  await center(hers);
  const asking = (who: Person, words: string) =>
    hers.getByRole('button', { name: `${nick(rui)}, @${nick(who)}, ${words}` });
  await expect(asking(lia, `${nick(teo)} quer ser amigo de ${nick(rui)}`)).toBeVisible();
  await asking(rui, 'quer ser amigo').click();
  await see(hers, `@${nick(rui)}`);
  await see(hers, `${nick(rui)} quer ser amigo de ${nick(teo)}`);
  await see(hers, 'Nenhum amigo em comum');
  await button(hers, 'Aprovar').click();
  await tab(hers, 'Pedidos');
  const answerTo = (name: string, answer: string) => hers.getByRole('group', { name }).getByText(answer);
  // A click on what has just moved there was meant for the request before, and does nothing.
  const answerAndSlip = async (name: string, answer: string, next: string) => {
    const chosen = answerTo(name, answer);
    // The observer is in place before the answer is clicked. Once the answered label has left the
    // page and the next button exists, it clicks that button 50 ms later, as the second half of a
    // double click would.
    await chosen.evaluate((label, next) => {
      const watching = new MutationObserver(() => {
        const moved = !label.isConnected && document.querySelector<HTMLElement>(`[aria-label="${next}"]`);
        if (!moved) return;
        watching.disconnect();
        setTimeout(() => moved.click(), 50);
      });
      watching.observe(document.body, { childList: true, subtree: true });
    }, next);
    await chosen.click();
  };
  // The stray click falls on 'Aprovar' of the request that moved up; the channel is still waiting
  // for an answer afterwards.
  await answerAndSlip(nick(eva), 'Recusar', 'Aprovar');
  await see(hers, `Recusado: ${nick(eva)}`);
  await answerAndSlip(other.name, 'Aprovar', `Remover #${other.name}`);
  // Rui and the channel: Eva was refused, and the stray click on the remove button took nothing
  // away.
  await see(hers, 'Aprovados · 2');
  await write(his, `/join #${other.name}`);
  await expect(his.getByRole('heading', { name: other.name })).toBeVisible();
  await button(hers, `Remover ${nick(rui)}`).click();
  await see(hers, 'Aprovados · 1');
  await expect(rui.api.requestFriend(teo.userId)).rejects.toThrow('aprova');

  // Leaving the page at once loses no debounced change.
  await tab(hers, 'Regras');
  await button(hers, 'Aumentar limite diário').click();
  await tab(hers, 'Resumo');
  await expect.poll(rules).toMatchObject({ daily_limit_min: 15 });
  // Six beats with 3 minutes between them span 5 × 3 = 15 minutes, which uses up the limit set
  // above.
  for (let beats = 0; beats <= 5; beats += 1) {
    await teo.family.beat({ label: 'Celular', room: own.roomId });
    await net.clock.advance(3 * MINUTE);
  }
  await write(his, 'ainda dá?');
  await see(his, 'o tempo de hoje acabou; só dá para falar com o seu responsável');
  await restart(his);
  await expect(his.getByRole('alert').filter({ hasText: 'O tempo de hoje acabou.' })).toBeVisible({ timeout: 30_000 });
  await expectAccessible(his);

  await hers.reload();
  await button(hers, /^Caixa de entrada/).click();
  await button(hers, /Aprove ou recuse em Você › Menu › Família/)
    .first()
    .click();
  await see(hers, 'tempo acabou');
  await asking(rui, 'quer ser amigo').click();
  await button(hers, `Falar com ${nick(teo)}`).click();
  await expect(hers.getByRole('heading', { name: nick(teo) })).toBeVisible();
  await his
    .getByRole('button', { name: nick(mother) })
    .first()
    .click();
  await write(his, 'só mais um pouco?');
  await expect(message(hers, 'só mais um pouco?')).toBeVisible();

  await button(his, 'Voltar').click();
  await center(his, 'Atividade');
  await see(his, `Tentativa bloqueada: conversa com ${nick(eva)}`);
  await see(his, 'Tentou usar fora do tempo liberado');
  await tab(his, 'Registro');
  await see(his, `${nick(mother)} mudou as regras: limite diário de 15 min`);
  await see(his, `${nick(mother)} tirou ${nick(rui)} dos aprovados`);
});

test('nothing of one dependent shows, or is saved, under the name of another', async ({ browser }) => {
  const [[mother, teo], bia] = await Promise.all([linked(net), somebody(net, 'bia', 14)]);
  await linkUp(mother, bia);
  // Taken from the servers' clock, not the computer's, because other tests may have advanced it.
  const em = net.clock.now() - MINUTE;
  // Row 0 alone belongs to #jogos and row 1 alone carries a risk, so the alert filter leaves one
  // row overall and none in #jogos. Each row is 1 ms newer than the one before, which puts row 0
  // behind 'Carregar mais'.
  await teo.api.ircExternoEnviar(
    Array.from({ length: 52 }, (_, n) => ({
      redeId: 'rede',
      janela: n ? '#anime' : '#jogos',
      de: 'zed',
      texto: `linha ${n}.`,
      em: em + n,
      minha: false,
      riscos: n === 1 ? ['contato'] : [],
    })),
  );
  const page = await openAs(browser, mother);
  await center(page, 'Externas');
  await see(page, 'linha 51.');
  // While rows above it are still being drawn, the button may move away under a press.
  await expect(async () => {
    const more = button(page, 'Carregar mais');
    if (await more.isVisible()) await more.click({ timeout: 1000 });
    await page.getByRole('article').last().scrollIntoViewIfNeeded({ timeout: 1000 });
    await expect(page.getByText('linha 0.')).toBeVisible({ timeout: 500 });
  }).toPass();
  await button(page, 'Só alertas').click();
  await expect(page.getByRole('article')).toHaveCount(1);
  await expect(page.getByRole('article')).toHaveAccessibleName('zed em #anime: linha 1.. Alerta: contato externo');
  await button(page, '#jogos · rede · 1').click();
  await see(page, 'Nenhum alerta neste filtro.');

  await tab(page, nick(bia));
  // The words say 'mensagem' and no longer 'alerta': the alert filter was dropped with the change
  // of dependent.
  await see(page, 'Nenhuma mensagem neste filtro.');
  await expect(page.getByText('#anime')).toHaveCount(0);

  await tab(page, 'Regras');
  await button(page, 'Aumentar limite diário').click();
  // The pattern ends with the id, so it blocks loading Teo's own record but not requests further
  // down that path. Bia's change may still be pending when the tab switches, and must go to her
  // account.
  await page.route(`**/dependents/${encodeURIComponent(teo.userId)}`, (route) => route.abort());
  await tab(page, nick(teo));
  await see(page, 'sem conexão com o servidor');
  // With nothing loaded for Teo, no switch may show, as it would be Bia's.
  await expect(page.getByRole('switch')).toHaveCount(0);
  const limits = () =>
    Promise.all([teo, bia].map(async ({ userId }) => (await mother.family.summary(userId)).rules.daily_limit_min));
  // Teo's limit stays 0, and Bia's one step of 15 is saved although her rules were left at once.
  await expect.poll(limits).toEqual([0, 15]);

  await page.route('**/audit', (route) => route.abort(), { times: 1 });
  await tab(page, nick(bia));
  await tab(page, 'Registro');
  await button(page, 'Tentar de novo').click();
  await see(page, 'você leu as conversas externas');
});
