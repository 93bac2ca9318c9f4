/*
 * Runs scheduled messages, and the reminders in the inbox, through signed-in sessions against a
 * test homeserver. The sessions and the two rooms are made once and shared, so a test that changes
 * a session's state or schedules something has to undo it where a later one would notice. Requests
 * are intercepted to lose an answer, alter one or hold it back.
 */
import { beforeAll, expect, it } from 'vitest';
import { person } from '../../../server/testing';
import type { ChatSession } from '../ChatSession';
import { channel, friendsTalk, intercept, signIn, signInAll, testServer, until } from '../testing';

const MINUTE = 60_000;
const MONTH = 30 * 24 * 60 * MINUTE;

let ana: ChatSession;
let bia: ChatSession;
let open: string;
let secret: string;

beforeAll(async () => {
  [ana, bia] = await signInAll('ana', 'bia');
  expect([ana.cryptoReady, bia.cryptoReady]).toEqual([true, true]);
  // `open` stays unencrypted while `secret` is encrypted; the tests below rely on that difference.
  [open, secret] = [await channel(ana, [bia]), await friendsTalk(ana, bia)];
});

/**
 * Waits for the line to turn up, because a message reaches the other session only through its
 * sync.
 */
const textAt = (session: ChatSession, roomId: string, body: string) =>
  until(() => session.timeline(roomId).find((line) => line.body === body));

it('sends a message later, which the homeserver can read in an open room only', async () => {
  await ana.submit(secret, 'quando?');
  const question = await textAt(bia, secret, 'quando?');
  const at = Date.now() + 5 * MINUTE;
  // Scheduled first but due a minute after `hidden`, so the expected order below proves that the
  // list is sorted by due time.
  const later = await ana.scheduleMessage(open, at + MINUTE, 'para todos');
  const hidden = await ana.scheduleMessage(secret, at, '  só para você ', question.id);

  const all = await ana.scheduledMessages();
  expect(all).toMatchObject([
    { id: hidden, roomId: secret, text: 'só para você', replyTo: question.id },
    { id: later, roomId: open, text: 'para todos', replyTo: undefined },
  ]);
  // The due time is worked out from the server's start of the delay plus the delay, so it can't
  // match `at` to the millisecond.
  expect(Math.abs(all[0]!.at - at)).toBeLessThan(5000);
  // Looks at the raw answer of the homeserver, before `scheduledMessages` decrypts anything.
  const stored = JSON.stringify(await ana.client._unstable_getDelayedEvents('scheduled'));
  expect([stored.includes('para todos'), stored.includes('só para você')]).toEqual([true, false]);

  await bia.submit(secret, 'ainda vem?');
  await until(() => ana.room(secret)!.unread === 1);
  // Has the server send it now, instead of waiting out the five minutes.
  await ana.client._unstable_sendScheduledDelayedEvent(hidden);
  const received = await textAt(bia, secret, 'só para você');
  expect(received.replyTo).toMatchObject({ id: question.id, body: 'quando?' });
  await textAt(ana, secret, 'só para você');
  // Bia's message stays unread: one that the server sends in Ana's name doesn't count as Ana
  // having read the room.
  expect(ana.room(secret)!.unread).toBe(1);

  expect(await ana.scheduledMessages(secret)).toEqual([]);
  await ana.cancelScheduled(later);
});

it('schedules nothing that it can neither encrypt nor send', async () => {
  const within = (ms: number) => Date.now() + ms;
  // Each delay lies just outside a limit: 29 s is under the 30 s that the code accepts at the
  // least, and the extra second over 30 days outlasts the few milliseconds until the check.
  const refused: [text: string, schedule: () => Promise<string>][] = [
    ['escreva a mensagem', () => bia.scheduleMessage(open, within(MINUTE), '  ')],
    ['agende para daqui a pelo menos 1 minuto', () => bia.scheduleMessage(open, within(29_000), 'oi')],
    ['no máximo 30 dias para frente', () => bia.scheduleMessage(open, within(MONTH + 1000), 'oi')],
  ];
  for (const [text, schedule] of refused) await expect(schedule()).rejects.toThrow(text);

  bia.setRestrictions({ media: false, links: true, reason: 'golpe' });
  const link = bia.scheduleMessage(open, within(MINUTE), 'veja exemplo.com');
  await expect(link).rejects.toThrow('envio de links bloqueado pela equipe: golpe');
  // The session is shared, so the restriction has to go before the next case, which would
  // otherwise run under it too.
  bia.setRestrictions(null);

  bia.cryptoReady = false;
  const unencrypted = bia.scheduleMessage(secret, within(MINUTE), 'oi');
  await expect(unencrypted).rejects.toThrow('a criptografia não carregou neste aparelho');
  bia.cryptoReady = true;
  // Every refusal came before the request to the homeserver, so nothing was left behind there.
  expect(await bia.scheduledMessages()).toEqual([]);
});

