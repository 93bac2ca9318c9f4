/*
 * Checks the fold that turns a conversation's events and the app's own lines into the lines shown.
 * Small builders make Matrix events that refer to each other by id, so a message or poll built
 * without an id has to be `$1` for later events to reach it. Most tests fold a whole list at once
 * and compare the parts of the lines that matter. One test feeds a single folder step by step
 * instead, because its kept state must not change the outcome.
 */
import { expect, it } from 'vitest';
import { POLL_END, POLL_EXTRA, POLL_RESPONSE, POLL_START } from '../../community/polls';
import { MODES_EVENT } from '../../text/modesState';
import type { ChatLine } from '../records';
import { type Conversation, timelineFolder } from './foldTimeline';
import type { LineEvent } from './lineEvent';
import { serverLine } from './serverLines';
import { conversation, event, message, NOW, sala } from './testing';

/**
 * Each call makes a new folder, so nothing carries over from an earlier fold. `more` overrides
 * single fields of the shared conversation.
 */
const fold = (events: LineEvent[], more?: Partial<Conversation>, local: ChatLine[] = []) =>
  timelineFolder(() => ({ ...conversation, ...more }))(events, local);

const relation = (rel_type: string, event_id: string, more?: object) => ({
  'm.relates_to': { rel_type, event_id, ...more },
});
/**
 * The id comes from the new text, so two edits with the same body in one test would share an id.
 * The starred body is what apps without edits show; the fold must take `m.new_content`.
 */
const edit = (target: string, body: string, sender = '@bia:vorla') =>
  message(`* ${body}`, { id: `$e${body}`, sender }, { ...relation('m.replace', target), 'm.new_content': { body } });
const answer = (target: string, body: string, more?: Partial<LineEvent>) =>
  message(body, more, { 'm.relates_to': { 'm.in_reply_to': { event_id: target } } });
/**
 * The milliseconds matter here: gaps, merging and the start of the history all compare `ts`.
 */
const at = (id: string, seconds: number) => ({ id, ts: NOW + seconds * 1000 });
const bodies = (lines: ChatLine[]) => lines.map(({ body }) => body);

// Three edits come after the message, and the last is by somebody else, so the author's second one
// wins. The mention is worked out anew from the edit: "a" doesn't name the viewer, "ana?" does.
it('shows the latest edit by the author of a message, and none of others', () => {
  const lines = fold([message('a'), edit('$1', 'b'), edit('$1', 'ana?'), edit('$1', 'falso', '@zed:vorla')]);
  expect(lines).toMatchObject([{ body: 'ana?', edited: true, mention: true }]);
});

// A removed line asks for no edits. The answer quotes the line as already folded, so it repeats
// the removal text and not the edit's "b".
it('leaves a removed message removed, whatever edits it had', () => {
  const lines = fold([message('', { redacted: true }), edit('$1', 'b'), answer('$1', 'oi', { id: '$2' })]);
  expect(lines).toMatchObject([{ body: 'mensagem apagada' }, { replyTo: { body: 'mensagem apagada' } }]);
});

it('quotes what a message answers, where it is shown', () => {
  const lines = fold([
    message('\x02oi\x02'),
    answer('$1', '> <@bia:vorla> oi\n\nolá', at('$2', 1)),
    answer('$0', 'e aí', at('$3', 2)),
  ]);
  expect(lines.slice(1)).toMatchObject([
    { body: 'olá', replyTo: { id: '$1', senderName: 'bia', body: 'oi' } },
    { body: 'e aí', replyTo: { id: '$0', senderName: 'mensagem anterior', body: '' } },
  ]);
});

// `$3` names `$2`, but as a fallback, so it is put under the root `$1`. `$4` names the same `$2`
// with the flag off, which makes it a real quote.
it('keeps the answers in a thread of another client under its first message, except what quotes another', () => {
  const inThread = (id: string, before: string, is_falling_back: boolean) =>
    message(id, { id }, relation('m.thread', '$1', { is_falling_back, 'm.in_reply_to': { event_id: before } }));
  const lines = fold([
    message('oi'),
    inThread('$2', '$1', true),
    inThread('$3', '$2', true),
    inThread('$4', '$2', false),
  ]);
  expect(lines.map(({ replyTo }) => replyTo?.id)).toEqual([undefined, '$1', '$1', '$2']);
});

