/*
 * Puts chat sessions through trouble against a test homeserver: shared nicks, a stalled sync, lost
 * or foreign answers, refusals and absences. A typical test stalls the sync with stallSync or
 * bends requests with intercept, acts through one session, then waits with until for what another
 * session sees. Three sessions and one direct conversation are set up once and shared, so
 * friendships and nicks changed in one test last into the next. Tests that compare whole timelines
 * therefore make rooms of their own, and several sign in people of their own too.
 */
import { MatrixError, Method } from 'matrix-js-sdk';
import { beforeAll, expect, it, onTestFinished } from 'vitest';
import { ask, type Person, person } from '../../server/testing';
import { refusalOf } from '../base/failures';
import { pause } from '../base/promises';
import { ChatSession } from './ChatSession';
import { CHANNEL_EVENT } from './eventTypes';
import { IGNORED } from './people/blocking';
import {
  bodies,
  channel,
  follow,
  friendsTalk,
  goAway,
  group,
  intercept,
  nick,
  numbered,
  said,
  say,
  signIn,
  signInAll,
  stallSync,
  testServer,
  until,
} from './testing';

let ana: ChatSession;
let bia: ChatSession;
let zed: ChatSession;
/**
 * Room id of the direct conversation between ana and bia. Zed is not in it, which a later test
 * uses to have a join refused.
 */
let talk: string;

beforeAll(async () => {
  [ana, bia, zed] = await signInAll('ana', 'bia', 'zed');
  talk = await friendsTalk(ana, bia);
});

/**
 * Resolves with the line whose body matches exactly. A pending line does not count, so for the
 * sender this waits until the homeserver has taken the message, not just until it is displayed.
 */
const lineWith = (session: ChatSession, roomId: string, body: string) =>
  until(() => session.timeline(roomId).find((line) => line.body === body && !line.pending));

/**
 * Awaits one line before sending the next, so the room holds them in numeric order. Counting
 * starts at 0: a count of 45 ends with "ruído 44".
 */
async function chatter(by: ChatSession, roomId: string, count: number): Promise<void> {
  for (const word of numbered('ruído', count)) await say(by, roomId, word);
}

/**
 * Loads page after page until the session says that nothing older is left, so that a comparison
 * afterwards covers the whole history.
 */
async function scrollUp(session: ChatSession, roomId: string): Promise<void> {
  while (session.canPaginate(roomId)) await session.loadOlder(roomId);
}

it('gives a role to the one member of that name, or to a whole id', async () => {
  const [one, two] = await signInAll('um', 'dois');
  const roomId = await channel(ana, [one, two]);
  await Promise.all([one.setMyName('gato'), two.setMyName('gato')]);
  // Ana's session resolves nicks from what it has synced, so both renamings must have reached her
  // before the name is ambiguous.
  await until(() => ana.members(roomId).filter(({ name }) => name === 'gato').length === 2);
  // The refusal has to offer a way out: it lists the full id, without the leading @, which the
  // command accepts a few lines further down.
  await expect(ana.submit(roomId, '/op gato')).rejects.toThrow(
    new RegExp(`^mais de uma pessoa aqui se chama gato.*${two.userId.slice(1)}`),
  );
  await expect(ana.submit(roomId, '/op gatp')).rejects.toThrow('gatp não está neste canal');
  // Zed is not in the channel, so his nick is refused here, yet his whole id is accepted below and
  // gets level 50 before he has ever joined.
  await expect(ana.setRole(roomId, nick(zed), 'o')).rejects.toThrow('não está neste canal');
  await ana.submit(roomId, `/op ${two.userId.slice(1)}`);
  await ana.submit(roomId, `/op ${zed.userId}`);
  // "um" still has 0, which shows that the ambiguous command changed nobody before it threw.
  expect(ana.powerLevels(roomId).users).toEqual({
    [ana.userId]: 100,
    [one.userId]: 0,
    [two.userId]: 50,
    [zed.userId]: 50,
  });
});

