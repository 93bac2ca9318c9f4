/*
 * Checks what draws a user's attention: the inbox behind the bell, nudges, sounds, notification
 * settings and reminders. Other people act through the homeserver and the product's API while the
 * user's page is watched, and account data is read or written directly where a test needs the
 * stored state. Sounds are caught by replacing the page's `play` and naming the bytes. Much of
 * this arrives by sync, so tests wait for a visible sign before the next step, above all before
 * claiming that nothing happened.
 */
import { createHash } from 'node:crypto';
import { expect, type Page, type Route } from '@playwright/test';
import { channel, otherDevice, type Person, productApi } from '../server/testing';
import { path } from '../src/api/operation';
import { CHANNEL_EVENT_TYPE } from '../src/community/events';
import { BUILTIN_SOUNDS } from '../src/notify/soundTables';
import { soundWav } from '../src/notify/synthesiser';
import { enter } from './community';
import { setting } from './openSetting';
import { adult, button, field, friendsTalk, matrix, nick, openAs, send, startAs, test, toMenu, toTab } from './people';

const net = () => ({ url: process.env.APP!, api: process.env.APP! });
const bell = (page: Page) => button(page, /^Caixa de entrada/);
/**
 * An entry is found whether it is unread, with 'Novo. ' in front, or read.
 */
const item = (page: Page, kind: string) => button(page, new RegExp(`^(Novo. )?${kind}: `));
const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true });
/**
 * A failed read counts as an empty object, as when nothing has been saved yet. Polls thus go on
 * until the expected content is there, but an error looks the same as missing data.
 */
const stored = (who: Person, type: string) =>
  matrix(who, 'GET', path`/user/${who.userId}/account_data/${type}`).catch(() => ({}));
const store = (who: Person, type: string, content: object) =>
  matrix(who, 'PUT', path`/user/${who.userId}/account_data/${type}`, content);
/** Waits until so many items are archived: a mention is, when its room is open as it comes. */
const archived = (who: Person, count: number) =>
  expect.poll(async () => (await stored(who, 'app.vorla.inbox')).done).toHaveLength(count);

async function together() {
  const [ana, bia] = await Promise.all([adult('ana'), adult('bia')]);
  const { roomId, name } = await channel(net(), bia, { registered: true });
  await matrix(ana, 'POST', path`/join/${roomId}`);
  return { ana, bia, roomId, name };
}

const BARK = Buffer.from(soundWav('tambor', 8000));
const digest = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');
/**
 * Sounds are told apart by their bytes. The uploaded one stands last in the list, so its name
 * would win if two digests were equal.
 */
const NAMES = new Map([
  ...BUILTIN_SOUNDS.map(({ id }) => [digest(soundWav(id)), id] as const),
  [digest(BARK), 'latido'],
]);

/**
 * Returns a log of the sounds that the page plays, known by a digest of their bytes, with their volume: "plim 0.7". The
 * sound of connecting is left out.
 */
async function listenTo(page: Page): Promise<string[]> {
  const heard: string[] = [];
  await page.exposeFunction('hear', (bytes: number[], volume: number) => {
    // Bytes that belong to no listed sound are logged as 'undefined' with their volume, so an
    // unexpected sound still breaks the comparison.
    const name = NAMES.get(digest(Uint8Array.from(bytes)));
    if (name !== 'subida') heard.push(`${name} ${volume}`);
  });
  // Source and volume are read before the fetch, as the element may have changed by the time it
  // ends. An entry therefore appears a little after the sound starts, and the tests poll the log.
  await page.addInitScript(`{
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      const { src, volume } = this;
      fetch(src).then(async (file) => hear([...new Uint8Array(await file.arrayBuffer())], volume));
      return play.call(this);
    };
  }`);
  // An init script runs only in documents loaded after it was added, so the page has to load once
  // more. `hear` must be exposed by then.
  await page.reload();
  return heard;
}

