/*
 * Follows notifications from the event that causes them to what the phone shows. An event sent to
 * the homeserver goes through the `push` callback of `startServers` into the task that the push
 * module registered, and the outcome is read from `phone`, the state that the mocks and the cases
 * share. A case usually opens the app, waits until a change has reached `phone.file`, restarts the
 * script and only then sends. `words` empties the list it reads, so each check covers what came
 * since the last one.
 */
import { createElement } from 'react';
import { act, create, type ReactTestRenderer } from 'react-test-renderer';
import { afterAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { addBridge } from '../../../server/demo/links';
import { startServers } from '../../../server/start';
import { ask, channel, type Person, person, productApi } from '../../../server/testing';
import { ApiError, ProductApi } from '../../api/ProductApi';
import { navActions, type Place } from '../../app/navigation';
import { HOUR, MINUTE } from '../../base/calendar';
import type { Json } from '../../base/json';
import type { LocalNotification } from '../../platform/notifications';
import { ChatSession } from '../../session/ChatSession';
import { localpart } from '../../text/nick';
import { buildInbox } from '../inboxItems';
import type { NotifyPrefs } from '../prefs';

// The real push module between real sessions and both servers; only the thin layer over the device is a fake.

const blankPhone = () => ({
  token: crypto.randomUUID() as string,
  permission: { granted: true, canAskAgain: true },
  isInFront: false,
  creds: null as Person | null,
  file: undefined as string | undefined,
  shown: [] as LocalNotification[],
  alarms: new Map<string, LocalNotification>(),
  tapped: null as Json | null,
  hasTask: false,
  /** The events whose pushes have been handled. */
  handled: [] as unknown[],
  // Does nothing until the push module registers its own. A push that arrives before that still
  // counts as handled.
  task: async (_push: { data: unknown; error?: unknown }) => {},
  newToken: (_token: string) => {},
  arrive: (_data: Json): unknown => undefined,
});
/**
 * The mocks look this variable up at each call, so a new object put here is a new phone for
 * modules that are already loaded, too.
 */
let phone = blankPhone();
beforeEach(() => {
  phone = blankPhone();
});

vi.mock('../../account/services/credentials', () => ({ loadCreds: async () => phone.creds }));
vi.mock('../../platform/foreground', () => ({ inForeground: () => phone.isInFront, onForeground: () => () => {} }));
// Vitest moves `vi.mock` above the imports, so this factory may run before `phone` has a value.
// That is why `phone` is read only inside the functions.
vi.mock('../../platform/notifications', () => {
  const set = (change: Partial<typeof phone>) => void Object.assign(phone, change);
  return {
    device: { isPhysical: true, name: null, model: 'Modelo' },
    setChannel: async () => {},
    readPermission: async () => phone.permission,
    // Asking always ends in a refusal, so a case that needs the permission must start with it
    // granted.
    requestPermission: async () => set({ permission: { granted: false, canAskAgain: false } }),
    // A notice with a time waits in `alarms`, where the same id replaces the older one. One
    // without goes to `shown`, a plain list, so announcing something twice leaves two entries that
    // a check can catch.
    show: async (notice: LocalNotification) =>
      notice.at ? phone.alarms.set(notice.id, notice) : phone.shown.push(notice),
    scheduled: async () => [...phone.alarms.values()],
    cancel: async (id: string) => phone.alarms.delete(id),
    cancelAll: async () => phone.alarms.clear(),
    dismiss: async (id: string) => set({ shown: phone.shown.filter((notice) => notice.id !== id) }),
    dismissAll: async () => set({ shown: [] }),
    onArrival: (arrive: never) => set({ arrive }),
    lastTap: () => phone.tapped,
    forgetTap: () => set({ tapped: null }),
    // No later taps come from this fake; cases set `phone.tapped`, which `lastTap` reports.
    onTap: () => () => {},
    pushToken: async () => phone.token,
    onPushToken: (newToken: never) => set({ newToken }),
    definePushTask: (_: string, task: never) => set({ task }),
    registerTask: async () => set({ hasTask: true }),
    unregisterTask: async () => set({ hasTask: false }),
    documents: {
      read: () => phone.file,
      write: async (_: string, file: string) => set({ file }),
      remove: async () => set({ file: undefined }),
    },
  };
});

const running = await startServers({
  async push({ pushkey }, data) {
    // A token that this phone no longer has, for instance one from an earlier case, never reaches
    // the task.
    if (pushkey !== phone.token) return 'gone';
    await phone.task({ data: { data: { dataString: JSON.stringify(data) } } });
    // Noted only after the task has finished, so whoever waits for the id here finds its
    // notification already in `shown`.
    phone.handled.push(data.event_id);
    return 'sent';
  },
});
const net = { url: running.url, api: running.url };
afterAll(running.stop);

/**
 * Rejects after 30 seconds, which fails the case; what must not happen can't be awaited with it.
 */
const until = (check: () => unknown) => vi.waitUntil(check, { timeout: 30_000, interval: 20 });
/**
 * Takes the notices out of the list, so a second call tells only of newer ones.
 */
const words = () => phone.shown.splice(0).map(({ title, body }) => `${title} | ${body}`);
const pushers = async (who: Person) =>
  ((await ask(who, 'GET', '/pushers')).pushers as Json[]).map((one) => one.pushkey);

/** Restarts the app: the memory of the run before is gone, only its files are left. */
function startScript() {
  // Affects later imports only. A `push` object from before keeps its own module state, with its
  // own cached mirror, and the session made from the import at the top goes on working.
  vi.resetModules();
  return import('./push');
}

async function openApp(who: Person) {
  phone.creds = who;
  const push = await startScript();
  const session = new ChatSession(who);
  // Registered before `start`, so that the session is stopped even when starting it fails.
  onTestFinished(() => session.stop());
  await session.start();
  await until(() => session.prepared);
  const api = productApi(net, who);
  await push.enablePush(session, api);
  return { push, session, api };
}

/** Sends an event and waits until its push was handled. */
async function send(by: Person, roomId: string, body: string, type = 'm.room.message', isPushed = true) {
  const content = { msgtype: 'm.text', body };
  // The random transaction id makes each call a new event; the homeserver would take a repeated
  // one for a resend.
  const { event_id } = await ask(by, 'PUT', `/rooms/${roomId}/send/${type}/${crypto.randomUUID()}`, content);
  // For an event that the homeserver doesn't push, `isPushed` must be false, or this wait runs
  // into its timeout.
  if (isPushed) await until(() => phone.handled.includes(event_id));
  return event_id;
}

async function twoPeople() {
  const [ana, bia] = await Promise.all([person(net, 'ana'), person(net, 'bia')]);
  const { roomId, name } = await channel(net, bia);
  await ask(ana, 'POST', `/join/${roomId}`, {});
  return { ana, bia, roomId, name, me: localpart(ana.userId), her: localpart(bia.userId) };
}

it('tells a closed app of a mention in the words of each preview, and not again when it opens', async () => {
  const { ana, bia, roomId, name, me, her } = await twoPeople();
  // In a single room, anybody can take any name.
  const asService = { membership: 'join', displayname: 'NickServ' };
  // The expected words still name bia by the localpart of her user id, so this name must not get
  // into them.
  await ask(bia, 'PUT', `/rooms/${roomId}/state/m.room.member/${bia.userId}`, asService);
  const { push, session } = await openApp(ana);
  const previews: [NotifyPrefs['preview'], string][] = [
    ['none', 'Vorla | Nova notificação'],
    ['name', `${her} mencionou você em #${name} | Nova mensagem`],
    ['full', `${her} mencionou você em #${name} | oi ${me}`],
  ];
  for (const [preview, expected] of previews) {
    await session.setNotifyPrefs((prefs) => ({ ...prefs, preview }));
    push.mirrorSession(session);
    // The file is written after `mirrorSession` returns. Without this wait, the restarted script
    // could read the preview of the round before.
    await until(() => phone.file?.includes(`"preview":"${preview}"`));
    await startScript();
    // This one is pushed as well, but mentions nobody: the check below allows a single notice, the
    // one for the mention.
    await send(bia, roomId, 'para ninguém');
    // The IRC colour codes must be gone from the text: the full preview shows plain `oi`.
    const event_id = await send(bia, roomId, `\x0304oi\x03 ${me}`);
    // The same event once more, this time with its fields directly in `data`. It must not add a
    // second notice.
    await phone.task({ data: { event_id, room_id: roomId } });
    expect(phone.shown).toMatchObject([
      { data: { kind: 'mention', roomId, eventId: event_id }, channel: { id: 'mensagens' } },
    ]);
    expect(words()).toEqual([expected]);
  }
  const nuvem = { rede: 'sul', rede_nome: 'Rede Sul', nick: 'nuvem' };
  const bridge = addBridge(running, roomId);
  const bridged = bridge(nuvem, `oi ${me}`);
  await until(() => phone.handled.includes(bridged.event_id));
  expect(words()).toEqual([`nuvem mencionou você em #${name} | oi ${me}`]);
  // The id is made of the bridge's `rede` and `nick`. The homeserver still pushes the message, as
  // the wait below shows, so it is the phone that keeps quiet.
  await session.setBlocked('irc:sul:nuvem', true);
  push.mirrorSession(session);
  await until(() => phone.file?.includes('irc:sul:nuvem'));
  await startScript();
  const unwanted = bridge(nuvem, `oi de novo, ${me}`);
  await until(() => phone.handled.includes(unwanted.event_id));
  expect(words()).toEqual([]);
  // The app opens in the process that the push has started.
  const opened = await import('./push');
  await opened.notifyInbox(session, await session.inbox());
  expect(words()).toEqual([]);
});

it('shows no text of an encrypted talk, and nothing of a muted room', async () => {
  const { ana, bia, roomId, me, her } = await twoPeople();
  const initial_state = [{ type: 'm.room.encryption', content: { algorithm: 'm.megolm.v1.aes-sha2' } }];
  const talk = `${(await ask(bia, 'POST', '/createRoom', { invite: [ana.userId], name: 'Nós', initial_state })).room_id}`;
  await ask(ana, 'POST', `/join/${talk}`, {});
  const { push, session } = await openApp(ana);
  await session.setNotify(roomId, 'mentions');
  push.mirrorSession(session);
  await until(() => phone.file?.includes('"mentions"'));
  await startScript();
  // The homeserver pushes only mentions of such a room, so one that can't be fetched is announced too.
  await phone.task({ data: { event_id: '$perdida', room_id: roomId } });
  expect(phone.shown.splice(0)).toMatchObject([{ data: { kind: 'mention' } }]);

  await session.setNotify(roomId, 'mute');
  push.mirrorSession(session);
  await until(() => phone.file?.includes('"mute"'));
  await startScript();

  // The homeserver pushes nothing from a muted room, so there is no handling to wait for.
  const muted = await send(bia, roomId, `oi ${me}`, 'm.room.message', false);
  await send(bia, talk, 'segredo', 'm.room.encrypted');
  // A readable message in an encrypted room gets the same words as an encrypted one: its text must
  // not show either.
  await send(bia, talk, 'segredo');
  // Checked after two later pushes were handled, which gave a push of the muted message time to
  // turn up.
  expect(phone.handled).not.toContain(muted);
  // Hands the muted event to the task directly, so that the phone's own rule is tested and not
  // just the homeserver's.
  await phone.task({ data: { event_id: muted, room_id: roomId } });
  expect(words()).toEqual(Array(2).fill(`${her} · Nós | Mensagem cifrada`));
});

it('tells of a message in either of two conversations with one person, of which the list shows one', async () => {
  const { ana, bia, her } = await twoPeople();
  const talk = { invite: [ana.userId], is_direct: true };
  const made = await Promise.all([1, 2].map(() => ask(bia, 'POST', '/createRoom', talk)));
  const rooms = made.map(({ room_id }) => `${room_id}`);
  for (const id of rooms) await ask(ana, 'POST', `/join/${id}`, {});
  const { push, session } = await openApp(ana);
  push.mirrorSession(session);
  await until(() => phone.file?.includes(rooms[0]!));
  await startScript();
  for (const id of rooms) await send(bia, id, 'oi');
  // The titles carry no room name, so both rooms count as conversations with her, not as channels.
  expect(words()).toEqual(Array(2).fill(`${her} | oi`));
});

it('tells of an invitation, a friend request and a reminder, each once, until signed out from elsewhere', async () => {
  const { ana, bia, roomId, her } = await twoPeople();
  const { session, api } = await openApp(ana);
  // Valid JSON in which the fields have the wrong types. The script must start with it and still
  // announce what follows.
  phone.file = '{"shown":7,"dm":{},"rooms":[1],"levels":null,"prefs":"x","alarms":{"a":"b"},"pusher":3}';
  const push = await startScript();
  // None of these names an event that can be read. The task must neither throw nor show anything,
  // or the counts below would be off.
  for (const data of [null, 'x', [], { event_id: 3 }, { data: { dataString: '{' } }]) await phone.task({ data });

  await ask(bia, 'POST', '/createRoom', { invite: [ana.userId], is_direct: true });
  // Waiting for each notice before causing the next fixes the order in which `words` lists them.
  await until(() => phone.shown.length === 1);
  expect(phone.shown[0]!.data).not.toHaveProperty('roomId');
  await productApi(net, bia).requestFriend(ana.userId);
  await until(() => phone.shown.length === 2);
  // Due at time 0, so at once. The title is cut to 120 characters: 10 for `Lembrete: `, 109
  // letters and the ellipsis.
  running.product.account(ana.userId).reminders.push({ id: 'r', at: 0, text: 'a'.repeat(900), room_id: roomId });
  await until(() => phone.shown.length === 3);
  expect(words()).toEqual([
    'Vorla | Nova notificação',
    `${her} quer ser seu amigo | `,
    `Lembrete: ${'a'.repeat(109)}… | `,
  ]);

  await session.refreshFriends(api);
  const items = await session.inbox(api);
  // Makes sure that all three are in the inbox; with an empty one, the silence checked next would
  // prove nothing.
  expect(items.map(({ kind }) => kind).sort()).toEqual(['app', 'contact', 'friend']);
  await push.notifyInbox(session, items);
  expect(words()).toEqual([]);

  session.stop();
  // Ends the session at the homeserver only: `phone.creds` is still set when the next push comes.
  await ask(ana, 'POST', '/logout', {});
  await phone.task({ data: { type: 'app.vorla.app', content: { notice_id: 'n', title: 'num celular perdido' } } });
  expect(words()).toEqual([]);
});

it('keeps an alarm for each event, and lets the inbox announce only those that had none', async () => {
  const { ana, roomId } = await twoPeople();
  const { push, session } = await openApp(ana);
  const itemsAt = (starts: number, ids = ['$a']) =>
    buildInbox({
      now: Date.now(),
      events: ids.map((id) => ({ roomId, roomName: 'c', event: { id, title: id, starts } })),
    });
  const first = Date.now() + HOUR;
  // The device is slow, and its clock is what an alarm goes off by.
  session.clockAhead = 10 * MINUTE;
  // The server's clock is 10 minutes ahead, so an event at `first` by that clock begins when the
  // device shows 10 minutes less.
  const rings = first - 10 * MINUTE;
  for (const [starts, at] of [
    [first, rings],
    [first + 30_000, rings],
    [first + 60_000, rings + 60_000],
  ] as const) {
    // A shift of 30 seconds is under a minute, so the alarm already set stands and keeps its time.
    // At 60 seconds it no longer is, and the alarm is replaced by one a minute later.
    await push.scheduleEvents(session, itemsAt(starts));
    expect([...phone.alarms.values()]).toMatchObject([{ at, title: '$a · #c', body: 'Começando agora' }]);
  }
  // An alarm that is still to come and has no event any more is cancelled.
  await push.scheduleEvents(session, []);
  expect(phone.alarms.size).toBe(0);

  await push.scheduleEvents(session, itemsAt(first));
  await until(() => phone.file?.includes('event:$a'));
  // Without fake timers this changes only the date, so waits go on in real time. The alarm of `$a`
  // is now overdue: `notifyInbox` takes it as announced, while `$b`, which never had an alarm,
  // gets its notice.
  vi.setSystemTime(first + 1000);
  onTestFinished(() => void vi.useRealTimers());
  const later = await startScript();
  await later.notifyInbox(session, itemsAt(first, ['$a', '$b']));
  expect(words()).toEqual(['$b · #c | acontecendo agora']);
});

it('follows the tap that opened the app to its room or to the inbox, once', async () => {
  const { session, api } = await openApp(await person(net));
  // Imported only after `openApp` has reset the modules, so that the hook works with the same push
  // module.
  const { usePush } = await import('./usePush');
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const inbox = { tab: 'inicio', stack: [{ k: 'inbox' }] };
  for (const [tap, expected] of [
    [
      { kind: 'mention', roomId: '!r' },
      { tab: 'canais', stack: [{ k: 'room', id: '!r' }] },
    ],
    [
      { kind: 'event', roomId: '!r', eventId: '$anuncio' },
      { tab: 'canais', stack: [{ k: 'room', id: '!r' }] },
    ],
    [{ kind: 'contact', roomId: '!r' }, inbox],
    [{ kind: 'app' }, inbox],
    [undefined, { tab: 'canais', stack: [] }],
  ]) {
    // The last round sets no tap. It would still open the inbox if the tap before it had not been
    // forgotten.
    if (tap) phone.tapped = tap;
    let place: Place = { tab: 'canais', stack: [] };
    const nav = navActions((change) => {
      place = change(place);
    });
    let screen!: ReactTestRenderer;
    await act(async () => {
      // The hook is rendered as if it were a component, so the props are its one argument.
      screen = create(createElement(usePush as never, { session, api, nav }));
    });
    await act(async () => screen.unmount());
    expect(place).toEqual(expected);
  }
});

it('keeps quiet about the open room, and shows a call for as long as it rings', async () => {
  const push = await startScript();
  const call = { title: 'bia está chamando', body: 'Chamada de voz', roomId: '!r' };
  await push.showCallNotice(call);
  expect(phone.shown).toMatchObject([{ id: 'call', sticky: true, channel: { id: 'vorla-chamada' } }]);
  // `showCallNotice` runs up to its first wait, then the ring ends. The notice is posted after
  // that, and must be taken away again by the call that posted it.
  await Promise.all([push.showCallNotice(call), push.closeCallNotice()]);
  phone.isInFront = true;
  // With the app in front, no notice is posted at all.
  await push.showCallNotice(call);
  expect(phone.shown).toEqual([]);

  push.setActiveRoom('!r');
  expect(['!r', '!s'].map((roomId) => phone.arrive({ kind: 'dm', roomId }))).toEqual([
    { show: false, sound: false },
    { show: true, sound: false },
  ]);
});

it('registers each new token in place of the old one, at the second try too, and none without permission', async () => {
  const { ana, bia } = await twoPeople();
  const { api } = await openApp(ana);
  expect(await pushers(ana)).toEqual([phone.token]);
  const devices = () => running.product.account(ana.userId).pushDevices.map(({ pushkey }) => pushkey);
  vi.spyOn(api, 'pushConfig').mockRejectedValueOnce(new ApiError(403, {}));
  phone.newToken('sem configuração');
  // `devices` reads the product server and `pushers` the homeserver. Here the configuration is
  // refused once, yet the product server must end up with the new token alone.
  await until(() => devices().join() === 'sem configuração');
  const register = vi.spyOn(api, 'pushRegister').mockRejectedValue(new ApiError(403, {}));
  phone.newToken('recusado');
  // The other way round: the product server refuses each registration, and the homeserver must
  // still get the token.
  await until(async () => (await pushers(ana)).join() === 'recusado');
  register.mockRestore();
  // A failed connection, unlike a refusal, is simulated just once, so the registration has to be
  // tried again to get through.
  vi.spyOn(api, 'pushRegister').mockRejectedValueOnce(new TypeError('fetch failed'));
  phone.token = 'novo';
  phone.newToken('novo');
  await until(() => devices().join() === 'novo');
  expect(await pushers(ana)).toEqual(['novo']);

  // The permission may still be asked for, but the fake refuses it: no task and no pusher may come
  // of that.
  phone = { ...blankPhone(), permission: { granted: false, canAskAgain: true } };
  const { push } = await openApp(bia);
  expect([await push.notifPermission(), phone.hasTask, await pushers(bia)]).toEqual(['denied', false, []]);
});

it('leaves nothing behind at sign-out, with the servers gone and whatever comes late', async () => {
  const { ana, bia, roomId, me } = await twoPeople();
  const { push, session } = await openApp(ana);
  push.mirrorSession(session);
  await send(bia, roomId, `oi ${me}`);
  vi.spyOn(session.client, 'removePusher').mockRejectedValue(new TypeError('fetch failed'));
  // The last argument stands for a request that never settles, so signing out must not wait for
  // the product server without end.
  await push.disablePush(
    session,
    new ProductApi(
      net.api,
      () => ana.accessToken,
      () => new Promise(() => {}),
    ),
  );

  push.mirrorSession(session);
  phone.newToken('tarde');
  // The pusher could not be removed, so this mention still reaches the task, which must stay
  // silent.
  await send(bia, roomId, `oi de novo, ${me}`);
  await push.notifyInbox(session, await session.inbox());
  expect(phone).toMatchObject({ file: undefined, shown: [], hasTask: false });
  // The old token is still registered because its removal failed; `tarde`, which came after the
  // sign-out, must not have been added.
  expect(await pushers(ana)).toEqual([phone.token]);
});
