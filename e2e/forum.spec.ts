/*
 * Follows forum topics from the first draft to the solution, with rui asking and ana answering.
 * The first journey runs twice, in a plain and in an encrypted channel, and its steps alternate
 * between the two pages, each waiting for what the other did. The second stays on one page, fails
 * uploads and sends on purpose, and checks that drafts survive and nothing is posted twice. It
 * also counts drawn rows to show that typing and polling leave the lists alone.
 */
import { truncateSync, writeFileSync } from 'node:fs';
import { expect, type Page, type Route } from '@playwright/test';
import { paint } from '../server/demo/pictures';
import { path } from '../src/api/operation';
import { FORUM_POST } from '../src/community/forum';
import { encrypt, enter, twoInChannel } from './community';
import { drawn, watchDraws } from './draws';
import { button, matrix, nick, test, textbox } from './people';
import { choose } from './photos';

const PHOTO = { name: 'bolo.png', mimeType: 'image/png', buffer: paint('rolo') };
/**
 * 11 characters of one byte each, which is the size shown as '11 B' on the button that opens it.
 */
const NOTES = { name: 'notas.txt', mimeType: 'text/plain', buffer: Buffer.from('forno a 180') };

/**
 * Returns when the attachment is listed, which says nothing about its upload: it is also used
 * where the upload fails.
 */
async function attach(page: Page, kind: string, file: typeof PHOTO): Promise<void> {
  // The listener has to be there before the click that opens the chooser.
  const choosing = page.waitForEvent('filechooser');
  await button(page, `Anexar ${kind}`).click();
  await (await choosing).setFiles(file);
  await expect(page.getByRole('group', { name: `Anexo ${file.name}` })).toBeVisible();
}

const reply = (page: Page, text: string) => page.getByRole('article', { name: text });

/** Retried when a row was drawn: each minute a relative time changes. */
const drawsNoRow = (page: Page, act: () => Promise<unknown>) =>
  expect(async () => {
    // Clears what was drawn earlier. As the whole block may run again, act has to bear being
    // repeated.
    await drawn(page);
    await act();
    expect(await drawn(page)).toEqual(new Set());
  }).toPass({ timeout: 45_000 });

