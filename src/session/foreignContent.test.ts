/*
 * Checks that a chat session survives content that broken clients have written. `STATE`, `DATA`
 * and `SENT` hold well-formed samples, from which `damaged` makes the spoilt versions. The first
 * test puts room state and account data straight into a client's store and compares the shape of
 * all that `read` returns with that of the undamaged samples. The second sends damaged events
 * through a homeserver from one account to another, and then looks for an ordinary message to see
 * that the reader's sync still runs.
 */
import * as fc from 'fast-check';
import { MatrixEvent, Room } from 'matrix-js-sdk';
import { expect, it } from 'vitest';
import { record } from '../base/json';
import { damaged, misfit } from '../community/damaged.testing';
import { ChatSession } from './ChatSession';
import { channel, said, say, signInAll, until } from './testing';

const [ME, BIA, ROOM] = ['@ana:x', '@bia:x', '!sala:x'];
/**
 * `read` fills the client's store by hand, so the fixtures do not come from a sync with this
 * address. The user must be `ME`, whose membership the fixtures hold.
 */
const creds = { baseUrl: 'http://localhost:1', userId: ME, accessToken: 'token', deviceId: 'A' };

/** State of a channel as a good client writes it, by type and state key. */
const STATE: Record<string, object> = {
  'm.room.create': { creator: BIA, room_version: '11', additional_creators: [BIA] },
  [`m.room.member ${ME}`]: { membership: 'join', displayname: 'Ana', is_direct: true },
  [`m.room.member ${BIA}`]: { membership: 'join', displayname: 'Bia', reason: 'oi', avatar_url: 'mxc://x/a' },
  'm.room.canonical_alias': { alias: '#sala:x', alt_aliases: ['#outra:x'] },
  'm.room.name': { name: 'Sala' },
  'm.room.topic': { topic: 'gatos' },
  'm.room.avatar': { url: 'mxc://x/b' },
  'm.room.join_rules': { join_rule: 'public' },
  'm.room.pinned_events': { pinned: ['$1'] },
  'm.room.power_levels': {
    users: { [BIA]: 50 },
    users_default: 0,
    events: { 'm.room.topic': 50 },
    redact: 50,
    kick: 50,
    'net.brevantis.muted_until': { [BIA]: 5 },
  },
  'net.brevantis.channel': {
    system: false,
    registered: true,
    min_age: 13,
    cover: 'mxc://x/c',
    timezone: 'America/Sao_Paulo',
    language: 'pt-BR',
    live: true,
    apps: ['quiz'],
    rules: { items: ['respeito'], version: 1, text: 'oi' },
    welcome: { text: 'oi' },
    forum: { off: false, roles: ['o'], categories: [{ id: 'a', name: 'A' }] },
    social: { forum_in_chat: true },
    owner: BIA,
    registered_at: 5,
  },
  'net.brevantis.global': { block: { reason: 'spam', until: 5 }, locked: {}, expire_days: 30 },
  'net.brevantis.modes': {
    key: 'x',
    limit: 5,
    slow: 5,
    bans: [BIA, '*x*'],
    excepts: ['*'],
    invex: ['*'],
    no_colors: true,
  },
  'net.brevantis.aliases': { aliases: { oi: 'olá, $1' } },
  'net.brevantis.tv': { kind: 'video', id: 'x', title: 'Filme' },
  'net.brevantis.radio': { mount: '/a', title: 'Rádio' },
  'net.brevantis.programacao': { programs: [{ id: 'a', title: 'Jornal', day: 1, start: '20:00', end: '21:00' }] },
};

/** Account data as a good client writes it, by type. */
const DATA: Record<string, object> = {
  'm.direct': { [BIA]: [ROOM] },
  'm.ignored_user_list': { ignored_users: { '@zed:x': {} } },
  'net.brevantis.online': { seen: 5, gaps: [[1, 2]] },
  'net.brevantis.history': { hide_offline: true },
  'net.brevantis.aliases': { list: { oi: { text: 'olá', uses: 1, channels: [ROOM] } }, hidden: ['hua'] },
  'net.brevantis.saved_messages': {
    items: [{ roomId: ROOM, eventId: '$1', sender: BIA, senderName: 'bia', body: 'oi', ts: 5, savedAt: 5 }],
  },
  'net.brevantis.layout': { nick_avatars: true },
  'net.brevantis.theme': { mode: 'claro' },
  'net.brevantis.dm_policy': { ask: true },
  'net.brevantis.friends': { users: [BIA] },
  'net.brevantis.rejoin': { on: true },
  'net.brevantis.verify_notice': { on: true },
  'app.vorla.interests': { ids: ['musica'] },
  'app.vorla.inbox': { seen: 5, done: ['a'], excluidos: ['b'] },
  'app.vorla.notify': { sound: true, preview: 'none' },
  'app.vorla.sounds': {
    on: true,
    volume: 50,
    custom: [{ mxc: 'mxc://x/a', name: 'Apito', type: 'audio/ogg', size: 5 }],
    events: { dm: { on: true, sound: 'plim' } },
  },
  'app.quindaro.write_color': { color: 4, bg: 1 },
  'app.quindaro.call_prefs': { allow: 'friends' },
  'app.quindaro.nudge': { receive: true },
  'app.quindaro.read_receipts': { show: true },
};