// The two runs differ in whether the end is encrypted. The end in the clear leaves the poll open,
// the encrypted one closes it.
it('takes no end in the clear for an encrypted poll', () => {
  const start = { question: { body: 'Qual?' }, answers: [{ id: 'a', body: 'A' }] };
  const isClosed = (encrypted: boolean) =>
    fold([
      event(POLL_START, { [POLL_START]: start }, { encrypted: true }),
      event(POLL_END, relation('m.reference', '$1'), { id: '$2', encrypted }),
    ])[0]!.poll!.closed;
  expect([isClosed(false), isClosed(true)]).toEqual([false, true]);
});

// Edits apply in order to the poll's content before the votes are counted. `$2` leaves the answers
// b and c, so the vote for a and c counts for c alone. `$4` changes the question, but its
// `anonymous: false` doesn't reveal the voters. `$5` has no usable answers, `$6` is by somebody
// else and `$7` is in the clear, so none of them changes the poll. The end time and the multiple
// choice stay as the start set them.
it('counts the votes for the answers that the author of a poll left it with', () => {
  const pollOf = (...ids: string[]) => ({ answers: ids.map((id) => ({ id, body: id })) });
  const start = { ...pollOf('a', 'b'), question: { body: 'Qual?' }, max_selections: 2 };
  const edited = (id: string, more: object, sender = '@bia:vorla', encrypted = true) =>
    event(POLL_START, { ...relation('m.replace', '$1'), 'm.new_content': more }, { id, sender, encrypted });
  const [line, ...others] = fold([
    event(POLL_START, { [POLL_START]: start, [POLL_EXTRA]: { ends: NOW + 1 } }, { encrypted: true }),
    edited('$2', { [POLL_START]: pollOf('b', 'c'), [POLL_EXTRA]: { anonymous: true } }),
    event(
      POLL_RESPONSE,
      { ...relation('m.reference', '$1'), [POLL_RESPONSE]: { answers: ['a', 'c'] } },
      { id: '$3', encrypted: true },
    ),
    edited('$4', { [POLL_START]: { question: { body: 'E agora?' } }, [POLL_EXTRA]: { anonymous: false } }),
    edited('$5', { [POLL_START]: { answers: 5 } }),
    edited('$6', { [POLL_START]: pollOf('x') }, '@zed:vorla'),
    edited('$7', { [POLL_START]: pollOf('y') }, '@bia:vorla', false),
  ]);
  // Edits and votes change the poll's line and add none of their own.
  expect(others).toEqual([]);
  expect(line).toMatchObject({
    body: 'E agora?',
    poll: { question: 'E agora?', total: 1, multiple: true, anonymous: true, endsAt: NOW + 1 },
  });
  expect(line!.poll!.answers.map(({ id, votes, voters }) => [id, votes, voters])).toEqual([
    ['b', 0, undefined],
    ['c', 1, undefined],
  ]);
});

// The failed reaction isn't counted, so one of the two remains. The viewer's own reply to the
// event sets `mine` as well as adding a name to `going`.
it('gathers reactions, votes and attendance on what they refer to', () => {
  const start = { question: { body: 'Qual?' }, answers: [{ id: 'a', body: 'A' }] };
  const lines = fold([
    message('oi'),
    event('m.reaction', relation('m.annotation', '$1', { key: '👍' }), { id: '$2' }),
    event('m.reaction', relation('m.annotation', '$1', { key: '👍' }), {
      id: '$3',
      sender: '@zed:vorla',
      status: 'failed',
    }),
    event('org.matrix.msc3381.poll.start', { 'org.matrix.msc3381.poll.start': start }, { id: '$4' }),
    event('org.matrix.msc3381.poll.response', {
      ...relation('m.reference', '$4'),
      'org.matrix.msc3381.poll.response': { answers: ['a'] },
    }),
    event('net.brevantis.event', { title: 'Cinema', starts: NOW }, { id: '$5' }),
    event('app.quindaro.event.rsvp', { ...relation('m.reference', '$5'), going: true }, { sender: sala.me }),
  ]);
  expect(lines).toMatchObject([
    { reactions: [{ key: '👍', count: 1, who: ['bia'] }] },
    { poll: { total: 1, answers: [{ votes: 1, voters: ['bia'] }] } },
    { event: { title: 'Cinema', going: [{ name: 'ana' }], mine: true } },
  ]);
});