it('schedules a message once when the answer to the first request is lost', async () => {
  const at = Date.now() + 5 * MINUTE;
  // Its answer arrives, so its id is known. That alone sets it apart from the lost attempt below,
  // which has the same text and time.
  const twin = await bia.scheduleMessage(secret, at - MINUTE, 'bom dia');
  let isLost = true;
  intercept(bia, async (address, send) => {
    const answer = await send();
    // The request has already gone through when its answer is dropped, and only the first one with
    // a delay is hit. The server thus holds a message of which the session has no id.
    if (!isLost || !address.includes('delay=')) return answer;
    isLost = false;
    throw new TypeError('fetch failed');
  });
  await expect(bia.scheduleMessage(secret, at - MINUTE, 'bom dia')).rejects.toThrow();
  const other = await bia.scheduleMessage(secret, at + 3 * MINUTE, 'boa noite');
  // The retry finds the unanswered attempt under the same room and text, cancels the one unknown
  // message due within a minute of it, and leaves `twin` alone. What remains is due in 4, 5 and 8
  // minutes.
  const id = await bia.scheduleMessage(secret, at, 'bom dia');
  expect((await bia.scheduledMessages(secret)).map((one) => one.id)).toEqual([twin, id, other]);
});

it('schedules nothing, and says so, where the homeserver has no delayed events', async () => {
  const account = await person(testServer(), 'eva');
  // Set up by credentials before signing in, so that the session never sees the server announce
  // delayed events.
  intercept({ creds: account }, async (address, send) => {
    const answer = await send();
    return address.includes('/client/versions')
      ? Response.json({ ...(await answer.json()), unstable_features: {} })
      : answer;
  });
  const eva = await signIn(account);
  expect(await eva.scheduledMessages()).toEqual([]);
  const refused = eva.scheduleMessage(open, Date.now() + 2 * MINUTE, 'oi');
  await expect(refused).rejects.toThrow('Este servidor não envia mensagens agendadas.');
});

it('adds the text to the reminder of an encrypted message, which the product API does not know', async () => {
  await bia.submit(secret, 'o bolo');
  const { id } = await textAt(ana, secret, 'o bolo');
  const event = await ana.createChannelEvent(secret, { title: 'Festa', description: '', starts: Date.now() + MINUTE });
  const notice = { app_id: 'lembretes', app_name: 'Lembrete', title: 'como está guardado', room_id: secret };
  // The notice about the message is the newer one, with `at` 2 against 1, and so comes first in
  // the expectations.
  const inbox = async () => [id, event].map((event_id, i) => ({ ...notice, id: event_id, event_id, at: 2 - i }));
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  intercept(ana, async (address, send) => {
    // Holds back the fetching of single events, so that the inbox is first read while the text is
    // still unknown.
    if (address.includes('/event/')) await answered;
    return send();
  });
  const items = async () => (await ana.inbox({ inbox })).map(({ title, detail }) => [title, detail]);
  const unread = ['Lembrete: como está guardado', ''];
  expect(await items()).toEqual([unread, unread]);
  const known = await ana.inboxKey();
  answer();
  // The key changes once the fetched text is there, which tells that the inbox is worth reading
  // again.
  await until(async () => (await ana.inboxKey()) !== known);
  // The second notice keeps its stored title, since `remindedLine` gives null for a line that
  // holds an event.
  expect(await items()).toEqual([[`Lembrete: Mensagem de ${bia.myName()}`, 'o bolo'], unread]);
});
