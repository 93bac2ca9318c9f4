// End-to-end test of the phone's build: the whole app from its entry point, with stand-ins (fakes) for the device's
// modules, against the demo's servers.
import 'fake-indexeddb/auto';
import { registerRootComponent } from 'expo';
import { createElement } from 'react';
import type { ReactTestInstance, ReactTestRendererNode } from 'react-test-renderer';
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest';
import { fillDemo } from '../../server/demo';
import { openNeighbours } from '../../server/demo/partners';
import { DEMO_ACCOUNTS } from '../../server/demo/people';
import { startServers } from '../../server/start';
import { ask, person } from '../../server/testing';
import { secrets } from '../platform/standIns/android.testing';
import { DOCUMENTS, files } from '../platform/standIns/disk.testing';
import { tray } from '../platform/standIns/notifications.testing';
import { picker } from '../platform/standIns/pictures.testing';
import { draw, settle, system } from '../platform/standIns/system.testing';
import { storyGroups } from '../social/posts';
import { localpart } from '../text/nick';
import type { AppContext, RouteEntry } from './context';

// Takes the browser's encryption engine: the hidden web view in which a phone encrypts has a test of its own.
vi.mock('../platform/cryptoEngine', async (real) => ({
  ...(await real<object>()),
  loadEngine: (await import('../platform/cryptoEngine.web')).loadEngine,
}));

// Three minutes, to leave room for several waits of up to one minute each in `until`.
vi.setConfig({ testTimeout: 180_000 });

const servers = await startServers({
  push: async ({ pushkey }, data) => (pushkey === tray.token ? tray.push(data).then(() => 'sent') : 'gone'),
});
afterAll(servers.stop);
// The demo without its friends who answer: they need the Matrix library's own crypto package.
afterAll(await openNeighbours(servers.product));
await fillDemo(servers);

// These stubs must come before the import of the entry point below, because app modules read such
// values while they load, as `AparelhoFp` does with its key.
vi.stubEnv('EXPO_PUBLIC_HOMESERVER', servers.url);
vi.stubEnv('EXPO_PUBLIC_PRODUCT_API', servers.url);
vi.stubEnv('EXPO_PUBLIC_IDENTIFICATION_KEY', 'chave');
vi.stubGlobal('requestAnimationFrame', setTimeout);
vi.stubGlobal('cancelAnimationFrame', clearTimeout);
system.modules.VorlaAparelho = { getVisitorData: async () => ({ visitor_id: 'aparelho-de-teste' }) };
// Imitates an engine without these two functions. They are deleted before the app loads, so app
// code that relies on them without supplying them fails here.
Reflect.deleteProperty(Array.prototype, 'toSorted');
Reflect.deleteProperty(Promise, 'withResolvers');
// Loading the entry point registers the root component with a mocked `registerRootComponent`, and
// the next line takes the component from that call.
await import('../../index');
const [App] = vi.mocked(registerRootComponent).mock.lastCall!;
/**
 * Imported dynamically because a static import would be hoisted above the stubs and load app
 * modules too early.
 */
const { ROUTES, TABS } = await import('./areas');