for (const encrypted of [false, true])
  test(`a question is asked, answered and solved${encrypted ? ' in an encrypted channel' : ''}`, async ({
    browser,
  }) => {
    test.slow();
    const { ana, rui, anaPage, ruiPage, roomId, name } = await twoInChannel(browser, encrypted ? encrypt : undefined);
    // A second topic, sent past the page: it makes the forum's count 2 and stays unread while ana
    // reads the other one.
    await matrix(rui, 'PUT', path`/rooms/${roomId}/send/${FORUM_POST}/1`, { title: 'Outro assunto' });
    await button(ruiPage, /^Fórum/).click();
    await button(ruiPage, 'Novo tópico').click();
    await textbox(ruiPage, 'Título').fill('Bolo solou');
    // With nothing selected the markers go round the cursor, so the typed word lands between them.
    // End then steps out past the closing pair.
    await button(ruiPage, 'Negrito').click();
    await ruiPage.keyboard.type('socorro');
    await ruiPage.keyboard.press('End');
    // Each line break is a key press that the list reacts to: after '1. farinha' it adds '2. ',
    // and after 'ovos' another number, which the second break removes again to end the list. So
    // 'fim' stands without a number or an empty line above it.
    await ruiPage.keyboard.type('\n1. farinha\novos\n\nfim');
    const text = textbox(ruiPage, 'Texto');
    await expect(text).toHaveValue('**socorro**\n1. farinha\n2. ovos\nfim');
    // Selected as by touch, without a key or mouse event.
    await text.selectText();
    await button(ruiPage, 'Citação').click();
    await expect(text).toHaveValue('> **socorro**\n> 1. farinha\n> 2. ovos\n> fim');
    // Pressed again, the button takes the quote marks off, and the numbers are shown as a list
    // once published.
    await button(ruiPage, 'Citação').click();
    await attach(ruiPage, 'foto', PHOTO);
    await attach(ruiPage, 'arquivo', NOTES);
    await button(ruiPage, 'Publicar').click();
    await expect(ruiPage.getByRole('listitem')).toHaveText(['1.farinha', '2.ovos']);

    await button(anaPage, `${nick(rui)} abriu o tópico “Bolo solou” no fórum. Abrir no fórum`).waitFor();
    await button(anaPage, 'Voltar').click();
    await enter(anaPage, name);
    await button(anaPage, 'Fórum, 2').click();
    await button(anaPage, /^Bolo solou, .*0 respostas, .*com novidade$/).click();
    // The page shows bytes that it has fetched itself, which in the encrypted run must be
    // decrypted first.
    await expect(button(anaPage, 'Foto bolo.png').locator('img')).toHaveAttribute('src', /^blob:/);
    const download = anaPage.waitForEvent('download');
    await button(anaPage, 'Abrir notas.txt, 11 B').click();
    // Reads the downloaded file back, to compare its content and not just its name.
    expect((await (await (await download).createReadStream()).toArray()).join('')).toBe('forno a 180');
    await textbox(anaPage, 'Responder no tópico').fill('faltou fermento');
    await button(anaPage, 'Enviar resposta').click();
    await expect(reply(anaPage, 'faltou fermento')).toBeVisible();

    // Going back once leads to the list of topics, and once more to the channel, where the answer
    // is announced.
    for (const place of [/^Bolo solou/, /respondeu ao tópico “Bolo solou”/]) {
      await button(ruiPage, 'Voltar').click();
      await button(ruiPage, place).waitFor();
    }
    await button(ruiPage, /respondeu ao tópico/).click();
    await button(ruiPage, `Marcar a resposta de ${nick(ana)} como solução`).click();
    await expect(reply(ruiPage, `Solução, ${nick(ana)}`)).toBeVisible();
    await button(anaPage, 'Voltar').click();
    // Reading one topic must not mark the other as seen.
    await button(anaPage, /^Outro assunto, .*com novidade$/).waitFor();
    await button(ruiPage, `Responder a ${nick(ana)}`).click();
    // Inserted without key presses, because an Enter typed here would send the answer after its
    // first line.
    await ruiPage.keyboard.insertText('- era isso\n- obrigado');
    await ruiPage.keyboard.press('Enter');
    // The answer carries the name and the text of the one it replies to.
    await expect(reply(ruiPage, 'era isso')).toContainText(`${nick(ana)} faltou fermento`);
    await expect(reply(ruiPage, 'era isso').getByRole('listitem')).toHaveCount(2);

    // What was seen before a reload stays seen.
    const row = async () => {
      await anaPage.reload();
      await enter(anaPage, name);
      await button(anaPage, /^Fórum/).click();
      return button(anaPage, /^Bolo solou, resolvido/);
    };
    // Rui has answered since ana left the topic, so it is new to her again, though she has read it
    // before.
    await expect(await row()).toHaveAccessibleName(/com novidade$/);
    await button(anaPage, /^Bolo solou/).click();
    await expect(reply(anaPage, 'era isso')).toBeVisible();
    // After the number of answers just one more part may follow, without a comma, so ', com
    // novidade' can't be there.
    await expect(await row()).toHaveAccessibleName(/2 respostas, [^,]+$/);
    await button(anaPage, /^Bolo solou/).click();
    await button(anaPage, 'Reabrir tópico').click();
    await expect(button(anaPage, 'Marcar como resolvido')).toBeVisible();
    // Reopening the topic also takes the mark off the answer that solved it.
    await expect(reply(anaPage, 'Solução,')).toHaveCount(0);
  });

