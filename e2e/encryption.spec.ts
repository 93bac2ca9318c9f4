/*
 * Tests encrypted talks from outside: pages of the app exchange messages with separate sessions or
 * with each other, and what one side sends is looked for on the other. The separate sessions check
 * the page's encryption independently, as they run in their own processes; each is put in a shared
 * list when it starts and ended after its test. Some tests take something away, such as storage,
 * an engine file or the turn of a tab, and expect the messages to be readable once it is back.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { PICTURES, paint } from '../server/demo/pictures';
import { otherDevice, type Person } from '../server/testing';
import { path } from '../src/api/operation';
import { type SeparateSession, separateSession } from '../src/crypto/separateSession.testing';
import { expectAccessible } from './accessible';
import {
  adult,
  button,
  encryptedRoom,
  field,
  friendsTalk,
  inTalk,
  matrix,
  message,
  nick,
  openAs,
  openInTurn,
  restart,
  send,
  test,
  toMenu,
  toTalks,
  write,
} from './people';

const url = process.env.APP!;

const ending: (() => void)[] = [];
test.afterEach(() => {
  // Emptying the list while reading it keeps the next test from ending the same processes again.
  for (const end of ending.splice(0)) end();
});
// Several people sign in for each, some of them in processes that have to start first.
test.slow();

/** That person in a separate process, which encrypts with the Matrix library's own package. */
async function signIn(who: Person): Promise<SeparateSession> {
  const { session, end } = await separateSession(who);
  ending.push(end);
  return session;
}

/** The line that a session shows with these words, once it is there. */
async function line(session: SeparateSession, roomId: string, words: string) {
  // The first exact match counts, so a test needs different words for each line it looks up.
  const found = async () => (await session.timeline(roomId)).find(({ body }) => body === words);
  await expect.poll(found).toBeTruthy();
  return (await found())!;
}

/** The picture itself, which comes after its placeholder. */
const drawn = (page: Page, name: string): Locator => button(page, `Foto ${name}`).locator('img');

const photo = (index: number) => Buffer.from(paint(PICTURES[index]!));

test('two programs and a browser read each other, also after a reload and on a device that came later', async ({
  browser,
}) => {
  const [ana, rui, bia] = await Promise.all([adult('ana'), adult('rui'), adult('bia')]);
  const roomId = await encryptedRoom(ana, [rui, bia], { name: 'Viagem' });
  const [anas, ruis, page] = await Promise.all([signIn(ana), signIn(rui), openAs(browser, bia)]);
  await ruis.joinRoomId(roomId);
  await button(page, /^Viagem/).click();
  // Until then, the page may not know the new device that is to read along.
  await expect(page.getByText(`${nick(rui)} entrou na conversa.`)).toBeVisible();

  await write(page, 'quem leva a barraca?');
  const question = await line(ruis, roomId, 'quem leva a barraca?');
  await ruis.react(roomId, question.id, '🙋');
  await expect(button(page, `🙋 1: ${nick(rui)}`)).toBeVisible();
  await anas.submit(roomId, 'eu levo');
  // Rui's session finds the event, yet Ana's edits it: an event's id is the same for everyone in
  // the room.
  const answer = await line(ruis, roomId, 'eu levo');
  await expect(message(page, 'eu levo')).toBeVisible();
  await anas.editMessage(roomId, answer.id, 'eu levo duas');
  await expect(message(page, 'eu levo duas')).toContainText('(editada)');
  await message(page, 'eu levo duas').click({ delay: 500 });
  await button(page, 'Reagir com 👍').click();
  await expect.poll(async () => (await line(anas, roomId, 'eu levo duas')).reactions).toMatchObject([{ key: '👍' }]);

  await anas.sendPicture(roomId, 'praia.png', photo(0), 480, 320);
  // An image that cannot be decoded reports a width of 0, so 480 means that the picture was
  // fetched and decrypted.
  await expect(drawn(page, 'praia.png')).toHaveJSProperty('naturalWidth', 480);
  await button(page, 'Anexar').click();
  // Not awaited yet: the wait has to begin before the click that opens the chooser, or the event
  // could be missed.
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Documento').click();
  const file = { name: 'roteiro.txt', mimeType: 'text/plain', buffer: Buffer.from('sol e mar') };
  await (await chooser).setFiles(file);
  const { media } = await line(ruis, roomId, 'roteiro.txt');
  expect(Buffer.from(await ruis.download(media!)).toString()).toBe('sol e mar');

  await button(page, 'Gravar mensagem de voz').click();
  // Waits for a time other than 0:00, so that there is some sound to send.
  await expect(page.getByLabel(/^Gravando, (?!0:00)/)).toBeVisible();
  await button(page, 'Enviar mensagem de voz').click();
  const voice = await line(anas, roomId, 'mensagem de voz');
  // Ana returns the page's own recording, which gives the last player something the page has
  // received rather than sent.
  await anas.sendRecording(roomId, (await anas.download(voice.media!)) as Uint8Array<ArrayBuffer>, 1000);
  await button(page, 'Tocar áudio').last().click();
  await expect(button(page, 'Pausar áudio')).toBeVisible();

  await restart(page);
  await button(page, /^Viagem/).click();
  await expect(message(page, 'eu levo duas')).toBeVisible();
  await expect(drawn(page, 'praia.png')).toHaveJSProperty('naturalWidth', 480);

  // This device joins the account after everything above, so the others must start to encrypt for
  // it and accept what it sends.
  const later = await signIn(await otherDevice(bia));
  await later.submit(roomId, 'cheguei de outro aparelho');
  await line(anas, roomId, 'cheguei de outro aparelho');
  await expect(message(page, 'cheguei de outro aparelho')).toBeVisible();
  await anas.submit(roomId, 'até sábado!');
  await line(later, roomId, 'até sábado!');
  await expect(message(page, 'até sábado!')).toBeVisible();
});

