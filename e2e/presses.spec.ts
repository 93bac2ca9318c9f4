import { type Browser, expect, type Page } from '@playwright/test';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { openSetting } from './openSetting';
import { adult, button, field, holdBack, matrix, message, nick, openAs, send, test, toTab } from './people';

const url = process.env.APP!;

/** Ana in a channel where Rui has written. */
async function inChannel(browser: Browser) {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, rui);
  await matrix(ana, 'POST', path`/join/${roomId}`);
  await send(rui, roomId, 'bom dia');
  const page = await openAs(browser, ana);
  await toTab(page, 'Canais');
  await button(page, new RegExp(`^canal ${name}`)).click();
  return { page, rui };
}

/** Waits until the animations have finished, such as that of a sheet. */
const atRest = (page: Page) => page.evaluate(() => Promise.all(document.getAnimations().map((one) => one.finished)));

/** Touches the screen at any time, in seconds: one that is past reaches a busy page late. */
async function finger(page: Page) {
  const screen = await page.context().newCDPSession(page);
  return (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[], timestamp: number) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp });
}

test.describe('with a finger', () => {
  test.use({ hasTouch: true });

  test('a tap on a button that has just taken the place of another does nothing', async ({ browser }) => {
    const ana = await adult('ana');
    const blocked = Object.fromEntries(['@um:x', '@dois:x', '@tres:x'].map((id) => [id, {}]));
    await matrix(ana, 'PUT', path`/user/${ana.userId}/account_data/m.ignored_user_list`, { ignored_users: blocked });
    const { page } = await openSetting(browser, 'Bloqueados', ana);
    const rows = button(page, /^Desbloquear/);
    await expect(rows).toHaveCount(3);
    const { x, y, width, height } = (await rows.last().boundingBox())!;
    const touch = await finger(page);
    const tap = async (at: number) => {
      await touch('touchStart', [{ x: x + width / 2, y: y + height / 2 }], at);
      await touch('touchEnd', [], at);
    };
    const letThrough = await holdBack(page, '**/account_data/m.ignored_user_list');
    const began = Date.now() / 1000 - 1;
    await tap(began);
    await expect(rows.last()).toBeDisabled();
    letThrough(true);
    await expect(rows).toHaveCount(2);
    const next = await rows.last().getAttribute('aria-label');
    await tap(began + 0.9);
    await rows.first().click();
    await expect(rows).toHaveCount(1);
    await expect(rows).toHaveAccessibleName(next!);
  });

  test('the end of a long press presses nothing', async ({ browser }) => {
    const { page, rui } = await inChannel(browser);
    const { x, y, height } = (await message(page, 'bom dia').boundingBox())!;
    const touch = await finger(page);
    const began = Date.now() / 1000;
    await touch('touchStart', [{ x: x + 200, y: y + height / 2 }], began);
    const block = button(page, `Bloquear ${nick(rui)}`);
    await block.waitFor({ state: 'attached' });
    await touch('touchEnd', [], began + 0.42);
    await atRest(page);
    await button(page, 'Responder').tap();
    await expect(page.getByText(`Respondendo a ${nick(rui)}`)).toBeVisible();
  });
});

test('a right click opens a message, and a double click does what one click does', async ({ browser }) => {
  const { page, rui } = await inChannel(browser);
  // As a screen reader presses it: without a pointer.
  await message(page, 'bom dia').dispatchEvent('click');
  await expect(page.getByRole('dialog', { name: `Mensagem de ${nick(rui)}` })).toBeVisible();
  await page.keyboard.press('Escape');
  await field(page).fill('boa tarde');
  await button(page, 'Enviar').dblclick();
  // A local echo has no menu until the server has the message.
  await expect(message(page, 'boa tarde')).toHaveCSS('opacity', '1');
  await message(page, 'boa tarde').click({ button: 'right' });
  await button(page, 'Apagar').dblclick();
  await button(page, /^Toque de novo para apagar/).click();
  await expect(message(page, 'mensagem apagada')).toBeVisible();
  await expect(button(page, 'Gravar mensagem de voz')).toBeVisible();
});

test('a key that is held presses once, and who comes back to a draft writes on behind it', async ({ browser }) => {
  const { page } = await inChannel(browser);
  const { keyboard } = page;
  await expect(field(page)).toBeFocused();
  await keyboard.type('boa');
  await button(page, 'Voltar').click();
  await button(page, /^canal /).focus();
  // Playwright makes each further `down` a repeat.
  await keyboard.down('Enter');
  await expect(field(page)).toBeFocused();
  await keyboard.down('Enter');
  await keyboard.up('Enter');
  await keyboard.type(' noite');
  for (const key of ['Shift', 'Enter', 'Enter']) await keyboard.down(key);
  await keyboard.up('Shift');
  await keyboard.down('Enter');
  await expect(field(page)).toHaveValue('boa noite\n\n\n');
});