test('what is written in the forum survives a bad connection, and typing and polling draw no row', async ({
  browser,
}, info) => {
  test.slow();
  const { ruiPage: page, name } = await twoInChannel(browser);
  // Lets the test move the page's timers, so that polling needn't be waited for. It is installed
  // before the forum is opened and starts any.
  await page.clock.install();
  await watchDraws(page, 'topic', 'reply');
  await enter(page, name);
  await button(page, 'Fórum').click();
  await button(page, 'Novo tópico').click();
  // 203 letters are 3 too many, so the limit is 200.
  await textbox(page, 'Título').fill('a'.repeat(203));
  await expect(page.getByRole('alert')).toHaveText('Longo demais: 3 letras a mais.');
  await expect(button(page, 'Publicar')).toBeDisabled();
  await textbox(page, 'Título').fill('Uma vez só');
  // Leaving the form must keep the draft: the title isn't typed again, yet the topic is published
  // under it.
  await page.keyboard.press('Escape');
  await button(page, 'Novo tópico').click();
  const large = info.outputPath('grande.zip');
  writeFileSync(large, '');
  // Stretches the empty file to 52,428,801 bytes, one more than 50 MB allows, without writing them
  // out.
  truncateSync(large, 50 * 2 ** 20 + 1);
  await choose(button(page, 'Anexar arquivo'), [large]);
  await expect(page.getByRole('alert')).toHaveText('arquivo de até 50 MB');
  // Two failures: one when the photo is attached and one at the first new try. The photo stays in
  // the draft and must still arrive with the topic.
  await page.route('**/media/**/upload**', (route) => route.abort(), { times: 2 });
  await attach(page, 'foto', PHOTO);
  await button(page, 'Enviar bolo.png de novo').click();
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  // Now the topic itself fails to go out, and the form has to stay filled for the taps below.
  await page.route('**/send/**', (route) => route.abort(), { times: 1 });
  await button(page, 'Publicar').click();
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  // Two taps before the next render, as on a busy phone.
  await button(page, 'Publicar').evaluate((publish: HTMLElement) => {
    publish.click();
    publish.click();
  });

  await expect(button(page, 'Foto bolo.png')).toBeVisible();
  const field = textbox(page, 'Responder no tópico');
  const { promise: held, resolve } = Promise.withResolvers<Route>();
  // The handler is the promise's own resolve: the request waits, and held hands it over to be
  // continued later.
  await page.route('**/send/**', resolve, { times: 1 });
  // The line break sends 'primeira', and the rest is typed while that is still on its way. It must
  // not be lost when the answer goes through.
  await field.pressSequentially('primeira\n segunda');
  await (await held).continue();
  await expect(reply(page, 'primeira')).toBeVisible();
  await expect(field).toHaveValue('segunda');
  // Emptied first, so that a retry begins with the same text.
  await drawsNoRow(page, () => field.fill('').then(() => field.pressSequentially('segunda parte')));

  await button(page, 'Voltar').click();
  // One row, so the two taps made one topic.
  await expect(button(page, /^Uma vez só, .*1 resposta/)).toHaveCount(1);
  // Shows that drawn rows are really noticed, without which the empty sets would mean nothing. It
  // also clears the record.
  expect((await drawn(page)).size).toBeGreaterThan(0);
  await drawsNoRow(page, async () => {
    // Moves the page's timers on, so that polling falls due at once.
    await page.clock.fastForward(15_000);
    // The one answer is the asker's own, so the topic still counts as unanswered.
    await page.getByRole('tab', { name: 'Sem resposta · 1' }).click();
  });
  await button(page, /^Uma vez só/).click();
  await expect(field).toHaveValue('segunda parte');

  await button(page, 'Formatar e anexar').click();
  await attach(page, 'foto', PHOTO);
  await button(page, 'Editar bolo.png').click();
  // The edited photo has to be uploaded anew. When that fails, the earlier one must stay usable.
  await page.route('**/media/**/upload**', (route) => route.abort(), { times: 1 });
  await button(page, 'Concluir edição').click();
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  await expect(button(page, 'Editar bolo.png'), 'the photo as it was before').toBeEnabled();
});
