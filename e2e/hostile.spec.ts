/*
 * Ana reads a public room while Rui fills it with hostile messages through the Matrix API, and the
 * test checks that her page stays usable. Each entry of `CONTENTS` is sent and awaited by the end
 * of its line; `expectHarmless` then inspects the whole list, and does so again after each
 * reopening. The readings of `busy` bound the work that those drawings take.
 */
import { expect, type Page } from '@playwright/test';
import { busy, watchWork } from '../bench/busy';
import { path } from '../src/api/operation';
import { adult, button, matrix, message, openAs, see, send, test } from './people';
import { scannedPhoto, sendPicture } from './photos';
import { COMPACT, walk } from './screens';

/**
 * Both ways of running script set the title to `dentro`, the mark that `expectHarmless` looks for,
 * so a script that runs is noticed even if its element is gone again.
 */
const SCRIPT = `<img src="x" onerror="document.title = 'dentro'"><script>document.title = 'dentro'</script>`;

const file = (msgtype: string, body: string, info: object) => ({ msgtype, body, url: 'mxc://localhost/nada', info });

/** Hostile contents, such as script injection and overlong texts, and how the line that shows each ends. */
const CONTENTS: [content: string | object, end: string][] = [
  [SCRIPT, '</script>'],
  [{ msgtype: 'm.text', body: 'só texto', format: 'org.matrix.custom.html', formatted_body: SCRIPT }, 'só texto'],
  [`[prêmio](javascript:document.title='dentro') data:text/html,oi`, 'data:text/html,oi'],
  [`${'a'.repeat(10_000)} fim da palavra`, 'fim da palavra'],
  [`${'A'.repeat(50_000)} fim das letras`, 'fim das letras'],
  [`${'ب'.repeat(25_000)} fim do árabe`, 'fim do árabe'],
  [`${'@a '.repeat(15_000)}fim das menções`, 'fim das menções'],
  [`${'linha\n'.repeat(1000)}fim das linhas`, 'fim das linhas'],
  [`\`\`\`\n${'b'.repeat(5000)}\n\`\`\``, '```'],
  [`${'\x0304,05\x02'.repeat(3000)}fim das cores`, 'fim das cores'],
  [file('m.image', 'larga.png', { mimetype: 'image/png', w: 1e9, h: 1 }), 'larga.png'],
  [
    { ...file('m.image', `${'A'.repeat(50_000)} fim da legenda`, { mimetype: 'image/png' }), filename: 'a.png' },
    'fim da legenda',
  ],
  [file('m.file', `${'c'.repeat(5000)}.pdf`, { mimetype: {}, size: -1 }), '.pdf'],
  [
    { msgtype: 'm.image', body: 'torta.png', file: { url: 'mxc://localhost/nada', key: { k: { toString: 5 } } } },
    'torta.png',
  ],
  [file('m.audio', 'voz', { duration: 1e15 }), 'mensagem de voz'],
];

/** Costs a browser a second each, so that a conversation may not draw all at once. */
const NUMBERS = `א${'1('.repeat(29_000)}`;

/** The conversation is no wider than the screen, and no message got into the page as HTML. */
async function expectHarmless(page: Page): Promise<void> {
  // Waiting for the last entry comes first: the checks below read the page once, and would pass on
  // a list that is still empty.
  await expect(message(page, CONTENTS.at(-1)![1])).toBeVisible();
  const list = page.getByRole('region', { name: 'Mensagens' });
  expect(await list.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  // The last selector finds links whose address does not begin with `http`, such as the
  // `javascript:` one in `CONTENTS`.
  await expect(list.locator('script, [onerror], a:not([href^=http])')).toHaveCount(0);
  expect(await page.title()).not.toBe('dentro');
}

test('nobody breaks a conversation by what they write', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const room = { name: `Rua ${'d'.repeat(500)}`, preset: 'public_chat' };
  const roomId = (await matrix(rui, 'POST', '/createRoom', room)).room_id;
  await matrix(ana, 'POST', path`/join/${roomId}`);
  // Each copy is 58,002 bytes in UTF-8, which fits in the 65,536 that Matrix allows an event. Ten
  // of them make drawing the whole room far dearer than drawing what the screen shows.
  for (let copy = 0; copy < 10; copy += 1) await send(rui, roomId, NUMBERS);
  const page = await openAs(browser, ana);
  const devtools = await watchWork(page);
  await button(page, /^Rua/).click();
  for (const [content, end] of CONTENTS) {
    const id = await send(rui, roomId, content);
    const reaction = { rel_type: 'm.annotation', event_id: id, key: 'e'.repeat(500) };
    // The message's own id serves as the transaction id, which has to differ for each reaction:
    // the homeserver would take a repeated one for a retry.
    await matrix(rui, 'PUT', path`/rooms/${roomId}/send/m.reaction/${id}`, { 'm.relates_to': reaction });
    await expect(message(page, end)).toBeVisible();
  }
  await expectHarmless(page);
  // As a GIF it is not scaled down by the homeserver.
  await sendPicture(rui, roomId, { ...scannedPhoto('lenta.jpg'), mimeType: 'image/gif' });
  await button(page, 'Foto lenta.jpg').click();
  await see(page, 'Não deu para carregar a foto.');
  await button(page, 'Fechar').click();
  await button(page, 'Voltar').click();
  // The work so far is subtracted below, so that the limit of 4 applies to reopening the room and
  // not to the first visit.
  const before = await busy(devtools);
  await button(page, /^Rua/).click();
  await expectHarmless(page);
  expect((await busy(devtools)) - before).toBeLessThan(4);
  await button(page, 'Voltar').click();
  await walk(page, COMPACT);
  await button(page, /^Rua/).click();
  await expectHarmless(page);
  expect(await busy(devtools)).toBeLessThan(6);
});
