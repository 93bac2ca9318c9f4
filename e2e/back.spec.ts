/*
 * Walks through tabs, a channel and its menu, and closes them again with the app's own button, the
 * browser's back button and Escape. After each step it checks what is open, and mostly also where
 * the keyboard focus has gone, which should be the control that opened what was closed.
 */
import { expect } from '@playwright/test';
import { channel } from '../server/testing';
import { adult, button, openAs, test, toTab } from './people';

const url = process.env.APP!;

test("the browser's back button and Escape close one thing at a time, and the keyboard is where it was", async ({
  browser,
}) => {
  const ana = await adult('ana');
  const { name } = await channel({ api: url, url }, ana, { topic: 'livros' });
  const page = await openAs(browser, ana);
  const tabs = page.getByRole('tablist', { name: 'Abas do app' });
  const menu = page.getByRole('dialog');
  const room = button(page, new RegExp(name));
  const more = button(page, 'Mais opções');

  await toTab(page, 'Você');
  await button(page, 'Menu').click();
  await expect(page.getByRole('heading', { name: 'Menu' })).toBeFocused();
  await button(page, 'Voltar').click();

  await toTab(page, 'Canais');
  await room.click();
  await more.click();
  const notices = menu.getByRole('button', { name: /^Notificações/ });
  await notices.press('Enter');
  await expect(menu.getByRole('group', { name: 'Notificações', exact: true })).toBeFocused();
  await page.keyboard.press('Tab');
  await expect(button(page, 'Voltar').last()).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(notices).toBeFocused();
  await page.goBack();
  await expect(menu).toBeHidden();
  await expect(more).toBeFocused();
  await expect(tabs).toBeHidden();
  await page.goBack();
  await expect(tabs).toBeVisible();
  await expect(room).toBeFocused();

  await room.click();
  await more.click();
  await page.keyboard.press('Escape');
  await expect(menu).toBeHidden();
  // Escape must have used up the menu's history entry: this step back leaves the channel, and the
  // next one leaves the app for the blank page it was opened from. A leftover entry would make it
  // one step more.
  await page.goBack();
  await expect(tabs).toBeVisible();
  await page.goBack();
  expect(page.url()).toBe('about:blank');
});