it('invites nobody who left under the name of somebody else, nor a name that nobody has', async () => {
  const roomId = await channel(ana, [zed]);
  const path = `/rooms/${encodeURIComponent(roomId)}/state/m.room.member/${zed.userId}`;
  // Sent as a raw request, because the leave event itself must carry bia's nick. Zed's last
  // membership now bears the name of somebody else.
  await ask(zed.creds as Person, 'PUT', path, { membership: 'leave', displayname: nick(bia) });
  await until(() => ana.client.getRoom(roomId)!.getMember(zed.userId)!.membership === 'leave');
  await expect(ana.invite(roomId, nick(bia))).rejects.toThrow('mais de uma pessoa');
  await expect(ana.invite(roomId, 'ninguem')).rejects.toThrow('ninguem não tem conta aqui');
});

it('lets no namesake into a channel, nor read what was written to a friend', async () => {
  const [luana, lua] = await signInAll('luana', 'lua');
  const shared = await group(luana, ana);
  await luana.setMyName(nick(lua));
  // Ana learns of Luana's new nick through the group they share; before that the nick would still
  // point to one person.
  await until(() => ana.knownPeople().some(({ name }) => name === nick(lua)));
  const roomId = await channel(ana, []);
  await expect(ana.invite(roomId, nick(lua))).rejects.toThrow('mais de uma pessoa');
  await Promise.all([ana.setFriend(lua.userId, true), ana.setFriend(luana.userId, true)]);
  // Both namesakes are friends by now, yet the message must reach lua. Luana's empty inviteKey
  // shows that no conversation was opened with her instead.
  await ana.submit(talk, `/msg ${nick(lua)} segredo`);
  await until(() => lua.inviteKey());
  expect(luana.inviteKey()).toBe('');
  // Whoever was called so where Ana no longer is may have another nick by now.
  await ana.leaveRoom(shared);
  // The same invitation threw above while the shared group was known, so the group has to vanish
  // from Ana's session before it is tried again.
  await until(() => !ana.room(shared));
  await ana.invite(roomId, nick(lua));
});

it('knows only the services and bridges of its own homeserver', () => {
  const hidden = (server: string) => ['chanserv', 'vorlabridge-7'].map((name) => ana.isInvisible(`@${name}:${server}`));
  expect([hidden(ana.serverName()), hidden('outro.net')]).toEqual([
    [true, true],
    [false, false],
  ]);
  // A service name on a foreign server gets no exemption in dmCheck: it falls through to the
  // ordinary friend check, which refuses a stranger.
  expect([ana.isBot('@chanserv:outro.net'), ana.dmCheck('@nickserv:outro.net').ok]).toEqual([false, false]);
});

it("runs no command that a room's name brings into an alias", async () => {
  const roomId = await group(zed, ana);
  await zed.client.setRoomName(roomId, '/aliases add oi /part');
  await ana.saveAlias('aqui', { text: '$chan é demais' });
  // The alias inserts the room name that Ana's session knows. With it, "$chan é demais" expands to
  // "/aliases add oi /part é demais", which begins like a command.
  await until(() => ana.room(roomId)?.name.startsWith('/'));
  await ana.submit(roomId, '/aqui');
  // Had the expanded text been run, a second alias "oi" would be listed here.
  expect([...ana.aliasDefs().keys()]).toEqual(['aqui']);
  await lineWith(zed, roomId, '/aliases add oi /part é demais');
});

it('shows what was sent and deleted during an absence as it is, once and in its place', async () => {
  const roomId = await channel(bia, [ana]);
  const regretted = await say(bia, roomId, 'não devia ter dito');
  await chatter(bia, roomId, 45);
  await until(() => said(ana, roomId).length);
  await lineWith(ana, roomId, 'ruído 44');
  // Brings the line that is about to be deleted into Ana's timeline, so its removal must later
  // reach a line that she already holds.
  await scrollUp(ana, roomId);
  const resume = await stallSync(ana);
  await ana.submit(roomId, 'minha');
  // Fixes the order in the room: "minha" is stored before the deletion and the next fifty lines.
  await lineWith(bia, roomId, 'minha');
  await bia.removeMessage(roomId, regretted);
  await chatter(bia, roomId, 50);
  resume();
  // The first batch ended at 44, so this body can only come from the second one.
  await lineWith(ana, roomId, 'ruído 49');
  // Checked before scrolling, so the newest line must be last even while the gap is unfilled. The
  // soft check lets the full comparison below run as well.
  expect.soft(said(ana, roomId).at(-1)).toBe('ruído 49');
  await scrollUp(ana, roomId);
  // 45 + 1 + 50 makes 96 lines. Bodies 0 to 44 occur twice, so dropping lines by equal text would
  // fail here just as a repeated line would.
  expect(said(ana, roomId)).toEqual([...numbered('ruído', 45), 'minha', ...numbered('ruído', 50)]);
});

