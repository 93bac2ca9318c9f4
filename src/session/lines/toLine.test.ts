/*
 * Pins down which line `toLine` makes of a single event, as a table of events with the fields
 * expected of their lines. The small builders above the table fill in what its events share, so
 * that a row states just what sets it apart. The same events, joined by reactions, edits, votes
 * and cards, then serve as samples whose contents are damaged at random and folded together into
 * one timeline. Throughout, the user is ana, and an event comes from bia unless its row names
 * another sender.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { record } from '../../base/json';
import { damaged } from '../../community/damaged.testing';
import type { ChatLine } from '../records';
import { timelineFolder } from './foldTimeline';
import type { LineEvent } from './lineEvent';
import type { LineRoom } from './lineRoom';
import { conversation, event, message, NOW, sala } from './testing';
import { toLine } from './toLine';

/**
 * `before` is the content that the change replaces, and `{}` stands for a first setting. The empty
 * `stateKey` already makes this a state event, since `toLine` compares the key with undefined.
 * `more` is spread last, so it can put another key in its place, as `member` does.
 */
const state = (type: string, before: object, content: object, more?: Partial<LineEvent>) =>
  event(type, content, { before: before as LineEvent['before'], stateKey: '', ...more });
/**
 * The state key is the person whose membership changes, here bia. `prev` decides what the new
 * content means: `join` after nothing is an arrival, `join` after `join` is at most a new nick,
 * `leave` after `join` by another sender is a kick, and `leave` after `invite` is a refusal.
 */
const member = (content: object, prev: string | undefined, more?: Partial<LineEvent>) =>
  state('m.room.member', prev ? { membership: prev } : {}, content, { stateKey: '@bia:vorla', ...more });
const by = (name: string, more?: Partial<LineEvent>) => ({ sender: `@${name}:vorla`, ...more });
/**
 * The picture's row spreads this same object into the expected `media`, so all four values have to
 * arrive unchanged. The duration, which is not given here, has to come out as 0.
 */
const info = { mimetype: 'image/png', size: 9, w: 3, h: 4 };
/**
 * An empty channel label marks a room that is no channel: the join then reads `entrou na
 * conversa.` instead of naming `#sala`, and carries no `joinMode`.
 */
const group: Partial<LineRoom> = { channel: () => '' };
/**
 * The markup in the body tells two results apart: the line's own text has to read `Como?`, while
 * `forum.body` keeps `**Como?**` as it was written.
 */
const post = event('net.brevantis.forum.post', { title: 'Dúvida', body: '**Como?**' }, { id: '$p', ...by('zed') });
/**
 * Carries just the id of its topic, not the title, so a line can name “Dúvida” only when `$p` can
 * be looked up in the room.
 */
const reply = event('net.brevantis.forum.reply', { post: '$p', body: 'Assim' }, { id: '$r' });
/**
 * Finds `$p` and `$r` and gives undefined for other ids. With it the reply reads `respondeu ao
 * tópico “Dúvida”: Assim`, without it `respondeu no fórum: Assim`.
 */
const loaded: Partial<LineRoom> = { event: (id) => [post, reply].find((one) => one.id === id) };

/**
 * Null expects no line at all, and a key set to undefined expects that the line lacks it. Several
 * rows come in pairs that differ in one condition: a webhook name counts from chanserv but not
 * from bia, and a level of 50 gives `+o` where 9 gives no line. The account chato is blocked:
 * their messages, nicks and topics vanish, but their kick of bia stays, without its reason,
 * because it did change the room. In a direct conversation their messages show.
 */
