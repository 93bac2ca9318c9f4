import { expect } from '@playwright/test';
import { channel } from '../server/testing';
import { adult, openAs, test } from './people';

const url = process.env.APP!;

test("the browser's back button and Escape close what is open, one thing at a time", async ({ browser }) => {
  const ana = await adult('ana');
  const { name } = await channel({ api: url, url }, ana, { topic: 'livros' });
  const page = await openAs(browser, ana);
  const tabs = page.getByRole('tablist', { name: 'Abas do app' });
  const menu = page.getByRole('dialog');
  const openRoom = () => page.getByRole('button', { name: new RegExp(name) }).click();
  const openMenu = () => page.getByRole('button', { name: 'Mais opções' }).click();

  await page.getByRole('tab', { name: /^Canais/ }).click();
  await openRoom();
  await openMenu();
  await expect(menu).toBeVisible();
  await page.goBack();
  await expect(menu).toBeHidden();
  await expect(tabs).toBeHidden();
  await page.goBack();
  await expect(tabs).toBeVisible();

  await openRoom();
  await openMenu();
  await page.keyboard.press('Escape');
  await expect(menu).toBeHidden();
  await page.goBack();
  await expect(tabs).toBeVisible();
  await page.goBack();
  expect(page.url()).toBe('about:blank');
});
