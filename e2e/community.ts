/*
 * Brings two people into one channel for browser tests: the server's API creates it, joins the
 * second person and applies the caller's changes, and then a page for each clicks its way in.
 */
import type { Browser, Page } from '@playwright/test';
import { channel, type Person } from '../server/testing';
import { path } from '../src/api/operation';
import { adult, button, matrix, openAs, toTab } from './people';

export async function enter(page: Page, name: string): Promise<void> {
  await toTab(page, 'Canais');
  await button(page, new RegExp(`^canal ${name}`)).click();
}

/** A registered channel of Ana's with Rui in it, open in a page of each; `prepare` comes before they look. */
export async function twoInChannel(browser: Browser, prepare?: (founder: Person, roomId: string) => Promise<unknown>) {
  const url = process.env.APP!;
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, ana, { registered: true });
  await matrix(rui, 'POST', path`/join/${roomId}`);
  // Awaited before any page opens, so that both load the room with these changes in place.
  await prepare?.(ana, roomId);
  const [anaPage, ruiPage] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);
  await Promise.all([enter(anaPage, name), enter(ruiPage, name)]);
  return { ana, rui, anaPage, ruiPage, roomId, name };
}

/**
 * An empty state key ends the path, hence the last slash.
 */
export const encrypt = (by: Person, roomId: string) =>
  matrix(by, 'PUT', path`/rooms/${roomId}/state/m.room.encryption/`, { algorithm: 'm.megolm.v1.aes-sha2' });