const CASES: [name: string, event: LineEvent, line: Partial<ChatLine> | null, room?: Partial<LineRoom>][] = [
  ['text that names the user', message('oi \x02ana\x02!'), { kind: 'text', senderName: 'bia', mention: true }],
  ['text with the nick of the user', message('oi @Lontra'), { mention: true }, { nick: () => 'Lontra' }],
  ['text that names the user by hand', message('oi ana', {}, { 'm.mentions': {} }), { mention: true }],
  ['score of a quiz', message('1º ana', {}, { 'm.mentions': {} }), { mention: false }, { isAppBot: () => true }],
  ['text that mentions the user', message('oi', {}, { 'm.mentions': { user_ids: ['@ana:vorla'] } }), { mention: true }],
  ['own text', message('ana', by('ana', { status: 'pending' })), { mention: false, pending: true, failed: false }],
  ['turned text', message('\u2067a \u202eb'), { body: '\u2067a \u202eb\u202c\u2069' }],
  ['emote', message('acena', {}, { msgtype: 'm.emote' }), { kind: 'emote' }],
  ['edit', message('* b', {}, { 'm.relates_to': { rel_type: 'm.replace', event_id: '$0' } }), null],
  ['removed', message('', { redacted: true }), { kind: 'notice', body: 'mensagem apagada', removed: true }],
  [
    'removed before it was decrypted',
    event('m.room.encrypted', {}, { redacted: true, locked: 'opening' }),
    { body: 'mensagem apagada', removed: true, undecryptable: undefined },
  ],
  ['encrypted', event('m.room.encrypted', {}, { locked: 'opening' }), { undecryptable: true, kind: 'notice' }],
  ['without its key', message('**', { locked: 'keyless' }), { body: expect.stringContaining('a chave não chegou') }],
  [
    'picture',
    message('a.png', {}, { msgtype: 'm.image', url: 'mxc://v/a', info }),
    { kind: 'image', body: 'a.png', media: { url: 'mxc://v/a', duration: 0, name: 'a.png', ...info } },
  ],
  [
    'empty file',
    message('a.txt', {}, { msgtype: 'm.file', url: 'mxc://v/a', info: { size: 0, w: -1 } }),
    { kind: 'file', media: expect.objectContaining({ size: 0, w: undefined }) },
  ],
  ['video', message('a.mp4', {}, { msgtype: 'm.video', url: 'mxc://v/a' }), { kind: 'file' }],
  [
    'caption',
    message('olha', {}, { msgtype: 'm.image', url: 'mxc://v/a', filename: 'a.png' }),
    { kind: 'image', body: 'olha', media: expect.objectContaining({ name: 'a.png' }) },
  ],
  ['sticker', event('m.sticker', { body: 'Oi', url: 'mxc://v/a' }), { kind: 'image', body: 'Oi' }],
  [
    'mention of another client',
    message('[@ana:vorla](https://matrix.to/#/%40ana%3Avorla) e [nós](https://vorla.test)'),
    { body: '@ana:vorla e [nós](https://vorla.test)', mention: true },
  ],
  ['picture without address', message('a.png', {}, { msgtype: 'm.image' }), { kind: 'text', media: undefined }],
  [
    'forwarded',
    message('oi', {}, { 'net.brevantis.forwarded': { room_id: '!a', sender: '@zed:vorla', sender_name: 'Zed' } }),
    { forwarded: true, forwardedFrom: { place: 'outra conversa', author: 'Zed' } },
  ],
  [
    'integration',
    message('deploy', by('chanserv'), { 'net.brevantis.webhook': { name: 'CI' } }),
    { senderName: 'CI', bot: 'integração' },
  ],
  ['false integration', message('deploy', {}, { 'net.brevantis.webhook': { name: 'CI' } }), { senderName: 'bia' }],
  [
    'censored copy',
    message('***', by('bot'), { 'net.brevantis.censored': { sender: '@zed:vorla', event_id: '$0' } }),
    { sender: '@zed:vorla', senderName: 'zed', censored: true },
  ],
  [
    'false censored copy',
    message('***', {}, { 'net.brevantis.censored': { sender: '@zed:vorla' } }),
    { sender: '@bia:vorla', censored: undefined },
  ],
  [
    "an app's answer to the user",
    message('oi', by('app'), { 'net.brevantis.privado_para': ['@ana:vorla'] }),
    { kind: 'notice' },
  ],
  [
    "an app's picture for somebody else",
    message('', by('app'), { msgtype: 'm.image', url: 'mxc://v/a', 'net.brevantis.privado_para': ['@zed:vorla'] }),
    null,
  ],
  [
    'from a partner network',
    message('oi ana', by('vorlabridge'), { 'net.brevantis.externo': { rede: 'outra', nick: 'Zed' } }),
    { sender: 'irc:outra:zed', senderName: 'zed', mention: true, bot: 'Rede parceira' },
  ],
  [
    'from somebody there who is blocked',
    message('oi', by('vorlabridge'), { 'net.brevantis.externo': { rede: 'outra', nick: 'chato' } }),
    null,
  ],
  ['from an account that is blocked', message('oi', by('chato')), null],
  ['from the other in a talk, who is blocked', message('oi', by('chato')), { body: 'oi' }, { isDirect: () => true }],
  ['question', message('Pergunta: onde?', {}, { 'net.brevantis.question': {} }), { question: true, body: 'onde?' }],

  ['join', member({ membership: 'join' }, undefined), { kind: 'join', body: 'entrou no #sala.', joinMode: 'o' }],
  [
    'join of a group',
    member({ membership: 'join' }, undefined),
    { body: 'entrou na conversa.', joinMode: undefined },
    group,
  ],
  [
    'join of a service',
    member({ membership: 'join' }, undefined, by('chanserv', { stateKey: '@chanserv:vorla' })),
    null,
  ],
  [
    'kick',
    member({ membership: 'leave', reason: 'spam' }, 'join', by('ana')),
    {
      kind: 'mode',
      sender: '@ana:vorla',
      body: 'tirou bia do #sala (spam).',
      subject: { id: '@bia:vorla', name: 'bia' },
    },
  ],
  [
    'kick by somebody blocked',
    member({ membership: 'leave', reason: 'te acho' }, 'join', by('chato')),
    { body: 'tirou bia do #sala.' },
  ],
  [
    'new nick of somebody blocked',
    member({ membership: 'join', displayname: 'vou_te_achar' }, 'join', by('chato', { stateKey: '@chato:vorla' })),
    null,
  ],
  [
    'kick of the user by the channel service',
    member({ membership: 'leave', reason: 'spam' }, 'join', by('chanserv', { stateKey: '@ana:vorla' })),
    {
      kind: 'service',
      senderName: 'Servidor',
      body: 'Você foi tirado do #sala (spam).',
      subject: { id: '@ana:vorla', name: 'ana' },
    },
  ],
  [
    'refusal of a direct conversation',
    member({ membership: 'leave' }, 'invite'),
    { kind: 'leave', body: 'não aceita conversar no momento.' },
    { ...group, isDirect: () => true },
  ],

  ['topic', state('m.room.topic', {}, { topic: 'gatos' }), { kind: 'topic', body: 'mudou o tópico para: gatos' }],
  [
    'topic by a service',
    state('m.room.topic', {}, { topic: 'gatos' }, by('chanserv')),
    { sender: 'Servidor', body: 'Tópico definido: gatos' },
  ],
  ['topic by somebody blocked', state('m.room.topic', {}, { topic: 'te acho' }, by('chato')), null],
  ['emptied topic by a service', state('m.room.topic', {}, {}, by('chanserv')), null],
  ['a message that poses as a change of the topic', event('m.room.topic', { topic: 'gatos' }), null],
  [
    'role',
    state('m.room.power_levels', { users: {} }, { users: { '@zed:vorla': 50 } }),
    { modeChanges: [{ sign: '+', mode: 'o', arg: 'zed' }] },
  ],
  ['level below all roles', state('m.room.power_levels', { users: {} }, { users: { '@zed:vorla': 9 } }), null],
  [
    'other levels',
    state('m.room.power_levels', { redact: 50 }, { redact: 25 }),
    { settings: true, body: 'alterou as configurações do #sala.' },
  ],
  [
    'a longer mute',
    state(
      'm.room.power_levels',
      { 'net.brevantis.muted_until': { '@zed:vorla': 1 }, 'net.brevantis.versions': ['a.1'] },
      { 'net.brevantis.muted_until': { '@zed:vorla': 2 }, 'net.brevantis.versions': ['a.2'] },
    ),
    null,
  ],
  [
    "the radio's next presenter",
    state('net.brevantis.radio', { mount: '/a', dj: 'Bia' }, { mount: '/a', dj: 'Zed' }),
    { body: 'Zed entrou no ar na rádio.' },
  ],
  ['first levels', state('m.room.power_levels', {}, { users: { '@zed:vorla': 50 } }), null],
  [
    'settings of a new channel',
    state('net.brevantis.channel', {}, { live: true }, { ts: NOW }),
    null,
    { createdAt: () => NOW - 59_999 },
  ],
  ['same settings', state('net.brevantis.channel', { live: true }, { live: true }), null],
  [
    'modes',
    state('net.brevantis.modes', {}, { bans: ['@zed:vorla'] }),
    { modeChanges: [{ sign: '+', mode: 'b', arg: 'zed' }] },
  ],
  [
    'invitation only',
    state('m.room.join_rules', { join_rule: 'public' }, { join_rule: 'invite' }),
    { modeChanges: [{ sign: '+', mode: 'i' }] },
  ],
  ['two pins', state('m.room.pinned_events', {}, { pinned: ['$a', '$b'] }), { body: 'fixou 2 mensagens.' }],
  [
    'one pin for another',
    state('m.room.pinned_events', { pinned: ['$a'] }, { pinned: ['$b'] }),
    { body: 'fixou uma mensagem.' },
  ],

  [
    'topic of the forum',
    post,
    {
      body: 'abriu o tópico “Dúvida” no fórum: Como?',
      forum: { kind: 'post', postId: '$p', title: 'Dúvida', body: '**Como?**' },
    },
  ],
  ['topic of a hidden forum', post, null, { showsForum: () => false }],
  ['reply in the forum', reply, { body: 'respondeu ao tópico “Dúvida”: Assim' }, loaded],
  ['reply to what is not loaded', reply, { body: 'respondeu no fórum: Assim' }],
  [
    'reply to a reply',
    event('net.brevantis.forum.reply', { post: '$p', reply_to: '$r' }),
    {
      body: 'respondeu a bia no tópico “Dúvida”.',
      forum: expect.objectContaining({ to: { id: '@bia:vorla', senderName: 'bia', body: 'Assim', isReply: true } }),
    },
    loaded,
  ],
  [
    'event',
    event('net.brevantis.event', { title: 'Cinema', starts: NOW, mode: 'online' }),
    { body: 'marcou o evento “Cinema” para hoje 20h (online).' },
  ],
  ['own nudge', event('app.quindaro.nudge', {}, by('ana')), { nudge: true, body: 'chamou a atenção de bia.' }],
  [
    'call',
    event('net.brevantis.call', { video: true }),
    { kind: 'call', video: true, body: 'iniciou uma chamada de vídeo' },
  ],
  ['end of a call', event('net.brevantis.call', { action: 'cancel' }), null],
];

