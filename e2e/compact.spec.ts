/*
 * Follows messages in the compact look between two people's pages, first in a channel and then in
 * a private group, and compares whole lines of text. The API sends what the page's own field is
 * not used for: formatting codes, a reply and a file.
 */
import { expect } from '@playwright/test';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { expectAccessible } from './accessible';
import { enter } from './community';
import { adult, button, matrix, message, nick, openAs, send, test, toTalks, write } from './people';
import { COMPACT, walk } from './screens';

const url = process.env.APP!;

test('the compact look shows a channel in columns, and colours reach those who see them', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, ana);
  await matrix(rui, 'POST', path`/join/${roomId}`);
  const [anaPage, ruiPage] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);
  await walk(anaPage, COMPACT);
  for (const page of [anaPage, ruiPage]) await enter(page, name);

  await button(anaPage, 'Cor da escrita').click();
  await anaPage.getByRole('radio', { name: 'azul-marinho' }).click();
  await write(anaPage, 'quem joga hoje?');
  await expect(ruiPage.getByText('quem joga hoje?')).toHaveCSS('color', 'rgb(47, 93, 138)');

  // The codes are IRC's: \x02 switches bold, and \x03 takes up to two digits per colour, so the
  // 'a' after 01 is text. The lookups below expect the plain words 'eu e a bia'.
  const id = await send(rui, roomId, '\x02eu\x02 e \x0304,01a bia\x03');
  const answer = { msgtype: 'm.text', body: 'e eu', 'm.relates_to': { 'm.in_reply_to': { event_id: id } } };
  await send(ana, roomId, answer);
  await message(ruiPage, 'eu e a bia').click({ delay: 500 });
  await button(ruiPage, 'Reagir com 👍').click();
  // Anchored at both ends, so that a stray code or a missing counter fails: the reply gives fio 1,
  // Rui's click 👍1.
  await expect(message(anaPage, 'eu e a bia')).toHaveText(
    new RegExp(`^\\d\\d:\\d\\d<${nick(rui)}>eu e a bia \\[fio: 1\\] \\[👍1\\]$`),
  );
  await expectAccessible(anaPage);

  const group = await matrix(ana, 'POST', '/createRoom', { preset: 'private_chat', name: 'Turma' });
  await send(ana, group.room_id, { msgtype: 'm.file', body: 'nota.pdf', url: 'mxc://vorla/nota' });
  await button(anaPage, 'Voltar').click();
  await toTalks(anaPage);
  await button(anaPage, /^Turma/).click();
  await expect(message(anaPage, 'nota.pdf')).toHaveText(new RegExp(`^\\d\\d:\\d\\d ${nick(ana)} enviou nota.pdf$`));
});