/** All that screens read of a session with these fixtures: room state and account data. */
async function read(state: Record<string, unknown>, data: Record<string, unknown>) {
  const session = new ChatSession(creds);
  const { client } = session;
  const events = Object.entries(state).map(([name, content], i) => {
    const [type, state_key = ''] = name.split(' ');
    // The place in the list gives each event its own id and a rising time. With the samples above,
    // `$1` is the member event of `ME`, to which the pinned list and the saved message point.
    return new MatrixEvent({
      type,
      state_key,
      content: record(content),
      sender: BIA,
      room_id: ROOM,
      event_id: `$${i}`,
      origin_server_ts: i,
    });
  });
  const room = new Room(ROOM, client, ME, {});
  // A sync would normally set this. The SDK keeps the user's own membership apart from the member
  // events, so adding those events alone does not make the room a joined one.
  room.updateMyMembership('join');
  // The client looks rooms up in its store, so the reads by `ROOM` below depend on this.
  client.store.storeRoom(room);
  // `addToState` makes the events change the room's current state as well as its timeline. Without
  // it the readers of settings, modes and members would have nothing to read.
  await room.addLiveEvents(events, { addToState: true });
  client.store.storeAccountDataEvents(
    Object.entries(data).map(([type, content]) => new MatrixEvent({ type, content: record(content) })),
  );
  // A reader that throws fails the test as surely as one that returns the wrong shape, so a new
  // reader belongs in this list. `aliasesFor` and `dmMap` are spread into arrays because the test
  // passes the result through JSON, which would turn a Map into an empty object.
  return {
    rooms: session.rooms(),
    lines: session.timeline(ROOM),
    people: session.members(ROOM),
    roles: session.roles(ROOM),
    levels: session.levels(ROOM),
    modes: session.modeFlags(ROOM),
    banned: session.bannedUsers(ROOM),
    rules: session.channelRules(ROOM),
    community: session.community(ROOM),
    social: session.channelSocial(ROOM),
    tv: session.tvSource(ROOM),
    radio: session.radioSource(ROOM),
    programme: session.programacao(ROOM),
    apps: session.installedApps(ROOM),
    pins: session.pinnedIds(ROOM),
    topic: session.topicLines(ROOM),
    expiry: session.expiryInfo(ROOM),
    wait: session.slowWait(ROOM),
    delivery: session.deliveryOf(ROOM),
    mark: session.readMark(ROOM),
    aliases: [...session.aliasesFor(ROOM)],
    direct: [...session.dmMap()],
    blocked: session.blockedUsers(),
    gaps: session.offlineGaps(),
    saved: session.savedMessages(),
    theme: session.themeChoice(),
    friends: session.friends(),
    interests: session.interessesDaConta(),
    inbox: session.inboxState(),
    notify: session.notifyPrefs(),
    sounds: session.soundPrefs(),
    color: session.colored(ROOM, 'oi'),
    contacts: session.contacts(),
    mentions: session.recentMentions(),
    ask: session.askBeforeDm(),
    rejoin: session.autoRejoin(),
    notice: session.verifyNotice(),
    showRead: session.showRead(),
    nudge: session.nudgeReceive(),
    calls: session.callPref(),
  };
}

/**
 * Draws one content for each type independently, so a single run can combine damage in several
 * events. By default `fc.record` requires all its keys: a type is not left out, only its content
 * varies.
 */
const broken = (samples: Record<string, object>) =>
  fc.record(Object.fromEntries(Object.entries(samples).map(([type, sample]) => [type, damaged(sample)])));

it('reads a channel and an account in which broken clients wrote', async () => {
  /** What is not there may be null. */
  const present = (value: unknown) => JSON.parse(JSON.stringify(value, (_, part) => part ?? undefined));
  // The result for the undamaged samples is the model for every run, so a field that they leave
  // empty is not there to compare with. Both sides go through `present`, which drops null fields:
  // `{ a: null, b: 1 }` becomes `{ b: 1 }`. Inside an array a null stays.
  const whole = present(await read(STATE, DATA));
  // Each run builds a new session and room, so damage from one cannot carry over into the next and
  // a failing example can be shrunk on its own.
  await fc.assert(
    fc.asyncProperty(broken(STATE), broken(DATA), async (state, data) => {
      // `misfit` answers with a string, so a failure shows its text and not merely that something
      // differed.
      expect(misfit(present(await read(state, data)), whole)).toBe('');
    }),
    { numRuns: 200 },
  );
});

