/*
 * Checks the report, sanction, ticket and watch helpers without a server: small factories build
 * lines, notices, tickets and events, and the helpers' answers are compared with exact values. The
 * report tests go from raw chat lines through the filtered context to the keys of the finished
 * report. The sanction and ticket cases sit in one table, where the current time is passed in
 * wherever the result depends on it. The watch test feeds in malformed events too, then runs a
 * second time with the earlier rows to see which objects are kept.
 */
import { expect, it, vi } from 'vitest';
import type { Ticket } from '../api/safety';
import type { ChatSession } from '../session/ChatSession';
import type { ChatLine } from '../session/records';
import { buildReport, chosenContext, contextAround, reportContextLines } from './reportContext';
import { canContest, noticeText, silenceText } from './sanctions';
import { contestableText, newTicketError, openTicketFor, sortTickets, ticketSanctionLabel } from './tickets';
import { watchRows } from './watch';

/**
 * The body defaults to the id, so a line has text unless a case overrides it. The cast lets a case
 * leave out the fields that it doesn't need.
 */
const line = (id: string, more: Partial<ChatLine> = {}) =>
  ({ id, sender: '@a:x', ts: 1, kind: 'text', body: id, ...more }) as ChatLine;

it('takes ten usable lines on each side as context', () => {
  // Each of these breaks one condition for being quoted: an id that is a local echo or otherwise
  // not usable, a pending, removed or undecryptable state, a kind that is no message, or an empty
  // body.
  const unusable = [
    line('~eco'),
    line('local:1'),
    line('a', { pending: true }),
    line('b', { removed: true }),
    line('c', { undecryptable: true }),
    line('d', { kind: 'join' }),
    line('e', { body: '' }),
  ];
  // Seven unusable lines follow each usable one, so counting before filtering would give a window
  // of one or two usable lines instead of ten.
  const lines = Array.from({ length: 30 }, (_, n) => [line(`$${n}`), ...unusable]).flat();
  const around = (id: string) =>
    contextAround(reportContextLines(lines), id).map(({ event_id, offset }) => [event_id, offset]);
  // Around $15 the window runs from $5 to $25, with offsets from -10 to 10 and 0 for the reported
  // line itself.
  expect(around('$15')).toEqual(Array.from({ length: 21 }, (_, n) => [`$${n + 5}`, n - 10]));
  // The first line has nothing before it, so 1 + 10 entries remain. A line that was filtered out
  // can't be a centre and gives an empty context.
  expect([around('$0').length, around('b')]).toEqual([11, []]);
  const long = contextAround(
    reportContextLines([line('$v', { kind: 'audio' }), line('$l', { body: 'x'.repeat(2001) })]),
    '$l',
  );
  // An audio line is quoted by a label instead of its body, and a body of 2001 characters is cut
  // to 2000.
  expect(long.map(({ body }) => body)).toEqual(['🎤 mensagem de voz', 'x'.repeat(2000)]);
  // Both ids are chosen, yet one entry comes back, the reported line at offset 0. toMatchObject
  // also compares the length of the array, so a second entry would fail here.
  expect(chosenContext(long, new Set(['$v', '$l']))).toMatchObject([{ offset: 0 }]);
});

it('sends context from encrypted rooms only, signed only where the engine can', async () => {
  const context = contextAround([line('$m')], '$m');
  const target = { kind: 'message', roomId: '!r', eventId: '$m', userId: '@a:x', name: 'a' } as const;
  // Signing fails at first, which must not stop the report: it then goes out with the plain
  // context.
  const sign = vi.fn().mockRejectedValue(new Error());
  const client = { getDeviceId: () => 'D' };
  // Only the names of the fields are compared, in the order in which the report holds them. The
  // empty details passed here add no field.
  const keys = async (encrypted: boolean) =>
    Object.keys(
      await buildReport(
        { client, e2ee: { sign }, userId: '@eu:x', room: () => ({ encrypted }) } as unknown as ChatSession,
        target,
        'spam',
        '',
        context,
      ),
    );
  expect(await keys(false)).toEqual(['reason', 'kind', 'room_id', 'event_id', 'user_id']);
  expect(await keys(true)).toEqual([...(await keys(false)), 'context']);
  sign.mockResolvedValue('{"@eu:x":{"ed25519:D":"assinatura"}}');
  expect((await keys(true)).at(-1)).toBe('signed_context');
});

/**
 * Months count from zero, so this is 3 March 2030 at local midnight, which the expected texts
 * write as 03/03/2030.
 */
const until = new Date(2030, 2, 3).getTime();
/**
 * Without the second argument the notice has no end, since the parameter hides the constant of the
 * same name. All are acknowledged, which silenceText does not look at.
 */
const notice = (kind: string, until?: number) => ({ id: 1, kind, reason: 'x', until, acked: true });
const ticket = (id: number, more: Partial<Ticket>): Ticket => ({
  id,
  status: 'aberto',
  created: 0,
  updated: 0,
  ...more,
});

