import { type Browser, test as base, expect, type Locator, type Page } from '@playwright/test';
import { type Person, person, productApi } from '../server/testing';
import { path } from '../src/api/operation';
import { localpart } from '../src/text/nick';

export const apiOf = (who: Person) => productApi({ api: who.baseUrl }, who);

/** A test that closes its browser contexts at the end: their pages would work on, and slow down the next tests. */
export const test = base.extend<{ closing: undefined }>({
  closing: [
    async ({ browser }, use) => {
      await use(undefined);
      for (const context of browser.contexts()) await context.close();
    },
    { auto: true },
  ],
});

/** Creates an adult with a fresh name. The servers at `url` know their age, so the app lets them in at once. */
export async function adult(name?: string, url = process.env.APP!): Promise<Person> {
  const who = await person({ url }, name);
  await productApi({ api: url }, who).declareAge('1990-05-17');
  return who;
}

/** The app in a browser context of its own, in which that person is signed in. */
export async function startAs(browser: Browser, { password: _, ...creds }: Person): Promise<Page> {
  const context = await browser.newContext();
  await context.addInitScript((saved) => {
    localStorage['bv.session'] ??= saved;
  }, JSON.stringify(creds));
  const page = await context.newPage();
  await page.goto(creds.baseUrl);
  return page;
}

/** By the app's own bar: the feed has a "Canais" and a "Para você" too. */
export const toTab = (page: Page, name: string): Promise<void> =>
  page.getByRole('tablist', { name: 'Abas do app' }).getByRole('tab', { name }).click();

export const toTalks = (page: Page): Promise<void> => toTab(page, 'Conversas');

/** Like `startAs`, at the list of conversations. */
export async function openAs(browser: Browser, who: Person): Promise<Page> {
  const page = await startAs(browser, who);
  await toTalks(page);
  return page;
}

/** Reloads the app, and goes back to the list of conversations. */
export async function restart(page: Page): Promise<void> {
  await page.reload();
  await toTalks(page);
}

/** From any tab to the menu of the own profile. */
export async function toMenu(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Você', exact: true }).click();
  await button(page, 'Menu').click();
}

/** Sends a request to the homeserver as that person; `path` begins after "/_matrix/client/v3". */
export async function matrix({ accessToken, baseUrl }: Person, method: string, path: string, body?: object) {
  const headers = { authorization: `Bearer ${accessToken}` };
  const answer = await fetch(`${baseUrl}/_matrix/client/v3${path}`, {
    method,
    headers,
    body: method === 'GET' ? undefined : JSON.stringify(body ?? {}),
  });
  if (!answer.ok) throw new Error(`${method} ${path}: ${await answer.text()}`);
  return answer.json();
}

const ENCRYPTED = { type: 'm.room.encryption', state_key: '', content: { algorithm: 'm.megolm.v1.aes-sha2' } };

/** An encrypted room to which that person invites others; their app comes into it by itself when they are friends. */
export async function encryptedRoom(by: Person, others: Person[], more: object): Promise<string> {
  const invite = others.map(({ userId }) => userId);
  return (await matrix(by, 'POST', '/createRoom', { invite, initial_state: [ENCRYPTED], ...more })).room_id;
}

export async function befriend(one: Person, other: Person): Promise<void> {
  await apiOf(one).requestFriend(other.userId);
  await apiOf(other).acceptFriend(one.userId);
}

/** The encrypted conversation of two people who become friends. */
export async function friendsTalk(one: Person, other: Person): Promise<string> {
  await befriend(one, other);
  return encryptedRoom(one, [other], { is_direct: true });
}

/** One after the other: what the first person writes can be read only by devices that their app knows. */
export async function openInTurn(browser: Browser, [writer, reader]: [Person, Person], open = openAs) {
  const theirs = await open(browser, reader);
  return [await open(browser, writer), theirs] as const;
}

/** Ana and Rui, who both look at their encrypted talk. */
export async function inTalk(browser: Browser, open = openAs) {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await friendsTalk(ana, rui);
  const [anaPage, ruiPage] = await openInTurn(browser, [ana, rui], open);
  await button(anaPage, nick(rui)).click();
  await button(ruiPage, nick(ana)).click();
  return { ana, rui, anaPage, ruiPage };
}

/** Narrows the directory, whose one page would hold channels of every journey that runs meanwhile. */
export async function listOnlyThoseOf(page: Page, who: Person): Promise<void> {
  const own: string[] = (await matrix(who, 'GET', '/joined_rooms')).joined_rooms;
  await page.route(/publicRooms/, async (route) => {
    const { chunk } = await matrix(who, 'POST', '/publicRooms', { limit: 10_000 });
    await route.fulfill({ json: { chunk: chunk.filter(({ room_id }: { room_id: string }) => own.includes(room_id)) } });
  });
}

let sent = 0;

/**
 * Sends a message through the homeserver's API, as any other client would; `content` is a text or a whole event
 * content.
 */
export async function send(by: Person, roomId: string, content: string | object): Promise<string> {
  sent += 1;
  const body = typeof content === 'string' ? { msgtype: 'm.text', body: content } : content;
  return (await matrix(by, 'PUT', path`/rooms/${roomId}/send/m.room.message/${sent}`, body)).event_id;
}

/** Uploads a file through the homeserver's API, and gives its address there. */
export async function upload({ accessToken, baseUrl }: Person, file: Buffer, type = 'image/png'): Promise<string> {
  const answer = await fetch(`${baseUrl}/_matrix/media/v3/upload`, {
    method: 'POST',
    headers: { authorization: `Bearer ${accessToken}`, 'content-type': type },
    body: new Uint8Array(file),
  });
  return (await answer.json()).content_uri;
}

export const nick = ({ userId }: Person): string => localpart(userId);

/** Answers the topmost dialog. */
export const answer = (page: Page, name: string): Promise<void> =>
  page.getByRole('dialog').last().getByRole('button', { name, exact: true }).click();

export const button = (page: Page, name: string | RegExp): Locator => page.getByRole('button', { name, exact: true });

export const textbox = (page: Page, name: string): Locator => page.getByRole('textbox', { name, exact: true });

export const see = (page: Page, text: string | RegExp): Promise<void> =>
  expect(page.getByText(text).first()).toBeVisible();

/** The message whose text ends with these words. */
export const message = (page: Page, text: string): Locator => page.getByRole('article', { name: `${text},` });

/** Where messages are written. */
export const field = (page: Page): Locator => page.getByRole('textbox', { name: 'Mensagem' });

export async function write(page: Page, text: string): Promise<void> {
  await field(page).fill(text);
  await button(page, 'Enviar').click();
}

/** Delays the next request to `url`, until the returned function lets it through or fails it. */
export async function holdBack(page: Page, url: string) {
  const { promise, resolve } = Promise.withResolvers<boolean>();
  await page.route(url, async (route) => ((await promise) ? route.continue() : route.abort()), { times: 1 });
  return resolve;
}
