/*
 * Drives the message actions through signed-in sessions on a test server, and checks what one
 * person did against what another one's timeline shows. `ana`, `bia`, `room` and `talk` are
 * created once and shared, so earlier messages stay in the timelines and lines are told apart by
 * their text. The tests depend on their order: one of them moderates `room` and leaves it so, and
 * the one after it uses `talk`. A test that sets `deaf` has to reset it, or Ana stays cut off in
 * those that follow.
 */
import { Method } from 'matrix-js-sdk';
import { beforeAll, expect, it, vi } from 'vitest';
import { otherDevice, person } from '../../../server/testing';
import { isNetworkError } from '../../base/failures';
import { stripFormat } from '../../text/format';
import type { ChatSession } from '../ChatSession';
import type { ChatLine } from '../records';
import { channel, friendsTalk, goAway, group, said, signIn, signInAll, testServer, until } from '../testing';

let ana: ChatSession;
let bia: ChatSession;
let room: string;
let talk: string;
/** While it is set, answers are lost: the server gets Ana's requests, but she gets a network error. */
let deaf = false;

beforeAll(async () => {
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (request: RequestInfo, init?: RequestInit) => {
    const answer = await fetch(request, init);
    // `ana` is still undefined while the two sign in, hence the `?.`; nothing counts as hers until
    // then.
    const isAna = new Headers(init?.headers).get('authorization') === `Bearer ${ana?.creds.accessToken}`;
    // Thrown only after the real request was answered, so the server has already acted on it. It
    // is no `MatrixError`, so the code under test takes it for a lost connection and not for a
    // refusal.
    if (deaf && isAna) throw new TypeError('fetch failed');
    return answer;
  });
  [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  room = await channel(ana, [bia]);
  talk = await friendsTalk(ana, bia);
});

/**
 * Leaves out lines still being sent, so a match is more than a fresh local echo.
 */
const lines = (session: ChatSession, roomId: string, body: string) =>
  session.timeline(roomId).filter((line) => line.body === body && !line.pending);
const line = (session: ChatSession, roomId: string, body: string): Promise<ChatLine> =>
  until(() => lines(session, roomId, body)[0]);

it('answers, corrects, marks and takes back a message', async () => {
  await ana.submit(room, 'um\ndois\ntrês\nquatro');
  const { id } = await line(bia, room, 'um\ndois\ntrês\nquatro');
  await bia.reply(room, id, 'certo');
  const reply = await line(ana, room, 'certo');
  expect(reply.replyTo).toMatchObject({ id, senderName: ana.myName() });
  const sent = ana.client.getRoom(room)!.findEventById(reply.id)!.getContent();
  // The fallback quotes just the first three of the four lines: "quatro" is missing.
  expect(sent.body).toBe(`> <${ana.userId}> um\n> dois\n> três\n\ncerto`);

  await ana.editMessage(room, id, 'cinco');
  const edited = await line(bia, room, 'cinco');
  expect(edited).toMatchObject({ id, edited: true });

  // The same thumb as the default of `react`, but with a variation selector after it.
  // `bareReaction` has to treat both as one key.
  const reaction = { 'm.relates_to': { rel_type: 'm.annotation', event_id: id, key: '👍\ufe0f' } };
  // Goes around Bia's session, which therefore has no local echo of it, just as if another device
  // had reacted.
  const byOtherDevice = bia.client.http.authedRequest(Method.Put, `/rooms/${room}/send/m.reaction/1`, {}, reaction);
  // A homeserver may refuse the one that comes second.
  await Promise.allSettled([byOtherDevice, bia.react(room, id), bia.react(room, id)]);
  expect((await until(() => lines(ana, room, 'cinco')[0]?.reactions))[0]).toMatchObject({ count: 1 });
  // Later than both reactions, so that they have arrived too.
  await ana.submit(room, 'seis');
  await line(bia, room, 'seis');
  // `react` takes back all the reactions of Bia that her session knows. If one hadn't arrived yet,
  // it would survive, and the wait below would never end.
  await bia.react(room, id);
  await until(() => !lines(ana, room, 'cinco')[0]?.reactions);

  await ana.removeMessage(room, id);
  expect(await line(bia, room, 'mensagem apagada')).toMatchObject({ id, removed: true });
});

it('answers also with a command that says something', async () => {
  await ana.submit(room, 'quem?');
  const { id } = await line(bia, room, 'quem?');
  // Sent one at a time, because the expected list below depends on their order.
  for (const typed of ['/me acena', '/rs', '/pergunta eu?']) await bia.submit(room, typed, id);
  const answers = () => ana.timeline(room).filter(({ replyTo }) => replyTo?.id === id);
  await until(() => answers().length === 3);
  expect(answers().map(({ kind, body, question }) => [kind, stripFormat(body), question])).toEqual([
    ['emote', 'acena', undefined],
    ['text', 'rsrsrsrs', undefined],
    ['text', 'eu?', true],
  ]);
});