// The helpers run while the table is built, so an exception in one row stops the whole file from
// loading. One millisecond before `until` a sanction holds; at `until` itself it is over.
it.each([
  [
    noticeText({ kind: 'silenciar', reason: 'x', until }, until - 1),
    'Você está silenciado pela equipe até 03/03/2030: x',
  ],
  [noticeText({ kind: 'silenciar', reason: 'x', until }, until), 'Seu silêncio acabou.'],
  [noticeText({ kind: 'suspender', reason: 'x' }), 'Sua conta está suspensa: x'],
  [noticeText({ kind: 'suspender', reason: 'x', until }, until), 'Sua conta esteve suspensa até 03/03/2030: x'],
  [silenceText([notice('silenciar'), notice('sem_links', until), notice('suspender', until)], until), ''],
  [silenceText([notice('silenciar'), notice('suspender')], until), 'Sua conta está suspensa: x'],
  [
    [notice('silenciar'), notice('silenciar', until), notice('advertir'), notice('sem_links', until), notice('banir')]
      .map((one) => canContest(one, until - 1))
      .join(),
    'false,true,false,true,true',
  ],
  [contestableText({ sanction: 'rede', until, reason: 'x' }), 'Suspensão da rede até 03/03/2030: x'],
  [contestableText({ sanction: 'canal', room_name: 'geral' }), 'Banimento de canal · #geral'],
  [ticketSanctionLabel('bloqueio', '!r:x'), 'Bloqueio do canal · !r:x'],
  [ticketSanctionLabel('midia'), 'Pedido de ajuda'],
  [newTicketError({ sanction: 'canal', room: ' # ', message: 'oi' }), 'diga qual é o canal'],
  [newTicketError({ sanction: '', message: '😀'.repeat(2000) }), ''],
  [newTicketError({ sanction: '', message: ' ' }), 'escreva o que aconteceu'],
  [
    openTicketFor(
      [ticket(1, { sanction: 'canal', room_id: '!a' }), ticket(2, { sanction: 'canal', room_id: '!b' })],
      'canal',
      '!b',
    )?.id,
    2,
  ],
  [sortTickets([ticket(1, { status: 'fechado', closed: 1 }), ticket(2, { status: 'fechado', closed: 2 })])[0]?.id, 2],
])('tells %j', (told, expected) => expect(told).toBe(expected));

it('reads watched events whatever they hold, and keeps the rows that stay', () => {
  // The id and content are untyped so that a case can hold a number or null there. The timestamp
  // is far beyond what a Date can represent, and reading it must not throw.
  const event = (event_id: unknown, type: string, content: unknown, state_key?: string) => ({
    event_id,
    type,
    content,
    state_key,
    sender: '@ana:x',
    origin_server_ts: 1e99,
  });
  // An edit carries its text twice: a fallback marked with an asterisk, and the new content, which
  // is the one expected in the rows.
  const edit = (id: string, event_id: string, body: string) =>
    event(id, 'm.room.message', {
      msgtype: 'm.text',
      body: `* ${body}`,
      'm.new_content': { msgtype: 'm.text', body },
      'm.relates_to': { rel_type: 'm.replace', event_id },
    });
  // The latest event comes first. Of the two edits of $6 the first in the list wins, so the body
  // is "certo"; the one from another sender is ignored. The edit of $0, whose original is absent,
  // stands as a row of its own.
  const events = [
    event('$1', 'm.room.member', { membership: 'leave', reason: 'spam' }, '@rui:x'),
    event('$2', 'm.room.message', { msgtype: 'm.image', body: { no: 'text' } }),
    event('$3', 'm.room.topic', null),
    event('$4', 'm.room.member', { membership: 'constructor' }),
    event('$5', 'm.reaction', {}),
    edit('$8', '$6', 'certo'),
    edit('$7', '$6', 'quase'),
    { ...edit('$9', '$6', 'forjado'), sender: '@rui:x' },
    event('$6', 'm.room.message', { msgtype: 'm.text', body: 'errado' }),
    event('$10', 'm.room.message', {}),
    edit('$12', '$0', 'depois'),
    {
      ...event('$13', 'm.room.member', { membership: 'join', avatar_url: 'mxc://x/y' }, '@ana:x'),
      unsigned: { prev_content: { membership: 'join' } },
    },
    {
      ...event('$11', 'm.room.member', { membership: 'join', displayname: 'lia' }, '@ana:x'),
      unsigned: { prev_content: { membership: 'join', displayname: 'ana' } },
    },
    event(7, 'm.room.message', {}),
    null,
  ];
  const rows = watchRows(events);
  // The rows come out in the opposite order, from $11 back to $1. An unknown membership, a
  // reaction, a join that changes only the avatar, a numeric id and null leave no row.
  expect(rows.map(({ line }) => line)).toEqual([
    { kind: 'sys', text: 'ana agora se chama lia' },
    { kind: 'msg', who: 'ana', body: 'depois', emote: false, edited: true },
    { kind: 'msg', who: 'ana', body: 'mensagem apagada', emote: false, removed: true },
    { kind: 'msg', who: 'ana', body: 'certo', emote: false, edited: true },
    { kind: 'sys', text: 'ana mudou o tópico para: ' },
    { kind: 'msg', who: 'ana', body: '📷 foto', emote: false },
    { kind: 'sys', text: 'rui foi tirado por ana', reason: 'spam' },
  ]);
  // Only $1 differs from the first run, having lost its reason. Its row is the last one, so that
  // is the only new object; the other six must be the very same ones, not just equal.
  const next = watchRows([event('$1', 'm.room.member', { membership: 'leave' }, '@rui:x'), ...events.slice(1)], rows);
  expect(next.map((row) => rows.includes(row))).toEqual([true, true, true, true, true, true, false]);
});