it('shows a line once whose answer is lost after the history has brought it', async () => {
  const roomId = await channel(bia, [ana]);
  const resume = await stallSync(ana);
  const answer = Promise.withResolvers<Response>();
  // The request does reach the homeserver; only its answer is held back. The session cannot yet
  // know that its message was stored.
  intercept(ana, (address, send) => (address.includes('/send/') ? send().then(() => answer.promise) : send()));
  const sending = ana.submit(roomId, 'minha');
  await lineWith(bia, roomId, 'minha');
  await chatter(bia, roomId, 41);
  resume();
  await lineWith(ana, roomId, 'ruído 40');
  await scrollUp(ana, roomId);
  // Fails the way fetch does when the network drops, after the history has already shown the
  // message. The submit must still resolve, without leaving a second copy.
  answer.reject(new TypeError('fetch failed'));
  await sending;
  expect(said(ana, roomId)).toEqual(['minha', ...numbered('ruído', 41)]);
});

it('goes on soon after a message and a call of which only the answers are lost', async () => {
  const lost = new Set<string>();
  intercept(ana, async (address, send) => {
    const answer = await send();
    const kind = /\/send\/([^/]+)/.exec(address)?.[1];
    // The first answer for each event type is swapped for a 502 although the homeserver has stored
    // the event; later ones pass. The type is the path segment after /send/, such as
    // m.room.message.
    if (!kind || lost.has(kind)) return answer;
    lost.add(kind);
    return new Response('<html>Bad gateway', { status: 502 });
  });
  const roomId = await group(ana, bia);
  // Neither is awaited, so "dois" is queued while the fate of "um" is still open and must not
  // overtake it.
  for (const text of ['um', 'dois']) void ana.submit(roomId, text);
  ana.announceCall(roomId, false);
  ana.cancelCall(roomId);
  await Promise.all([
    until(() => said(bia, roomId).includes('dois'), 15_000),
    until(() => bia.ringer.heard.size === 2, 15_000),
  ]);
  // Two event types lost an answer, nothing is left ringing for bia, and the repeated sending has
  // doubled no line.
  expect([lost.size, bia.ringing(), said(ana, roomId)]).toEqual([2, null, ['um', 'dois']]);
});

it('goes on around a failed line, and takes its note back once it is sent', async () => {
  const roomId = await channel(bia, [ana]);
  const comeBack = goAway(ana);
  await ana.submit(roomId, 'falhou');
  // The failed line keeps this id, which is used below both for the refused reply and for the
  // resend.
  const { id } = await until(() => ana.timeline(roomId).find(({ failed }) => failed));
  comeBack();
  await say(bia, roomId, 'depois');
  await lineWith(ana, roomId, 'depois');
  // The room's preview must show bia's later line, not the failed one or the note about it.
  expect.soft(ana.room(roomId)!.lastBody).toBe('depois');
  await expect.soft(ana.reply(roomId, id, 'resposta')).rejects.toThrow('a mensagem ainda não foi enviada');
  // A function, because the timeline is read afresh: one note before the resend, none after it.
  const notes = () => bodies(ana, roomId).filter((body) => body.includes('não foi enviada'));
  expect(notes()).toHaveLength(1);
  ana.resend(roomId, id);
  await lineWith(bia, roomId, 'falhou');
  expect(notes()).toEqual([]);
});