// With `invite_only` already in the modes, the fold skips the join rule, although that rule says
// "public". Without the modes event, the same rule gets its line. The modes have to come first in
// the list, since the fold knows just what it has passed.
it('tells that a channel is closed once, by whichever of its two records says so', () => {
  const rule = (from: string, to: string, more: Partial<LineEvent>) =>
    event('m.room.join_rules', { join_rule: to }, { stateKey: '', before: { join_rule: from }, ...more });
  const closing = event(MODES_EVENT, { invite_only: true }, { stateKey: '' });
  expect(bodies(fold([closing, rule('invite', 'public', at('$2', 1))]))).toEqual(['ligou o modo só convite (+i).']);
  expect(bodies(fold([rule('invite', 'public', at('$2', 1))]))).toEqual(['desligou o modo só convite (-i).']);
});

// The removed original would show a removal text, but the copy names its id, so the fold drops it.
it("shows a bot's censored copy in place of the message", () => {
  const copy = message(
    '***',
    { id: '$2', sender: '@bot:vorla' },
    { 'net.brevantis.censored': { sender: '@bia:vorla', event_id: '$1' } },
  );
  expect(bodies(fold([message('', { redacted: true }), copy]))).toEqual(['***']);
});

/**
 * The line tells the difference between `before` and `users`, so each call has to repeat the
 * levels that stay.
 */
const power = (id: string, seconds: number, users: object, before: object, sender = '@bia:vorla') =>
  event('m.room.power_levels', { users }, { ...at(id, seconds), before: { users: before }, stateKey: '', sender });

// The time counts from the first change, because a merged line keeps its `ts`. `$2` comes 4999 ms
// after `$1` and joins it; `$3` comes 5000 ms after `$1`, which is no longer below the limit,
// though just 1 ms after `$2`.
it('joins the mode changes that somebody makes within five seconds', () => {
  const [zed, leo] = [{ '@zed:vorla': 50 }, { '@leo:vorla': 10 }];
  const changes = [
    power('$1', 0, zed, {}),
    power('$2', 4.999, { ...zed, ...leo }, zed),
    power('$3', 5, leo, { ...zed, ...leo }),
  ];
  expect(bodies(fold(changes))).toEqual(['definiu os modos +ov zed leo.', 'tirou operador (-o) de zed.']);
  // Changes by a service account take another path: a server line with its own wording, never
  // merged with the line before.
  expect(fold([power('$1', 0, zed, {}, '@chanserv:vorla')])).toMatchObject([
    { id: '$1', sender: 'Servidor', kind: 'service', body: 'zed agora é operador (+o) do #sala.' },
  ]);
});

// The role comes from the power levels folded before the join, here 10 for voice. The extra line
// has an id derived from the join's and a time 1 ms later, so it stays right after it.
it('mentions the role of somebody who joins', () => {
  const join = event('m.room.member', { membership: 'join' }, { ...at('$2', 1), stateKey: '@bia:vorla' });
  const lines = fold([power('$1', 0, { '@bia:vorla': 10 }, {}), join], { autoRole: true });
  expect(lines.slice(1)).toMatchObject([
    { joinMode: 'v' },
    { id: '$2:modo', ts: join.ts + 1, body: 'bia agora tem voz (+v) no #sala.', subject: { id: '@bia:vorla' } },
  ]);
});