it('answers a message that was still on its way when it was chosen', async () => {
  // Not awaited, so that the line is still a local echo when its id is read.
  void ana.submit(room, 'rápida');
  const { id } = ana.timeline(room).find(({ body }) => body === 'rápida')!;
  expect(id).toMatch(/^~/);
  const sent = await line(ana, room, 'rápida');
  // The "~" id is out of date by now. `sentId` still finds the event, because it rebuilds that id
  // from the room and the transaction id.
  await ana.reply(room, id, 'e resposta');
  expect((await line(bia, room, 'e resposta')).replyTo).toMatchObject({ id: sent.id, body: 'rápida' });
});

it('forwards a message as it stands now, and says where it comes from', async () => {
  await ana.submit(talk, 'segredo');
  const { id } = await line(ana, talk, 'segredo');
  await ana.editMessage(talk, id, 'novidade');
  // `forward` takes the text from Ana's own timeline, so the edit has to show there first.
  await line(ana, talk, 'novidade');
  await ana.forward(talk, id, [room]);
  const forwarded = await line(bia, room, 'novidade');
  expect(forwarded).toMatchObject({ forwardedFrom: { place: 'uma conversa direta', author: ana.myName() } });
  await bia.forward(room, forwarded.id, [talk]);
  const place = `#${ana.room(room)!.name}`;
  // Ana's original has the same text in this talk, so the copy is recognised by its place. That is
  // the channel, the last stop, and no longer the direct conversation.
  await until(() => lines(ana, talk, 'novidade').some(({ forwardedFrom }) => forwardedFrom?.place === place));
  await expect(ana.forward(room, '$nada', [talk])).rejects.toThrow('mensagem não encontrada');
});

it('lets only those above the author remove a message of others, and nobody in a direct conversation', async () => {
  const zed = await signIn('zed');
  const roomId = await channel(ana, [bia, zed], [50, 50]);
  await bia.submit(roomId, 'oi');
  const message = await line(zed, roomId, 'oi');
  await Promise.all([line(ana, roomId, 'oi'), line(bia, roomId, 'oi')]);
  // Ana stands above Bia, and Bia wrote the message. Zed has the same level as Bia, and an equal
  // level is not enough.
  expect([ana, bia, zed].map((session) => session.canRemove(roomId, message))).toEqual([true, true, false]);
  expect(bia.canRemove(roomId, { ...message, id: '~1' })).toBe(false);

  // Ana created the room, so she has the higher power level.
  await bia.submit(talk, 'só meu');
  // The level for removing is infinite in a direct conversation, so only the author is left.
  const theirs = await line(ana, talk, 'só meu');
  expect([ana, bia].map((session) => session.canRemove(talk, theirs))).toEqual([false, true]);
});

it.each([
  ['a channel', () => room],
  ['an encrypted talk', () => talk],
])('sends a message of %s once, though the answer to it was lost', async (_, where) => {
  const roomId = where();
  deaf = true;
  // A failed send doesn't reject here; the line stays in the timeline, marked as failed.
  expect(await ana.submit(roomId, 'uma vez')).toEqual({});
  const failed = await until(() => ana.timeline(roomId).find(({ failed }) => failed));
  const told =
    'Sua mensagem não foi enviada: sem conexão com o servidor. Quando a rede voltar, toque em tentar de novo.';
  await until(() => ana.timeline(roomId).at(-1)?.body === told);
  deaf = false;
  ana.resend(roomId, failed.id);
  // The first call has already set the event to sending, so this one finds no unsent event and
  // does nothing.
  ana.resend(roomId, failed.id);
  ana.resume();
  await until(() => lines(ana, roomId, 'uma vez')[0]?.id.startsWith('$'));
  // Comes after any second copy of "uma vez", so once it has arrived, the count below is final.
  await ana.submit(roomId, 'fim');
  await Promise.all([line(ana, roomId, 'fim'), line(bia, roomId, 'fim')]);
  expect([ana, bia].map((session) => lines(session, roomId, 'uma vez').length)).toEqual([1, 1]);
});