it.each(CASES)('%s', (_, given, expected, room) => {
  // A row without a fourth entry runs in plain `sala`, as spreading undefined adds nothing.
  // Otherwise the row's functions replace those of the same name for this one case.
  const line = toLine(given, { ...sala, ...room });
  // Reduces the line to the keys that the row names, so that a new field of `ChatLine` breaks no
  // row. For `{ kind: 'emote' }` just `kind` is compared. This is null as soon as either side is
  // null.
  const compared =
    line && expected && Object.fromEntries(Object.keys(expected).map((key) => [key, line[key as never]]));
  // The fallback to `line` matters where null is expected but a line came: `compared` is null then
  // too, and would pass. With it the unwanted line itself is compared with null, and the failure
  // prints it.
  expect(compared ?? line).toEqual(expected);
});

/**
 * One relation serves reactions, edits, votes and answers to an event: `key` has a meaning for the
 * annotation alone, and the other kinds carry it along. All of them point to `$1`.
 */
const about = (type: string, rel_type: string, more: object) =>
  event(type, {
    'm.relates_to': { rel_type, event_id: '$1', key: '👍', 'm.in_reply_to': { event_id: '$1' } },
    ...more,
  });
/**
 * Used both as a new poll and inside `m.new_content`, so that the edit of a poll is damaged in the
 * same places as its start.
 */