it('sends what waits behind a refused message', async () => {
  const [moderated, open] = [await channel(bia, [ana]), await channel(bia, [ana])];
  await bia.submit(moderated, '/mode +m');
  // In one room Ana has no voice; in the other, 70,000 characters exceed the 65,536 bytes that
  // Matrix allows for an event. Promise.all also demands that no submit rejects: a refusal has to
  // appear in the conversation instead.
  await Promise.all([
    ana.submit(moderated, 'calada'),
    ana.submit(open, 'x'.repeat(70_000)),
    ana.submit(open, 'um'),
    ana.submit(open, 'dois'),
  ]);
  await until(() => ana.timeline(open).some(({ body, pending }) => body === 'dois' && !pending));
  // No longer pending does not by itself mean sent, hence the separate look at failed.
  expect(ana.timeline(open).find(({ body }) => body === 'dois')!.failed).toBe(false);
  await until(() => said(bia, open).join() === 'um,dois');
  await lineWith(ana, moderated, 'Sua mensagem não foi enviada: você não tem voz ou cargo para isso aqui');
});

it('asks back a partner who left, who then reads what was sent', async () => {
  const [eva, rui] = await signInAll('eva', 'rui');
  const roomId = await friendsTalk(eva, rui);
  await rui.leaveRoom(roomId);
  // Ana's counterpart here, eva, must know that she is alone in the room, since that is what makes
  // an invitation necessary.
  await until(() => eva.room(roomId)!.joined === 1);
  await Promise.all([eva.submit(roomId, 'volta'), eva.submit(roomId, 'por favor')]);
  await lineWith(eva, roomId, 'por favor');
  // The invitation is for the same room, not a new conversation, so rui finds the lines written
  // while he was away.
  await until(() => rui.inviteKey() === roomId, 5000);
  await follow(rui, roomId);
  await until(() => said(rui, roomId).join() === 'volta,por favor');
});

it('makes a second change while the sync stalls, and keeps the first', async () => {
  const roomId = await channel(ana, []);
  const resume = await stallSync(ana);
  // Both settings live in one state event, and writing state replaces its whole content. With the
  // sync stalled, the second write cannot learn of the first from the room's state, yet must
  // include min_age.
  void ana.setMinAge(roomId, 16);
  void ana.setAutoRole(roomId, false);
  // Asks the homeserver directly, since the session's own copy stands still. A failed request
  // counts as null, so the polling goes on.
  const stored = () => ana.client.getStateEvent(roomId, CHANNEL_EVENT, '').catch(() => null);
  await expect.poll(stored, { timeout: 15_000, interval: 250 }).toEqual({ min_age: 16, auto_role: false });
  resume();
});

it('saves nothing over records that the first sync has yet to bring, or that the homeserver refuses to show', async () => {
  const creds = await person(testServer(), 'eva');
  const first = await signIn(creds);
  await first.setBlocked(zed.userId, true);
  first.stop();
  const second = new ChatSession(creds);
  onTestFinished(() => second.stop());
  // The block is requested 200 ms before the session starts. Saving at once would replace the
  // stored list, zed included, with bia alone.
  await Promise.all([second.setBlocked(bia.userId, true), pause(200).then(() => second.start())]);
  expect(second.blockedUsers()).toEqual([bia.userId, zed.userId]);
  const refusal = Response.json({ errcode: 'M_FORBIDDEN' }, { status: 403 });
  // A Response body can be read once, so bodyUsed turns true when the client has read the refusal,
  // and later requests go through.
  intercept(second, async (address, send) => (address.endsWith(IGNORED) && !refusal.bodyUsed ? refusal : send()));
  await expect(second.setBlocked(ana.userId, true)).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
});