/** What a browser keeps of an account: the last sync, the encryption's databases, and the entry with their passphrase. */
const kept = (page: Page) =>
  page.evaluate(async () => [
    ...(await indexedDB.databases()).map(({ name }) => name),
    ...Object.keys(localStorage).filter((key) => key.includes('cifra')),
  ]);

test('a secret stays in its talk while the friend writes in another one that is not encrypted', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const sealed = await friendsTalk(rui, ana);
  // Two direct talks with the same person now exist, and only the first is encrypted, so a step
  // that picks by person alone could choose the wrong one.
  const { room_id: plain } = await matrix(rui, 'POST', '/createRoom', { is_direct: true, invite: [ana.userId] });
  const page = await openAs(browser, ana);
  await send(rui, sealed, 'conta!');
  await button(page, `${nick(rui)}, 1 não lida`).click();
  // Left unfinished on purpose: the message in the other talk arrives in the middle of this
  // sentence.
  await field(page).fill('A senha é');

  await send(rui, plain, 'cadê você?');
  // Whoever is writing shows in the open talk, after what came before.
  await matrix(rui, 'PUT', path`/rooms/${sealed}/typing/${rui.userId}`, { typing: true, timeout: 60_000 });
  await expect(page.getByText('digitando')).toBeVisible();
  await expect(field(page)).toHaveValue('A senha é');
  // Typing goes in at the cursor, so it is moved behind the draft first.
  await field(page).press('End');
  await field(page).pressSequentially(' abacaxi');
  await field(page).press('Enter');
  await expect(message(page, 'A senha é abacaxi')).toBeVisible();
  // The command names a person and not a talk, and has to land in the encrypted one, which is
  // still open.
  await write(page, `/msg ${nick(rui)} a outra senha é caju`);
  await expect(message(page, 'a outra senha é caju')).toBeVisible();

  await button(page, 'Voltar').click();
  await button(page, `${nick(rui)}, 1 não lida`).click();
  await expect(message(page, 'cadê você?')).toBeVisible();
  // Asks the server for the plain talk's latest events; both secrets contain 'senha', so a single
  // leak would show.
  const { chunk } = await matrix(rui, 'GET', path`/rooms/${plain}/messages?dir=b&limit=50`);
  expect(JSON.stringify(chunk)).not.toContain('senha');
});