test('all that waits reaches the bell, opens its place, and stays as it was left on every device', async ({
  browser,
}) => {
  const { ana, bia, roomId, name } = await together();
  const [caio, dora] = await Promise.all([adult('caio'), adult('dora')]);
  const api = productApi(net(), ana);
  await api.requestFriend(dora.userId);
  // Caio takes Dora's nick as his display name. The contact request must still carry his own nick
  // after the @, so that he can't pass for her.
  await matrix(caio, 'PUT', path`/profile/${caio.userId}/displayname`, { displayname: nick(dora) });
  const page = await startAs(browser, ana);
  await bell(page).waitFor();

  const other = await channel(net(), bia);
  // From here come a mention, an invitation, a contact request and an event, which make the four
  // that the bell counts.
  await send(bia, roomId, `oi @${nick(ana)}`);
  await matrix(bia, 'POST', path`/rooms/${other.roomId}/invite`, { user_id: ana.userId });
  await matrix(caio, 'POST', '/createRoom', { is_direct: true, invite: [ana.userId] });
  await matrix(bia, 'PUT', path`/rooms/${roomId}/send/${CHANNEL_EVENT_TYPE}/e`, { title: 'Sarau', starts: Date.now() });
  await expect(bell(page)).toHaveAccessibleName('Caixa de entrada, 4 novos');
  await productApi(net(), bia).requestFriend(ana.userId);
  // The time is worked out anew on each try, so a repeated call still asks for a second from now
  // and not for a moment that has passed.
  await expect(() => api.createReminder({ at: Date.now() + 1000, text: 'regar', room_id: roomId })).toPass();
  await expect.poll(() => api.inbox()).toHaveLength(1);

  await bell(page).click();
  await expect(button(page, /^Novo\. /)).toHaveCount(6);
  await expect(item(page, 'Pedido de contato')).toContainText(`@${nick(caio)}`);
  for (const [kind, sign] of [
    ['Menção', page.getByRole('article', { name: 'oi @' })],
    ['Convite', page.getByRole('heading', { name: other.name })],
    ['Aviso de app', page.getByRole('heading', { name })],
    ['Evento', page.getByText('Agora no canal')],
    ['Pedido de amizade', page.getByRole('dialog', { name: nick(bia) })],
  ] as const) {
    // Opens each kind, waits for the sign of its place, and goes back until the sign is hidden,
    // since the next entry can be pressed only from the inbox. Opening doesn't mark as read: six
    // are still new afterwards.
    await item(page, kind).click();
    await sign.waitFor();
    await page.keyboard.press('Escape');
    await sign.waitFor({ state: 'hidden' });
  }
  await expect(button(page, /^Novo\. /)).toHaveCount(6);
  await button(page, 'Marcar todas como lidas').click();
  await expect(button(page, /^Novo\. /)).toHaveCount(0);

  // Accepted, but the answer is lost.
  await page.route('**/accept', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await button(page, `Aceitar amizade de ${nick(bia)}`).click();
  // The server did accept, so the entry has to go although the app got an error instead of an
  // answer.
  await expect(item(page, 'Pedido de amizade')).toHaveCount(0);
  // Fails only the requests that delete and passes the rest on, so that the withdrawal alone meets
  // a lost connection and can be tried again once the routes are gone.
  await page.route('**/v1/**', (route) => (route.request().method() === 'DELETE' ? route.abort() : route.fallback()));
  await button(page, /^Retirar/).click();
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  await page.unrouteAll();
  await button(page, /^Retirar/).click();
  await expect(page.getByText('Enviados (1)')).toHaveCount(0);
  expect(await api.friends()).toMatchObject({ friends: [{ user: bia.userId }], outgoing: [] });

  await item(page, 'Convite').click({ button: 'right' });
  await button(page, 'Arquivar').click();
  await page.getByRole('tab', { name: 'Arquivados, 1' }).waitFor();
  await button(page, 'Selecionar itens para excluir').click();
  // A contact request that still waits for an answer can't be picked for deletion.
  await expect(page.getByRole('checkbox', { name: 'Pedido de contato' })).toBeDisabled();
  await page.getByRole('checkbox', { name: 'Aviso de app' }).click();
  await button(page, 'Excluir selecionados').click();
  await button(page, 'Confirmar: excluir 1').click();
  await button(page, 'Selecionar itens para excluir').waitFor();
  await item(page, 'Pedido de contato').click();
  await expect(page.getByRole('tab', { name: /^Conversas/, selected: true })).toBeVisible();

  const second = await startAs(browser, await otherDevice(ana));
  await button(second, 'Caixa de entrada, 2 novos').click();
  // Of the six entries the friendship was accepted, the invitation archived and the app's notice
  // deleted, so three are left on the other device as well.
  await second.getByRole('tab', { name: 'Tudo, 3' }).waitFor();
  const options = button(second, 'Opções: arquivar');
  // Done with the keyboard, because the row that holds the focus disappears: the focus has to land
  // on the row that is now last.
  await options.last().press('Enter');
  await button(second, 'Arquivar').press('Enter');
  await expect(options).toHaveCount(2);
  await expect(options.last()).toBeFocused();
  await second.getByRole('tab', { name: 'Arquivados, 2' }).click();
  await expect(item(second, 'Convite')).toBeVisible();
});

test('a mention that comes while its room is open leaves the bell, and the inbox leads to an older one', async ({
  browser,
}) => {
  const { ana, bia, roomId, name } = await together();
  // Sixty lines on either side keep the old mention far from the end of the room, so reaching it
  // later takes more than opening the room.
  const chatter = () => Promise.all(Array.from({ length: 60 }, (_, index) => send(bia, roomId, `linha ${index}`)));
  await chatter();
  const old = await send(bia, roomId, `antiga @${nick(ana)}`);
  await chatter();
  await send(bia, roomId, `véspera @${nick(ana)}`);
  const page = await startAs(browser, ana);
  const mention = (text: string) => page.getByRole('article', { name: `${text} @` });
  await enter(page, name);
  await expect(mention('véspera')).toBeInViewport();
  await send(bia, roomId, `agora @${nick(ana)}`);
  await expect(mention('agora')).toBeInViewport();
  // Just the mention that came while the room was open is archived. The two older ones remain, and
  // the bell counts 2.
  await archived(ana, 1);
  await button(page, 'Voltar').click();
  await toTab(page, 'Início');
  await expect(bell(page)).toHaveAccessibleName('Caixa de entrada, 2 novos');

  const api = productApi(net(), ana);
  // The reminder names an event as well as a room, so its entry must lead to the old message, just
  // as the mention's own entry does.
  await api.createReminder({ at: Date.now(), text: 'responder', room_id: roomId, event_id: old });
  await expect.poll(() => api.inbox()).toHaveLength(1);
  await bell(page).click();
  for (const entry of [item(page, 'Menção').last(), item(page, 'Aviso de app')]) {
    await entry.click();
    await expect(mention('antiga')).toBeInViewport();
    await button(page, 'Voltar').click();
  }
  await expect(item(page, 'Menção')).toHaveCount(2);
});

test('a nudge shakes both, and names its sender over any screen; with reduced motion nothing moves', async ({
  browser,
}) => {
  const [ana, bia] = await Promise.all([adult('ana'), adult('bia')]);
  await friendsTalk(bia, ana);
  const [hers, mine] = await Promise.all([openAs(browser, bia), openAs(browser, ana)]);
  await button(mine, new RegExp(nick(bia))).waitFor();
  // The changes live in the loaded document and would be lost with a reload. Shakes are counted as
  // calls of `animate` on the body, which still runs the real animation.
  for (const page of [hers, mine]) {
    // Lengthens the toast's timeout: five seconds may not be enough on a busy machine.
    await page.evaluate(`const later = setTimeout;
      window.setTimeout = (work, ms, ...more) => later(work, ms === 5000 ? 60_000 : ms, ...more);
      window.shakes = 0;
      document.body.animate = (...how) => (window.shakes += 1, Element.prototype.animate.apply(document.body, how))`);
  }
  const nudge = async (page: Page) => {
    await button(page, 'Mais opções').click();
    await button(page, /^Chamar atenção/).click();
  };
  for (const page of [mine, hers]) await page.emulateMedia({ reducedMotion: 'no-preference' });
  // Ana's page stands in the settings when the nudge comes, so the notice has to appear over a
  // screen that isn't the talk, and pressing it has to open the talk.
  await toMenu(mine);
  await button(mine, 'Notificações').click();
  await button(hers, new RegExp(nick(ana))).click();
  await nudge(hers);
  await button(mine, `${nick(bia)} chamou sua atenção!`).click();
  await field(mine).waitFor();
  await expect.poll(() => Promise.all([hers.evaluate('shakes'), mine.evaluate('shakes')])).toEqual([1, 1]);

  await hers.emulateMedia({ reducedMotion: 'reduce' });
  await nudge(mine);
  // The notice must be seen first: the count would also be 1 if the nudge had simply not arrived
  // yet.
  await button(hers, `${nick(ana)} chamou sua atenção!`).waitFor();
  expect(await hers.evaluate('shakes')).toBe(1);
});

test('each event has its sound and volume, unless the user wants quiet', async ({ browser }) => {
  const { ana, bia, roomId } = await together();
  const muted = await channel(net(), bia);
  await matrix(ana, 'POST', path`/join/${muted.roomId}`);
  // An override rule without actions silences the whole room. A mention there still has to reach
  // the bell, but without a sound.
  const conditions = [{ kind: 'event_match', key: 'room_id', pattern: muted.roomId }];
  await matrix(ana, 'PUT', path`/pushrules/global/override/${muted.roomId}`, { conditions, actions: [] });
  // An overall volume of 50 and 40 for messages give 0.5 × 0.4 = 0.2, the number logged for
  // 'clique'. The values of `dm` and `custom` have the wrong shape on purpose of the check: they
  // must not stop the other sounds.
  await store(ana, 'app.vorla.sounds', { volume: 50, events: { message: { on: true, volume: 40 }, dm: 7 }, custom: 1 });
  let mentions = 0;
  const mention = async (room: string) => {
    await send(bia, room, `oi @${nick(ana)}`);
    mentions += 1;
  };
  // This mention is there before the page starts. It has to count in the bell and yet make no
  // sound while loading.
  await mention(roomId);
  const page = await startAs(browser, ana);
  const heard = await listenTo(page);
  // The ending follows the number: '1 novo', but '2 novos'.
  const counted = () =>
    expect(bell(page)).toHaveAccessibleName(`Caixa de entrada, ${mentions} novo${mentions === 1 ? '' : 's'}`);
  await counted();

  const minute = await page.evaluate(() => new Date().getHours() * 60 + new Date().getMinutes());
  // First 'do not disturb' without an end, then quiet hours from this minute on for an hour. The
  // remainder carries them over midnight: from 1410 they last until 1470 % 1440 = 30.
  for (const quiet of [{ dndUntil: -1 }, { quiet: { on: true, from: minute, to: (minute + 60) % 1440 } }]) {
    await store(ana, 'app.vorla.notify', quiet);
    await toMenu(page);
    // The menu shows the state once the setting has arrived by sync; a mention sent earlier could
    // still sound.
    await button(page, quiet.dndUntil ? /Não perturbe$/ : /Horário de silêncio$/).waitFor();
    await mention(roomId);
    await button(page, 'Voltar').click();
    await page.getByRole('tab', { name: 'Início' }).click();
    // Waits until the mention has been counted, so that it is dealt with before the next setting
    // replaces this one.
    await counted();
  }
  await store(ana, 'app.vorla.notify', {});
  await send(bia, muted.roomId, `oi @${nick(ana)}`);
  await expect(bell(page)).toHaveAccessibleName('Caixa de entrada, 4 novos');
  // Four mentions have reached the bell by now, so the empty log means silence and not a late
  // sync.
  expect(heard).toEqual([]);

  await send(bia, roomId, 'bom dia');
  await expect.poll(() => heard).toEqual(['clique 0.2']);
  await mention(roomId);
  await expect.poll(() => heard).toEqual(['clique 0.2', 'assovio 0.5']);
  await productApi(net(), bia).requestFriend(ana.userId);
  await bell(page).click();
  await expect.poll(() => heard).toEqual(['clique 0.2', 'assovio 0.5', 'plim 0.5']);

  const { room_id: group } = await matrix(bia, 'POST', '/createRoom', { invite: [ana.userId] });
  await expect.poll(() => heard).toEqual(['clique 0.2', 'assovio 0.5', 'plim 0.5', 'plim 0.5']);
  await matrix(ana, 'POST', path`/join/${group}`);
  // A rule for the room silences ordinary messages there. Matrix looks at override and content
  // rules before room rules, so a mention can still get through.
  await matrix(ana, 'PUT', path`/pushrules/global/room/${group}`, { actions: [] });
  // What comes in the same sync as the entry makes no sound.
  const entered = page.waitForResponse(
    async (reply) => /\/sync/.test(reply.url()) && /oi, gente/.test(await reply.text()),
  );
  await send(bia, group, 'oi, gente');
  await entered;
  await send(bia, group, `oi @${nick(ana)}`);
  await expect.poll(() => heard).toEqual(['clique 0.2', 'assovio 0.5', 'plim 0.5', 'plim 0.5', 'plim 0.5']);
  await matrix(bia, 'PUT', path`/rooms/${group}/send/net.brevantis.call/1`, { action: 'start' });
  // A call rings at full volume although the overall volume is still 50.
  await expect.poll(() => heard.at(-1)).toBe('toque-chamada 1');
});

test('an own sound is uploaded, heard on another device, and removed', async ({ browser }) => {
  const { ana, bia, roomId } = await together();
  const page = await startAs(browser, ana);
  const upload = async (name: string, mimeType: string, buffer: Buffer) => {
    await button(page, /^Som de Menção/).click();
    // Listening starts before the press that opens the chooser, as the event could otherwise pass
    // unseen.
    const choosing = page.waitForEvent('filechooser');
    await page.getByRole('dialog', { name: 'Som de menção' }).getByRole('button', { name: 'Enviar um som' }).click();
    await (await choosing).setFiles({ name, mimeType, buffer });
  };
  await setting(page, 'Sons');
  await upload('longo.wav', 'audio/wav', Buffer.from(soundWav('espera')));
  await expect(page.getByRole('alert')).toHaveText('O som pode ter até 6 segundos.');
  // The ending in capitals is accepted too, and the sound is then shown by its name without it.
  await upload('Latido.WAV', 'audio/wav', BARK);
  await button(page, 'Som de Menção: Latido. Trocar').waitFor();

  const second = await startAs(browser, await otherDevice(ana));
  const heard = await listenTo(second);
  await setting(second, 'Sons');
  // The other device has to know the sound before the mention comes, or it could not play it.
  await button(second, 'Ouvir Latido').waitFor();
  await send(bia, roomId, `oi @${nick(ana)}`);
  await expect.poll(() => heard).toEqual(['latido 0.7']);
  await button(page, 'Remover Latido').click();
  // When the chosen sound is removed, mentions fall back to the built-in one, on the other device
  // as well.
  await button(second, 'Som de Menção: Assovio. Trocar').waitFor();
});

test('quick changes of the settings are all kept, and one that fails says so', async ({ browser }) => {
  const ana = await adult('ana');
  const page = await startAs(browser, ana);
  await toMenu(page);
  await button(page, 'Notificações').click();
  // The gate keeps saves waiting while the user goes on pressing, so that later changes pile up
  // behind an unfinished one.
  const { promise: gate, resolve: open } = Promise.withResolvers<void>();
  let saves = 0;
  await page.route('**/account_data/app.vorla.notify', async (route) => {
    if (route.request().method() !== 'PUT') return route.continue();
    saves += 1;
    // Settled before the wait, because the counter may have moved on by the time the gate opens.
    // Only the second save is lost.
    const isLost = saves === 2;
    await gate;
    await (isLost ? route.abort() : route.continue());
  });
  for (const name of ['Menções', 'Eventos', 'Convites', 'Silenciar todo dia']) await toggle(page, name).click();
  await button(page, 'Das: 30 minutos depois').click();
  await expect(toggle(page, 'Eventos')).not.toBeChecked();
  open();
  // The lost change, 'Eventos', is on again, while those made before and after it are kept. The
  // start at 1350 minutes is 22:30, half an hour after 22:00.
  await expect
    .poll(() => stored(ana, 'app.vorla.notify'))
    .toMatchObject({ kinds: { mention: false, event: true, invite: false }, quiet: { on: true, from: 1350 } });
  await expect(page.getByRole('alert')).toContainText('Não deu para salvar: sem conexão');
  await expect(toggle(page, 'Eventos')).toBeChecked();

  await button(page, 'Tocar som: ligado. Abrir Sons').click();
  await button(page, /^Preset Discreto/).click();
  await button(page, 'Volume geral: mais').click();
  await toggle(page, 'Tocar sons').click();
  // Switching sounds off shows in both records. The one with the sounds is read just once after
  // this poll, so it has to be saved by the time the other one is.
  await expect.poll(() => stored(ana, 'app.vorla.notify')).toMatchObject({ sound: false });
  expect(await stored(ana, 'app.vorla.sounds')).toMatchObject({
    on: false,
    volume: 80,
    events: { dm: { sound: 'suave' } },
  });
});

test('a reminder that is cancelled while another one goes waits for its turn', async ({ browser }) => {
  const ana = await adult('ana');
  // An hour ahead, so that neither reminder comes due during the test.
  const at = Date.now() + 3_600_000;
  for (const text of ['um', 'dois']) await productApi(net(), ana).createReminder({ at, text, room_id: '' });
  const page = await startAs(browser, ana);
  await setting(page, 'Lembretes e agendadas');
  // The promise's own `resolve` serves as the route handler: it hands the request to the test and
  // leaves it hanging until `continue` is called. It takes one request only, so the second
  // cancellation goes straight through.
  const { promise: going, resolve: hold } = Promise.withResolvers<Route>();
  await page.route('**/v1/reminders/*', hold, { times: 1 });
  await button(page, 'Cancelar: um').click();
  // While the first cancellation is under way the other button can't be pressed; the later click
  // waits by itself until it can.
  await expect(button(page, 'Cancelar: dois')).toBeDisabled();
  await (await going).continue();
  await button(page, 'Cancelar: dois').click();
  await expect(page.getByText('Nada marcado.')).toBeVisible();
});
