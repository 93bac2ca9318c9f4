/*
 * Checks the choosing and making of colour themes: by keyboard, across two devices of one person,
 * and from one person to another as a code. The page's `--bg` variable tells which theme is really
 * drawn, while the radios and texts tell which one the app says is in use. The second test follows
 * one theme through its whole life, and its code is copied before the theme is deleted, because
 * the friend imports it afterwards.
 */
import { expect, type Page } from '@playwright/test';
import { expectAccessible } from './accessible';
import { adult, answer, button, openAs, test, toMenu } from './people';

const background = (page: Page) =>
  page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue('--bg'));

async function openThemes(page: Page): Promise<void> {
  await toMenu(page);
  await button(page, /^Aparência e temas/).click();
  await expect(page.getByRole('heading', { name: 'Aparência' })).toBeVisible();
}

test('a theme is chosen by keyboard, and holds on another device', async ({ browser }) => {
  const ana = await adult('ana');
  const page = await openAs(browser, ana);
  // Opened before the choice, so the theme has to reach a device that is already running.
  const other = await openAs(browser, ana);
  await openThemes(page);
  await expectAccessible(page);
  await page.getByRole('radio', { name: 'Do aparelho' }).focus();
  await page.keyboard.press('Tab');
  // The arrows only move the focus and Space chooses. Six steps lead to 'Pastel' in the present
  // order of themes, so a new one placed before it changes the count.
  for (let i = 0; i < 6; i++) await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Space');
  await expect(page.getByText('Usando agora: Pastel')).toBeVisible();
  await expect.poll(() => background(page)).toBe('#fbf6ff');
  await expect.poll(() => background(other)).toBe('#fbf6ff');

  await page.getByRole('switch', { name: 'Avatares nos apelidos' }).click();
  await page.getByRole('switch', { name: 'Fonte de código nas mensagens' }).click();
  await expect(page.getByRole('switch', { checked: true })).toHaveCount(2);
  await page.keyboard.press('Escape');
  await expect(button(page, /^Aparência e temas/)).toContainText('Pastel');
});

test('an own theme is made, mended, given away and deleted', async ({ browser }) => {
  const [lia, rui] = await Promise.all([adult('lia'), adult('rui')]);
  const page = await openAs(browser, lia);
  await openThemes(page);
  await button(page, 'Novo tema').click();
  await expect(button(page, 'Salvar tema')).toBeDisabled();
  // Types without looking for a field, so the name field must have the focus when the editor
  // opens.
  await page.keyboard.type('Mar calmo');
  await button(page, /^Texto \(frente\)/).click();
  await page.getByRole('textbox', { name: 'Cor em hexadecimal, Texto (frente)' }).fill('DDDDDD');
  await page.keyboard.press('Escape');
  // Going back with unsaved changes has to ask first; the theme is then finished in the same
  // editor.
  await page.goBack();
  await answer(page, 'Continuar editando');
  await button(page, 'Corrigir Texto na conversa').click();
  await expect(page.getByText('Contraste bom em tudo')).toBeVisible();
  // Both clicks happen in one go, before the page can disable the button. Only one theme may come
  // of it: with two, 'Excluir Mar calmo' would match twice and fail.
  await button(page, 'Salvar tema').evaluate((node: HTMLElement) => [node.click(), node.click()]);
  await expect(page.getByText('Usando agora: Mar calmo')).toBeVisible();

  await button(page, 'Compartilhar').click();
  const code = await page.getByText(/^vorla-tema:/).innerText();
  await button(page, 'Fechar').first().click();
  await button(page, 'Excluir Mar calmo').click();
  await expect(page.getByText('Ele está em uso; o app volta para o tema do aparelho.')).toBeVisible();
  await button(page, 'Excluir').click();
  await expect(page.getByRole('radio', { name: 'Do aparelho' })).toBeChecked();

  const friend = await openAs(browser, rui);
  await openThemes(friend);
  await button(friend, 'Importar').click();
  const field = friend.getByRole('textbox', { name: 'Código do tema' });
  // Valid JSON, but without colours, so the message has to name what is missing.
  await field.fill('{"name":"Mar"}');
  // The button that opens the dialog has the same name as the one inside it, and the latter comes
  // last.
  await button(friend, 'Importar').last().click();
  await expect(friend.getByRole('alert')).toHaveText('Não deu para importar: faltam os tokens do tema.');
  // Lia's theme is deleted by now, so the code has to carry all of it.
  await field.fill(code);
  await button(friend, 'Importar').last().click();
  await expect(friend.getByRole('textbox', { name: 'Nome do tema' })).toHaveValue('Mar calmo');
  await button(friend, 'Salvar tema').click();
  await expect(friend.getByRole('radio', { name: 'Mar calmo' })).toBeChecked();
  await button(friend, 'Editar Mar calmo').click();
  await friend.getByRole('textbox', { name: 'Nome do tema' }).fill('Mar bravo');
  // Drops the new name: the theme has to be listed as 'Mar calmo' still.
  await button(friend, 'Descartar').click();
  await expect(friend.getByRole('radio', { name: 'Mar calmo' })).toBeVisible();
});