it('neither rejoins nor sends again once it has ended', async () => {
  const eva = await signIn('eva');
  await eva.setAutoRejoin(true);
  const [roomId, other] = [await channel(ana, [eva]), await channel(ana, [eva])];
  const asked: string[] = [];
  intercept(eva, async (address, send) => {
    if (/\/(send|join)\//.test(address)) asked.push(address);
    const refusal = { errcode: 'M_LIMIT_EXCEEDED', retry_after_ms: 1500 };
    return address.includes('/send/') ? Response.json(refusal, { status: 429 }) : send();
  });
  // Stops the session inside the very notification that tells of the kick, the moment at which an
  // automatic rejoin would be due.
  const kicked = new Promise((resolve) => eva.subscribe(() => eva.room(roomId)?.left && resolve(eva.stop())));
  await eva.submit(other, 'oi');
  await until(() => asked.length);
  await Promise.all([ana.kick(roomId, eva.userId), kicked]);
  const before = asked.length;
  // Longer than the 1500 ms after which the homeserver allowed another try, so a retry left
  // scheduled would show up in asked.
  await pause(2000);
  expect(asked).toHaveLength(before);
});

it("tells the homeserver's everyday refusals in Portuguese, and the network's own as they are", async () => {
  const roomId = await channel(ana, [zed]);
  const told = (error: unknown) => refusalOf(error);
  expect.soft(await ana.unban(roomId, zed.userId).catch(told)).toBe('essa pessoa não está bloqueada neste canal');
  await ana.ban(roomId, zed.userId);
  await expect.soft(zed.joinRoomId(roomId)).rejects.toThrow('você está bloqueado neste canal');
  await expect.soft(zed.joinRoomId(talk)).rejects.toThrow('só entra quem for convidado');
  expect.soft(await ana.kick(roomId, bia.userId).catch(told)).toBe('essa pessoa não está aqui');
  const path = `/rooms/${encodeURIComponent(roomId)}/send/m.room.message/large`;
  // Goes through the client rather than submit, so that the homeserver's own refusal reaches
  // refusalOf.
  const large = ana.client.http.authedRequest(Method.Put, path, undefined, {
    msgtype: 'm.text',
    body: 'x'.repeat(70_000),
  });
  expect.soft(await large.catch(told)).toBe('grande demais para o servidor');
  // Shares its code with everyday refusals but brings its own Portuguese text, which must come
  // through unchanged.
  const own = new MatrixError({ errcode: 'M_FORBIDDEN', error: 'este canal é para maiores de 18 anos' }, 403);
  expect(refusalOf(own)).toBe('este canal é para maiores de 18 anos');
});

it("takes a proxy's page for no answer of the homeserver", async () => {
  const { room_id: invitation } = await zed.client.createRoom({ invite: [ana.userId] });
  const room = await until(() => ana.client.getRoom(invitation));
  // An HTML 404 has no Matrix error code, so it proves nothing about a room, an alias or an
  // account.
  intercept(ana, async (address, send) =>
    /\/(join|directory|profile|pushrules)\//.test(address) ? new Response('<h1>404</h1>', { status: 404 }) : send(),
  );
  await expect.soft(ana.joinInvite(room)).rejects.toThrow('404');
  // Null is neither taken nor free: the question stays open.
  expect.soft(await ana.channelTaken('praia')).toBeNull();
  await expect.soft(ana.ensureAccount(bia.userId)).resolves.toBeUndefined();
  await expect.soft(ana.setNotify(talk, 'all')).rejects.toThrow('404');
  // The failed join must not cost Ana the invitation.
  expect(room.getMyMembership()).toBe('invite');
});

it('calls people by the nick that they took after leaving a room, also after an absence', async () => {
  const [eva, rui] = await signInAll('eva', 'rui');
  const left = await friendsTalk(eva, rui);
  const shared = await group(eva, rui);
  const resume = await stallSync(eva);
  // Rui leaves before he renames himself, so the old conversation never receives the new nick. Eva
  // can learn it through the group they still share, here from behind 45 lines.
  await rui.leaveRoom(left);
  await rui.setMyName('Rubens');
  await chatter(rui, shared, 45);
  resume();
  await until(() => eva.room(left)!.name === 'Rubens');
  await rui.setMyName('Rubi');
  await until(() => eva.room(left)!.name === 'Rubi');
});

it('names a group without a name by its people', async () => {
  const more = await Promise.all([person(testServer(), 'eva'), person(testServer(), 'rui')]);
  const two = await ana.createGroup([bia.userId, zed.userId]);
  const four = await ana.createGroup([bia, zed, ...more].map(({ userId }) => userId));
  await expect.poll(() => ana.room(two)?.name).toBe(`${nick(bia)} e ${nick(zed)}`);
  // Two people are both named; with four, the first is named and the remaining three are counted.
  await expect.poll(() => ana.room(four)?.name).toBe(`${nick(bia)} e mais 3`);
});
