/*
 * One journey through Ana's list of channels, while Rui causes the changes from outside through
 * the API. It checks order, search, unread counts, typing, favourites and calls, and uses
 * `watchDraws` with `drawn` to see which rows a message redraws. The order of the steps matters:
 * each count and position builds on the messages sent before it.
 */
import { expect, type Page } from '@playwright/test';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { drawn, watchDraws } from './draws';
import { adult, button, matrix, message, nick, openAs, send, test, toTab } from './people';

const url = process.env.APP!;

const names = (page: Page) => page.getByRole('button', { name: /^canal / });

test('the channels tell what is new, and a new message draws its own row only', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const rooms: { roomId: string; name: string }[] = [];
  // Two of the three topics contain `samba`, in different case, so the later search for `#SAMBA `
  // must find two rows despite its sign, capitals and space.
  for (const topic of ['livros', 'samba', 'vinil e Samba']) {
    const made = await channel({ api: url, url }, rui, { topic });
    await matrix(ana, 'POST', path`/join/${made.roomId}`);
    rooms.push(made);
  }
  const [first, second, third] = rooms.map(({ name }) => name);
  const say = (text: string) => send(rui, rooms[0]!.roomId, text);

  const page = await openAs(browser, ana);
  await page.getByText('Diretas').click();
  await expect(page.getByText('Nada por aqui neste filtro.')).toBeVisible();
  // Going to the search and back drops the filter: the text for an empty list replaces the one for
  // an empty filter.
  await button(page, 'Buscar').click();
  await button(page, 'Voltar').click();
  await expect(page.getByText('Nenhuma conversa ainda.')).toBeVisible();
  await watchDraws(page, 'room');
  // The third channel has a call with one participant, while the others get an error, which must
  // not keep their rows from showing.
  await page.route('**/v1/calls/*', (route) =>
    route.request().url().includes(encodeURIComponent(rooms[2]!.roomId))
      ? route.fulfill({ json: { participants: [{ id: rui.userId, name: 'rui' }] } })
      : route.fulfill({ status: 500 }),
  );
  await toTab(page, 'Canais');
  // With no messages yet, the channel joined last comes first.
  await expect(names(page)).toHaveText([third!, second!, first!].map((name) => new RegExp(`^${name}`)));
  await expect(button(page, `canal ${third}, chamada ao vivo`)).toBeVisible();
  await page.getByRole('textbox', { name: 'Buscar canal' }).fill('#SAMBA ');
  await expect(names(page)).toHaveCount(2);
  // The screen is made so low that the list scrolls and the search field leaves it. Coming back
  // from a channel must then show all three rows from the top, with the search cleared.
  await page.setViewportSize({ width: 412, height: 320 });
  await names(page).last().hover();
  await page.mouse.wheel(0, 500);
  await expect(page.getByRole('textbox', { name: 'Buscar canal' })).not.toBeInViewport();
  await names(page).last().click();
  await button(page, 'Voltar').click();
  await expect(names(page)).toHaveCount(3);
  await expect(page.getByRole('textbox', { name: 'Buscar canal' })).toBeInViewport();
  await page.setViewportSize({ width: 412, height: 915 });
  await page.getByRole('textbox', { name: 'Buscar canal' }).fill('"x"');
  await expect(page.getByText('Nenhum canal seu com ""x"".')).toBeVisible();
  await page.getByRole('textbox', { name: 'Buscar canal' }).fill('');
  await expect(names(page)).toHaveCount(3);

  // This reading takes in the draws made so far, so that the one below covers the new message
  // alone.
  await drawn(page);
  await say('oi');
  await expect(button(page, `canal ${first}, 1 não lida`)).toContainText(`${nick(rui)}: oi`);
  await expect(page.getByRole('tab', { name: 'Canais, 1 não lida' })).toBeVisible();
  await expect(names(page).first()).toContainText(first!);
  expect(await drawn(page)).toEqual(new Set([rooms[0]!.roomId]));

  await matrix(rui, 'PUT', path`/rooms/${rooms[1]!.roomId}/typing/${rui.userId}`, { typing: true, timeout: 20_000 });
  await expect(button(page, `canal ${second}`)).toContainText(`${nick(rui)} está digitando…`);

  await say(`ei ${nick(ana)}`);
  await expect(button(page, `canal ${first}, 2 não lidas, menciona você`)).toBeVisible();
  // A favourite stands above the others, even above the first channel with its newer messages.
  await matrix(ana, 'PUT', path`/user/${ana.userId}/rooms/${rooms[1]!.roomId}/tags/m.favourite`);
  await expect(page.getByText('Favoritos')).toBeVisible();
  await expect(names(page).first()).toContainText(second!);

  const reported: unknown[] = [];
  await page.route('**/v1/channels/*/online', (route) => {
    reported.push(route.request().postDataJSON());
    return route.fulfill({ status: 403 });
  });
  // The clock is replaced before the channel opens, so that timers started there obey
  // `fastForward`.
  await page.clock.install();
  await button(page, new RegExp(`^canal ${first}`)).click();
  await expect.poll(() => reported).toEqual([{ online: 1 }]);
  await page.clock.fastForward(10_000);
  await say('alguém aí?');
  await expect(message(page, 'alguém aí?')).toBeVisible();
  // Ten seconds after the refusal with 403 there is still one report, so it was not repeated.
  expect(reported).toHaveLength(1);
});