// `older` lies exactly at `start` and is hidden, as the limit itself is excluded. In the second
// fold the local line at -3 s falls after `localStart` and not after `start`, so it counts as the
// greeting and replaces the generated topic line; the one at `localStart` is dropped. "Tópico do"
// and "Tópico de" tell the two sources apart.
it('starts with the topic, or with the greeting that holds it', () => {
  const join = event('m.room.member', { membership: 'join' }, { stateKey: sala.me, sender: sala.me });
  const entered = { start: NOW - 1, localStart: NOW - 10 };
  const older = message('antes', { ts: NOW - 1 });
  expect(bodies(fold([older, join], entered))).toEqual(['Tópico do #sala: gatos', 'entrou no #sala.']);
  const local = [
    serverLine('local:1', 'visita anterior', NOW - 10),
    serverLine('local:2', 'Tópico de #sala: gatos', NOW - 3),
  ];
  expect(bodies(fold([older, join], entered, local))).toEqual(['Tópico de #sala: gatos', 'entrou no #sala.']);
});

// "a" and "c" are counted. The viewer's own "b" shows, the edit and the removed message don't
// count, and "d" shows because it lies exactly on the gap's end, which is excluded. The note bears
// the time of the gap's start and so comes first.
it('hides what others said while the account was offline, and says how much', () => {
  const lines = fold(
    [
      message('a', at('$1', 1)),
      message('b', { ...at('$2', 2), sender: sala.me }),
      message('c', at('$3', 3)),
      { ...edit('$3', 'corrigida'), ts: NOW + 4000 },
      message('', { ...at('$5', 5), redacted: true }),
      message('d', at('$4', 9)),
    ],
    { gaps: [[NOW, NOW + 9000]], isLive: true },
  );
  expect(bodies(lines)).toEqual([
    'Enquanto você estava offline, 2 mensagens foram enviadas aqui e não aparecem (canal ao vivo).',
    'b',
    'd',
  ]);
});

it('hides invitations and first joins of direct conversations only', () => {
  const join = event('m.room.member', { membership: 'join' }, { stateKey: '@bia:vorla' });
  expect(fold([join], { isDirect: true })).toEqual([]);
  expect(fold([join])).toHaveLength(1);
});

// The steps cover what may force the folder to start over: a local echo replaced by its sent
// event, a reaction to an earlier line, a locked event that opens, and a removal of something
// already quoted.
it('makes the same lines from events that come one by one, and keeps those that stay', () => {
  const events = [
    event('m.room.member', { membership: 'join' }, { ...at('$1', 0), stateKey: '@bia:vorla' }),
    message('oi', at('$2', 1)),
    answer('$2', 'olá', at('$3', 2)),
    message('minha', { ...at('~4', 3), sender: sala.me, status: 'pending' }),
    message('minha', { ...at('$4', 3), sender: sala.me }),
    event('m.reaction', relation('m.annotation', '$2', { key: '👍' }), at('$5', 4)),
    event('m.room.encrypted', {}, { ...at('$6', 5), locked: 'opening' }),
    answer('$4', 'e aí', at('$6', 5)),
    message('', { ...at('$2', 1), redacted: true }),
    message('fim', at('$7', 6)),
  ];
  const add = timelineFolder(() => conversation);
  let loaded: LineEvent[] = [];
  for (const next of events) {
    // Ids are compared without their first character, so `$4` takes the place of the echo `~4`, as
    // a changed event does in a loaded timeline.
    const place = loaded.findIndex(({ id }) => id.slice(1) === next.id.slice(1));
    loaded = place < 0 ? [...loaded, next] : loaded.with(place, next);
    expect(add(loaded, [])).toEqual(fold(loaded));
  }
  const before = add(loaded, []);
  const after = add([...loaded, message('mais', at('$8', 7))], []);
  // Identity is checked, not equality: appending a plain message must reuse the line objects
  // already made.
  expect(after.slice(0, -1).every((line, i) => line === before[i])).toBe(true);
});
