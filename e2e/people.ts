import type { Browser, Page } from '@playwright/test';
import { type Person, person, productApi } from '../server/testing';

const url = process.env.APP!;

/** Somebody whose name nobody has had and who is let in at once: the server knows their age. */
export async function adult(name?: string): Promise<Person> {
  const who = await person({ url }, name);
  await productApi({ api: url }, who).declareAge('1990-05-17');
  return who;
}

/** The app in a browser of its own, in which that person is signed in. */
export async function openAs(browser: Browser, { password: _, ...creds }: Person): Promise<Page> {
  const context = await browser.newContext();
  await context.addInitScript(
    (saved) => {
      localStorage['bv.session'] ??= saved;
    },
    JSON.stringify({ ...creds, baseUrl: url }),
  );
  const page = await context.newPage();
  await page.goto(url);
  return page;
}

/** Asks the homeserver as that person; `path` begins after "/_matrix/client/v3". */
export async function matrix({ accessToken }: Person, method: string, path: string, body?: object) {
  const headers = { authorization: `Bearer ${accessToken}` };
  const answer = await fetch(`${url}/_matrix/client/v3${path}`, {
    method,
    headers,
    body: method === 'GET' ? undefined : JSON.stringify(body ?? {}),
  });
  if (!answer.ok) throw new Error(`${method} ${path}: ${await answer.text()}`);
  return answer.json();
}