test('signing out leaves no keys behind, and the next sign-in begins with new ones', async ({ browser, page }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await friendsTalk(ana, rui);
  const enter = async () => {
    await button(page, 'Já tenho conta').click();
    await page.getByRole('textbox', { name: 'Apelido' }).fill(nick(rui));
    await page.getByRole('textbox', { name: 'Senha' }).fill(rui.password);
    await page.keyboard.press('Enter');
    await toTalks(page);
    await button(page, new RegExp(`^${nick(ana)}`)).click();
  };
  await page.goto(url);
  await enter();
  const anas = await openAs(browser, ana);
  await button(anas, new RegExp(`^${nick(rui)}`)).click();
  await write(anas, 'a senha é batuque');
  await expect(message(page, 'a senha é batuque')).toBeVisible();
  expect(await kept(page)).toHaveLength(4);

  await button(page, 'Voltar').click();
  await toMenu(page);
  await button(page, 'Sair desta conta').click();
  await expect(page.getByRole('dialog')).toContainText('chaves que não estão em nenhum backup');
  await button(page, 'Cancelar').click();
  expect(await kept(page)).toHaveLength(4);
  await button(page, 'Sair desta conta').click();
  await button(page, 'Sair mesmo assim').click();
  await expect(button(page, 'Já tenho conta')).toBeVisible();
  // Polled, because the deletion may still be running when the sign-in screen appears.
  await expect.poll(() => kept(page)).toEqual([]);
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain(nick(rui));

  await enter();
  await expect(page.getByText('Mensagem cifrada de antes deste aparelho entrar na conta')).toBeVisible();
  await restart(page);
  await button(page, new RegExp(`^${nick(ana)}`)).click();
  await write(anas, 'mudei a senha');
  await expect(message(page, 'mudei a senha')).toBeVisible();
  // The old message stays unreadable, as its key went with the earlier sign-in.
  await expect(message(page, 'a senha é batuque')).toHaveCount(0);
});

test('two tabs of a browser take turns, so that the keys of their device stay whole', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await friendsTalk(ana, rui);
  const [first, anas] = await openInTurn(browser, [rui, ana]);
  const open = (page: Page, who: Person) => button(page, new RegExp(`^${nick(who)}`)).click();
  await open(anas, rui);
  await open(first, ana);
  await write(first, 'um');
  await expect(message(anas, 'um')).toBeVisible();

  // A page of the same context shares localStorage and IndexedDB with the first, and so the device
  // and its keys.
  const second = await first.context().newPage();
  await second.goto(url);
  await toTalks(second);
  await open(second, ana);
  await expect(message(first, 'um')).toHaveCount(0);
  await write(anas, 'dois');
  await expect(message(second, 'dois')).toBeVisible();

  // Focus brings the turn back to the first tab, which then has to catch up on 'dois', sent while
  // it was idle.
  await first.evaluate(() => window.dispatchEvent(new Event('focus')));
  await toTalks(first);
  await open(first, ana);
  await expect(message(first, 'dois')).toBeVisible();
  await expect(message(second, 'dois')).toHaveCount(0);
  await write(first, 'três');
  await expect(message(anas, 'três')).toBeVisible();
});

test('a file that was changed on its way is not shown, nor a photo that is removed while it is open', async ({
  browser,
}) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const roomId = await friendsTalk(ana, rui);
  const anas = await signIn(ana);
  const page = await openAs(browser, rui);
  await button(page, new RegExp(`^${nick(ana)}`)).click();
  await write(page, 'manda as fotos?');
  await line(anas, roomId, 'manda as fotos?');

  let changed = '';
  await page.route('**/media/download/**', async (route) => {
    const response = await route.fetch();
    const body = await response.body();
    // Only the first file downloaded is altered, each time it is asked for: one flipped bit in
    // byte 100 leaves the length as it was but no longer fits the hash that came with the picture.
    changed ||= route.request().url();
    if (route.request().url() === changed) body[100]! ^= 1;
    await route.fulfill({ response, body });
  });
  await anas.sendPicture(roomId, 'praia.png', photo(0), 480, 320);
  await expect(button(page, 'Foto praia.png')).toBeVisible();
  // The second picture must wait for this, or its download could be the first and be altered
  // instead.
  await expect.poll(() => changed).toBeTruthy();
  await anas.sendPicture(roomId, 'serra.png', photo(1), 480, 320);
  await expect(drawn(page, 'serra.png')).toHaveJSProperty('naturalWidth', 480);
  // Checked after the later picture has appeared, when the altered one has had its time to show.
  await expect(drawn(page, 'praia.png')).toHaveCount(0);
  // Lets running handlers finish; from here on downloads pass unaltered, and the same picture must
  // open after a reload.
  await page.unrouteAll({ behavior: 'wait' });
  await restart(page);
  await button(page, new RegExp(`^${nick(ana)}`)).click();
  await expect(drawn(page, 'praia.png')).toHaveJSProperty('naturalWidth', 480);

  await button(page, 'Foto praia.png').click();
  await anas.removeMessage(roomId, (await line(anas, roomId, 'praia.png')).id);
  await expect(page.getByText('Esta foto foi apagada.')).toBeVisible();
});