const poll = { question: { body: 'Qual?' }, answers: [{ id: 'a', body: 'A' }] };
const card = { text: 'Qual?', buttons: [{ id: 'a', label: 'A' }] };
/**
 * The table gives only its events here, and the room changes of its rows are dropped. The added
 * ones are kinds that the table leaves out, among them some that act on another event's line and
 * have none of their own.
 */
const SAMPLES = [
  ...CASES.map(([, given]) => given),
  about('m.reaction', 'm.annotation', {}),
  about('m.room.message', 'm.replace', { 'm.new_content': { body: 'b' } }),
  event('org.matrix.msc3381.poll.start', { 'org.matrix.msc3381.poll.start': poll }),
  about('org.matrix.msc3381.poll.start', 'm.replace', { 'm.new_content': { 'org.matrix.msc3381.poll.start': poll } }),
  about('org.matrix.msc3381.poll.response', 'm.reference', { 'org.matrix.msc3381.poll.response': { answers: ['a'] } }),
  about('app.quindaro.event.rsvp', 'm.reference', { going: true }),
  message('geo', {}, { msgtype: 'm.location', geo_uri: 'geo:1,2' }),
  message('zed', {}, { 'net.brevantis.contact': { user_id: '@zed:vorla', name: 'zed' } }),
  message('card', by('app'), { msgtype: 'net.brevantis.card', 'net.brevantis.card': card }),
  message('game', {}, { 'app.quindaro.card': { app: 'quiz', title: 'Qual?', choices: [{ id: 'a', label: 'A' }] } }),
];

it('shows a room in which broken clients wrote', async () => {
  // Content and previous content are damaged independently, so a sound new state can meet a broken
  // old one and the reverse.
  const broken = SAMPLES.map((sample) =>
    fc.tuple(damaged(sample.content), damaged(sample.before)).map(([content, before]) => {
      // Id, type, sender and state key stay whole, so a sample remains the kind of event it was
      // and the damage reaches the code that reads its content.
      return { ...sample, content: record(content), before: record(before) };
    }),
  );
  // Each of the 300 runs draws a damaged form of all samples at once, so that broken events also
  // meet each other in one fold. On a failure fast-check shrinks the events to a simpler case.
  await fc.assert(
    fc.property(fc.tuple(...broken), (events) => {
      // A new folder for each run keeps the lines of an earlier run from being reused. An
      // exception in the fold fails the property as well. The number of lines is not checked,
      // since a damaged event may end up without one.
      for (const line of timelineFolder(() => conversation)(events, [])) {
        // The 4 has to match the number of fields listed here.
        expect([line.id, line.sender, line.senderName, line.body].map((value) => typeof value)).toEqual(
          Array(4).fill('string'),
        );
      }
    }),
    { numRuns: 300 },
  );
});