it('lets also those read what is sent again who have joined since, have a new device, or had left', async () => {
  const account = await person(testServer(), 'rui');
  const [rui, [eva, zed]] = await Promise.all([signIn(account), signInAll('eva', 'zed')]);
  const roomId = await group(eva, rui);
  await eva.enableEncryption(roomId);
  await eva.submit(roomId, 'quem vem?');
  const { id } = await line(rui, roomId, 'quem vem?');
  const zeds = await friendsTalk(eva, zed);
  await eva.submit(zeds, 'oi');
  await line(zed, zeds, 'oi');
  const comeBack = goAway(eva);
  await eva.reply(roomId, id, 'eu vou');
  await eva.submit(zeds, 'vem, Zed!');
  const unsent = (where: string) => until(() => eva.timeline(where).find((one) => one.failed));
  const [failed, invitation] = [await unsent(roomId), await unsent(zeds)];
  await rui.submit(roomId, 'eu não');
  await until(() => eva.isOffline());
  // Membership and devices change while Eva is away, so the readers at the second attempt are not
  // those of the first.
  await zed.leaveRoom(zeds);
  await zed.client.joinRoom(roomId);
  const ruisTablet = await signIn(await otherDevice(account));
  comeBack();
  eva.resend(roomId, failed.id);
  eva.resend(zeds, invitation.id);
  await eva.submit(roomId, 'levo o bolo');
  for (const reader of [rui, zed, ruisTablet]) {
    expect((await line(reader, roomId, 'eu vou')).replyTo).toMatchObject({ id });
  }
  await line(rui, roomId, 'levo o bolo');
  expect(said(rui, roomId).slice(-2)).toEqual(['eu vou', 'levo o bolo']);

  // Zed had left this talk, so sending again has to invite him back before he can read the
  // message.
  await until(() => zed.client.getRoom(zeds)!.getMyMembership() === 'invite');
  await zed.acceptInvites();
  await line(zed, zeds, 'vem, Zed!');
});

it('keeps an answer that the server did not hear, and gives back one that it refused', async () => {
  await bia.submit(room, 'vem?');
  const { id } = await line(ana, room, 'vem?');
  deaf = true;
  await ana.reply(room, id, 'já vou');
  const failed = ana.timeline(room).find(({ failed }) => failed)!;
  expect(failed).toMatchObject({ body: 'já vou', replyTo: { id } });
  deaf = false;
  ana.resend(room, failed.id);
  ana.resume();
  expect((await line(bia, room, 'já vou')).replyTo).toMatchObject({ id });

  deaf = true;
  await ana.sendText(room, 'esquece').catch(isNetworkError);
  await line(bia, room, 'esquece');
  // Ana doesn't know that the server has the message. Dropping the echo also arms a listener,
  // which redacts the event once the sync brings it.
  await ana.removeMessage(room, ana.timeline(room).find(({ failed }) => failed)!.id);
  deaf = false;
  ana.resume();
  await until(() => !lines(bia, room, 'esquece').length);
  // The same text again, but the earlier event is cancelled or redacted, so `sendText` must send a
  // new one and not take it for delivered.
  await ana.sendText(room, 'esquece');
  await line(bia, room, 'esquece');

  await ana.submit(room, '/mode +m');
  await until(() => bia.modeFlags(room).m);
  // The lookahead rejects an error text with "http" in it: people should see the reason, not the
  // request's address.
  await expect(bia.reply(room, id, 'esperando')).rejects.toThrow(/^(?!.*http)/);
  expect(bia.timeline(room).filter(({ body }) => body === 'esperando')).toEqual([]);
  await expect(bia.react(room, id)).rejects.toThrow();

  // Unlike `reply`, `submit` keeps a refused message as a failed line, which Bia can then remove.
  await bia.submit(room, 'sem voz');
  const refused = await until(() => bia.timeline(room).find(({ failed }) => failed));
  expect(bia.canRemove(room, refused)).toBe(true);
  await bia.removeMessage(room, refused.id);
  expect([bia.hasUnsent(), lines(bia, room, 'sem voz')]).toEqual([false, []]);
});

it('tells that a text from outside the room got no answer, and sends it once however often it is tried', async () => {
  deaf = true;
  // The second call finds the event kept from the first and resends it under the same transaction
  // id.
  const failures = [
    await ana.sendText(talk, 'de fora').catch(isNetworkError),
    await ana.sendText(talk, 'de fora').catch(isNetworkError),
  ];
  deaf = false;
  expect(failures).toEqual([true, true]);
  // The sync tells that it arrived after all.
  ana.resume();
  await until(() => lines(ana, talk, 'de fora')[0]?.id.startsWith('$'));
  // The kept event has been delivered by now, so this call returns without sending anything.
  await ana.sendText(talk, 'de fora');
  await ana.sendText(talk, 'depois');
  await line(bia, talk, 'depois');
  expect(lines(bia, talk, 'de fora')).toHaveLength(1);
});