/** Injected faults: each takes from the page what its encryption needs, and returns what restores it. */
const faults: Record<string, (page: Page) => Promise<() => Promise<unknown>>> = {
  'its engine': async (page) => {
    await page.route('**/*.wasm', (route) => route.abort());
    return () => page.unrouteAll();
  },
  'its passphrase': async (page) => {
    // Returns the value it replaces, so one function both spoils the entry and restores it.
    const change = (passphrase: string) =>
      page.evaluate((next) => {
        const key = Object.keys(localStorage).find((name) => name.startsWith('vorla.cifra.'))!;
        const before = localStorage[key];
        localStorage[key] = next;
        return before;
      }, passphrase);
    // The databases stay encrypted with the old passphrase, so this one cannot open them after the
    // restart.
    const right = await change('f'.repeat(64));
    return () => change(right);
  },
};

for (const [missing, lose] of Object.entries(faults)) {
  test(`without ${missing} the encryption tells so, and reads everything when it is back`, async ({ browser }) => {
    const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
    await friendsTalk(ana, rui);
    const [anas, page] = await openInTurn(browser, [ana, rui]);
    const open = () => button(page, new RegExp(`^${nick(ana)}`)).click();
    await button(anas, new RegExp(`^${nick(rui)}`)).click();
    await open();
    // Read before the fault, so that its key is already stored and must survive until the end.
    await write(anas, 'guardado');
    await expect(message(page, 'guardado')).toBeVisible();

    // The running page has already loaded what it needs; the loss tells only after a restart, and
    // so does the return.
    const giveBack = await lose(page);
    await restart(page);
    const notice = page.getByRole('alert').filter({ hasText: 'A cifra não carregou neste aparelho.' });
    await expect(notice).toBeVisible();
    await expectAccessible(page);
    await button(page, 'Fechar aviso').click();
    await open();
    await expect(page.getByText('🔒 Abrindo mensagem cifrada…')).toBeVisible();
    // Without its encryption the page must refuse to send, not fall back to plain text.
    await write(page, 'em claro?');
    await expect(message(page, 'em claro?')).toContainText('não enviada');
    await button(page, 'Voltar').click();
    await expect(notice).toBeHidden();

    await giveBack();
    await restart(page);
    await open();
    // Proves that the failed starts did not replace the databases with empty ones.
    await expect(message(page, 'guardado')).toBeVisible();
  });
}

/** Whether the browser refuses to store more for the app. It notices a new quota only after some seconds. */
const isFull = (page: Page) =>
  page.evaluate(() => {
    const { promise, resolve } = Promise.withResolvers<boolean>();
    const opening = indexedDB.open('full');
    opening.onupgradeneeded = () => opening.result.createObjectStore('store');
    // A full browser may fail already on opening, which counts as full like a failed write.
    opening.onerror = () => resolve(true);
    opening.onsuccess = () => {
      const writing = opening.result.transaction('store', 'readwrite');
      writing.objectStore('store').put('text', 'key');
      writing.oncomplete = () => resolve(false);
      // Running out of space can abort the transaction after the put has succeeded, so the answer
      // comes from the transaction and not from the request.
      writing.onabort = () => resolve(true);
    };
    return promise;
  });

test('reads what came while the browser was full, and lists the conversations meanwhile', async ({ browser }) => {
  test.slow();
  const { ana, anaPage, ruiPage } = await inTalk(browser);
  const devTools = await ruiPage.context().newCDPSession(ruiPage);
  // Without a size the call lifts the override again. Such a session exists only in Chromium.
  const setQuota = (quotaSize?: number) => devTools.send('Storage.overrideQuotaForOrigin', { origin: url, quotaSize });
  await write(ruiPage, 'antes');
  await expect(message(anaPage, 'antes')).toBeVisible();

  await setQuota(1);
  await expect.poll(() => isFull(ruiPage), { timeout: 40_000 }).toBe(true);
  await write(anaPage, 'durante');
  // The message itself arrived, but the key to read it could not be stored.
  await expect(ruiPage.getByText('a chave não chegou')).toBeVisible();
  // Restarted while still full: the list must appear even though nothing can be saved.
  await restart(ruiPage);
  const talk = button(ruiPage, new RegExp(`^${nick(ana)}`));
  await expect(talk).toBeVisible();
  await setQuota();
  await write(anaPage, 'depois');
  await restart(ruiPage);
  await talk.click();
  // The middle one is the test: its key was missed at first and has to be obtained once there is
  // room.
  for (const text of ['antes', 'durante', 'depois']) await expect(message(ruiPage, text)).toBeVisible();
  await write(ruiPage, 'li tudo');
  await expect(message(anaPage, 'li tudo')).toBeVisible();
});