/** React logs there what a screen throws, and the stand-ins what a phone would complain of. */
const complaints = vi.spyOn(console, 'error');
// `void` matters: `mockClear` returns the mock, and Vitest would call a function returned from
// `beforeEach` as a cleanup.
beforeEach(() => void complaints.mockClear());
// Fails a test after which an error was logged, except for three known kinds of noise.
afterEach(() =>
  expect(complaints.mock.calls.filter(([first]) => !/deprecated|act\(|refresh token/.test(first))).toEqual([]),
);

/**
 * Repeats the check every 20 ms until it gives something truthy and resolves to that value, so
 * callers can use the found node or room directly.
 */
const until = <T>(check: () => T) => vi.waitUntil(check, { timeout: 60_000, interval: 20 });

const wordsOf = (node: ReactTestInstance | string): string =>
  typeof node === 'string' ? node : node.children.map(wordsOf).join('');

/** The strings outside a `Text`: React Native throws at them on a phone, but not in this renderer. */
const bareWords = (node: ReactTestRendererNode): string[] =>
  typeof node === 'string' ? [node] : node.type === 'Text' ? [] : (node.children ?? []).flatMap(bareWords);

/**
 * Signs in through the screens as a user would, then returns the app context with helpers bound to
 * this drawing. The servers are shared, so what one test changes there remains for the next.
 */
async function signedIn() {
  const screen = await draw(createElement(App));
  // Matches by the start of the accessible name, or of the visible words if there is no label. Of
  // several matches it takes the last in the tree.
  const view = (type: string, name: string) =>
    until(() =>
      screen.root
        .findAll((node) => node.type === type && (node.props['aria-label'] ?? wordsOf(node)).startsWith(name))
        .at(-1),
    );
  const press = async (name: string) => settle((await view('Pressable', name)).props.onPress);
  async function write(name: string, text: string) {
    const { onChangeText } = (await view('TextInput', name)).props;
    await settle(() => onChangeText(text));
  }
  const shows = (text: string) => until(() => wordsOf(screen.root).includes(text));

  const { nick, password } = DEMO_ACCOUNTS[0]!;
  await press('Já tenho conta');
  await write('Apelido', nick);
  await write('Senha', password);
  // The field is looked up again after typing, so the handler comes from the latest render and
  // knows the password.
  await settle((await view('TextInput', 'Senha')).props.onSubmitEditing);
  // The context is not exported, so it is taken from the props of the first element that was given
  // an `app` with navigation.
  const holder = await until(() => screen.root.findAll(({ props }) => props.app?.nav)[0]);
  const app: AppContext = holder.props.app;
  // Rooms arrive after sign-in, hence the wait.
  const { id: roomId } = await until(() => app.session.rooms().find(({ name }) => name.endsWith('pedal')));
  return { screen, app, roomId, view, press, write, shows };
}

it('draws every tab and screen, and leaves each by the back key', async () => {
  const { screen, app, roomId } = await signedIn();
  const { session, api, nav } = app;
  const posts = await api.feed();
  const { id: lineId } = await until(() => session.timeline(roomId).at(-1));
  // One set of parameters for all routes. Each screen picks what it needs, which is why the entry
  // is cast to `RouteEntry` below.
  const about = { id: roomId, roomId, lineId, room: roomId, userId: session.userId, mode: 'story', post: posts[0] };
  const story = { groups: storyGroups(await api.feed('story'), session.userId, Date.now()), start: 0 };

  // Fetches the screen's code before opening it, waits until no loading indicator is left, and
  // only then inspects what was drawn.
  async function drawn({ fetch }: { fetch(): Promise<unknown> }, open: () => void) {
    await fetch();
    await settle(open);
    await until(() => !screen.root.findAllByProps({ role: 'progressbar', 'aria-label': 'Carregando…' }).length);
    expect([screen.toJSON()!].flat().flatMap(bareWords)).toEqual([]);
    // Android would never show more of a text than one line.
    expect(screen.root.findAllByProps({ rows: 1 })).toEqual([]);
  }
  for (const [key, { Screen }] of Object.entries(TABS)) await drawn(Screen, () => nav.tab(key as never));
  for (const [k, Screen] of Object.entries(ROUTES)) {
    await drawn(Screen, () => nav.push({ k, ...about, ...story } as RouteEntry));
    // After the back key no element with this route's `k` may remain, so the next screen does not
    // open on top of it.
    await settle(() => system.emit('hardwareBackPress'));
    expect(screen.root.findAllByProps({ k })).toEqual([]);
  }
});

it('tells of a mention while it is put away, opens the room at a tap, and leaves nothing at sign-out', async () => {
  const { app, roomId, press, write, shows } = await signedIn();
  const account = servers.product.account(app.session.userId);
  const isThisPhone = ({ pushkey }: { pushkey: string }) => pushkey === tray.token;
  // The phone has to be registered in two places: as a pusher on the homeserver and as a push
  // device of the product account.
  await until(async () => (await app.session.client.getPushers()).pushers.some(isThisPhone));
  expect(account.pushDevices.some(isThisPhone)).toBe(true);
  await until(() => files.has(`${DOCUMENTS}vorla-aparelho.json`));

  // The app goes to the background before the message is sent, since the notice is expected while
  // it is put away.
  system.become('background');
  const bia = await person(servers, 'bia');
  await ask(bia, 'POST', `/join/${roomId}`, {});
  await ask(bia, 'PUT', `/rooms/${roomId}/send/m.room.message/1`, { msgtype: 'm.text', body: 'marina, vem pedalar?' });
  const notice = await until(() =>
    [...tray.shown.values()].find(({ content }) => content.title.endsWith('você em #pedal')),
  );
  expect(tray.channels.get(notice.trigger.channelId)).not.toHaveProperty('sound');

  system.become('active');
  await settle(() => tray.tap(notice.identifier));
  await shows('marina, vem pedalar?');
  await write('Mensagem', 'já vou');
  await press('Enviar');
  // Read back through the other person's account, which proves that the message reached the server
  // and not just this screen.
  await until(async () => JSON.stringify(await ask(bia, 'GET', `/rooms/${roomId}/messages?dir=b`)).includes('já vou'));
  // The last part of the path is a Matrix transaction id. Reusing `1` would count as a repeat of
  // the first message, so this one takes `2`.
  await ask(bia, 'PUT', `/rooms/${roomId}/send/m.room.message/2`, { msgtype: 'm.text', body: 'até já' });
  await until(() => system.asked.includes(`say ${localpart(bia.userId)}: até já`));

  await app.onLogout();
  await shows('Já tenho conta');
  // Sign-out has to clear both sides: the registration on the server and the notices, shown or
  // waiting, on the phone.
  expect([account.pushDevices.some(isThisPhone), tray.shown.size, tray.waiting.size]).toEqual([false, 0, 0]);
  expect(secrets.has('bv.session')).toBe(false);
});

it('attaches to a topic a picture that was chosen as a file', async () => {
  const { app, roomId, press, view } = await signedIn();
  await settle(() => app.nav.push({ k: 'forum', roomId }));
  await press('Novo tópico');
  // The bytes are nine zeros, so only the name and the type say that this is a picture.
  picker.choice = { name: 'mapa.png', mimeType: 'image/png', bytes: new Uint8Array(9) };
  await press('Anexar arquivo');
  // `view` resolves only once the button exists, so this wait is the assertion.
  await view('Pressable', 'Remover');
});