/**
 * Shared by the relations in `SENT`, which add their own `rel_type`. Used without one, as in the
 * first message, it stands for a plain reply.
 */
const relation = { event_id: '$1', key: '👍', 'm.in_reply_to': { event_id: '$1' } };
const text = {
  msgtype: 'm.text',
  body: 'oi',
  format: 'org.matrix.custom.html',
  formatted_body: 'oi',
  'm.mentions': { user_ids: [ME], room: true },
};

/** What people send, as a good client writes it. */
const SENT: [type: string, content: object][] = [
  ['m.room.message', { ...text, 'm.relates_to': relation }],
  ['m.room.message', { ...text, 'm.new_content': text, 'm.relates_to': { ...relation, rel_type: 'm.replace' } }],
  ['m.room.message', { ...text, 'm.relates_to': { ...relation, rel_type: 'm.thread' } }],
  [
    'm.room.message',
    { msgtype: 'm.image', body: 'a.png', url: 'mxc://x/a', info: { w: 1, h: 1, mimetype: 'image/png' } },
  ],
  ['m.reaction', { 'm.relates_to': { ...relation, rel_type: 'm.annotation' } }],
  [
    'm.room.encrypted',
    { algorithm: 'm.megolm.v1.aes-sha2', ciphertext: 'A', session_id: 'B', sender_key: 'C', device_id: 'D' },
  ],
  [
    'org.matrix.msc3381.poll.start',
    { 'org.matrix.msc3381.poll.start': { question: { body: 'Qual?' }, answers: [{ id: 'a', body: 'A' }] } },
  ],
  [
    'org.matrix.msc3381.poll.response',
    {
      'm.relates_to': { ...relation, rel_type: 'm.reference' },
      'org.matrix.msc3381.poll.response': { answers: ['a'] },
    },
  ],
  ['net.brevantis.call', { action: 'start', video: true }],
  ['net.brevantis.channel_post', { post_id: 'a' }],
  ['app.quindaro.nudge', { v: 1 }],
  ['app.quindaro.nudge_pref', { receive: true }],
  ['app.quindaro.call_pref', { allow: 'friends' }],
];

it('goes on syncing whatever comes', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  // Bia writes room state below, which by default takes more power than an ordinary member has.
  const roomId = await channel(ana, [bia], [100]);
  for (const listen of [ana.onMention, ana.onNotifiable, ana.onSound, ana.onNudge, ana.onCard, ana.onCallDeclined]) {
    // Empty listeners are enough to have subscribers in place when the events arrive. `call` gives
    // each method its session back, which it loses when it is taken out of the object into the
    // array.
    listen.call(ana, () => {});
  }
  ana.onSpoken(roomId, () => {});
  // Shared by all the `put` calls, which run at the same time. The number becomes the transaction
  // id, and a homeserver takes a repeated id from the same device for a retry and sends no second
  // event. State paths have no `#`, so there it goes unused.
  let count = 0;
  /** Fuzzes the server with damaged versions of `sample`, each under a number of its own; it may refuse some. */
  const put = async (path: string, sample: object, wrap = (content: unknown) => content) => {
    for (const content of await fc.sample(damaged(sample), { numRuns: 5 })) {
      // A plain request keeps the SDK of the sender out of the way. `fetch` rejects only when the
      // request itself fails, so a refusal by the server does not end the test.
      await fetch(`${bia.creds.baseUrl}/_matrix/client/v3/${path.replace('#', String(count++))}`, {
        method: 'PUT',
        headers: { authorization: `Bearer ${bia.creds.accessToken}` },
        body: JSON.stringify(wrap(content)),
      });
    }
  };
  // The samples go out side by side, the five versions of each one after another. Waiting for all
  // of them puts the final message behind the damage.
  await Promise.all([
    ...SENT.map(([type, sample]) => put(`rooms/${roomId}/send/${type}/#`, sample)),
    ...Object.entries(STATE).map(([name, sample]) => {
      const [type, key] = name.split(' ');
      // Damaged power levels could take from Bia the right to send the rest, so they are left out;
      // `Promise.all` accepts the resulting `false`. Both member samples go under Bia's own id,
      // whatever user the name holds.
      return type !== 'm.room.power_levels' && put(`rooms/${roomId}/state/${type}/${key ? bia.userId : ''}`, sample);
    }),
    put('sendToDevice/app.quindaro.delivered/#', { room_id: roomId, event_id: '$1' }, (content) => ({
      messages: { [ana.userId]: { '*': content } },
    })),
  ]);
  await say(bia, roomId, 'ainda aqui');
  // If an earlier event had stopped Ana's sync, this message would never reach her timeline. The
  // room's summary and the sync status are checked separately.
  await until(() => said(ana, roomId).includes('ainda aqui'));
  await until(() => ana.room(roomId)?.lastBody === 'ainda aqui');
  expect(ana.getStatus()).toBe('syncing');
});
