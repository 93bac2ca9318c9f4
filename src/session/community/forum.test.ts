/*
 * Drives signed-in chat sessions against a test server and checks what each one reads of a
 * channel's forum. One session posts, answers or resolves, and another picks that up through its
 * own sync, so expectations on a second session mostly wait in `until` first. `intercept` stands
 * between a session and the server to count requests, shrink pages or lose answers. `stallSync`
 * holds a session's sync back until its `resume` is called, which together with a flood of
 * messages leaves a gap in the timeline. The later cases are about such races between reading,
 * sending and syncing.
 */
import { RoomEvent } from 'matrix-js-sdk';
import { expect, it, vi } from 'vitest';
import { person } from '../../../server/testing';
import type { ChatSession } from '../ChatSession';
import { channel, flood, intercept, numbered, say, signIn, signInAll, stallSync, testServer, until } from '../testing';

it('holds topics with replies and files, for those who were there', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await channel(ana, [bia, caio]);
  const notes = new File(['notas'], 'notas.txt', { type: 'text/plain' });
  const attachment = await ana.uploadAttachment(roomId, notes);
  // The title is trimmed first and then cut, so the leading space costs nothing and 200 of the 250
  // letters remain. The body loses its outer spaces too.
  const post = await ana.forumPost(roomId, ` ${'t'.repeat(250)}`, ' Como faço? ', 'duvidas', [attachment]);
  await bia.forumReply(roomId, post, 'Assim.');
  // The first reply has to reach bia before its id can be taken for the `replyTo` and the solution
  // below.
  const [topic] = await whenAnswered(bia, roomId, 1);
  const answer = topic!.replies[0]!.id;
  // Caio neither opened the topic nor counts as staff here, so his mark must have no effect. It is
  // sent before the second reply, so by the time bia sees two replies his mark has had its chance
  // to count.
  await caio.forumResolve(roomId, post, true);
  // An empty body is accepted because a file comes with it.
  await ana.forumReply(roomId, post, '', [attachment], answer);

  const file = { url: expect.stringMatching(/^mxc:/), name: 'notas.txt', mimetype: 'text/plain', size: 5 };
  const seen = await whenAnswered(bia, roomId, 2);
  expect(seen).toMatchObject([
    {
      id: post,
      title: 't'.repeat(200),
      body: 'Como faço?',
      category: 'duvidas',
      senderName: ana.myName(),
      attachments: [file],
      replies: [
        { body: 'Assim.', senderName: bia.myName() },
        { attachments: [file], replyTo: { id: answer } },
      ],
    },
  ]);
  expect(seen[0]).not.toHaveProperty('resolved');
  // The same mark from ana, who opened the topic, does count, and names the reply that solved it.
  await ana.forumResolve(roomId, post, true, answer);
  const solved = { id: post, resolved: true, solution: answer };
  await until(async () => (await caio.forum(roomId))[0]!.resolved);
  expect(await caio.forum(roomId)).toMatchObject([solved]);

  // Somebody who joins afterwards starts with an empty forum and sees topics from then on. An
  // empty body is no obstacle, since a topic needs just its title.
  const late = await signIn('dora');
  await late.joinRoomId(roomId);
  await until(() => late.client.getRoom(roomId));
  expect(await late.forum(roomId)).toEqual([]);
  const next = await ana.forumPost(roomId, 'Depois dela', '');
  await until(async () => (await late.forum(roomId))[0]?.id === next);
});

/** The topics as soon as the first one has so many replies. */
const whenAnswered = (session: ChatSession, roomId: string, replies: number) =>
  until(async () => {
    const topics = await session.forum(roomId);
    // The count must match exactly: `until` keeps asking while this gives undefined, and one reply
    // too many would never match.
    return topics[0]?.replies.length === replies ? topics : undefined;
  });

it('reads a forum of many pages whole, and after an absence only what that left out', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia] = await Promise.all([signIn(account), signIn('bia')]);
  const roomId = await channel(ana, [bia]);
  const post = await ana.forumPost(roomId, 'Muitas respostas', '');
  // The topic and its seven replies make eight forum events, which is four pages of two; a fifth
  // request then finds the end.
  for (const words of numbered('resposta', 7)) await bia.forumReply(roomId, post, words);
  // Each mistake leaves a redaction in the room. A first reading doesn't ask for redactions, as it
  // has no earlier events to remove, so these must not add to the page count.
  const mistake = async () => bia.client.redactEvent(roomId, await say(bia, roomId, 'engano'));
  for (let i = 0; i < 6; i += 1) await mistake();
  await flood(bia, roomId, numbered('mensagem', 45));
  // This last redaction is the newest event that the next session loads. Once that session has
  // read everything it counts as known, and a page that holds it closes the gap further down.
  await mistake();
  ana.stop();

  const again = await signIn(account);
  let pages = 0;
  // The code asks for pages of 1000, which are asked for again with a limit of two. That second
  // request comes through here as well, and is the one counted, so that no page is counted twice.
  intercept(again, (address, send) => {
    if (!address.includes('/messages?')) return send();
    if (address.includes('limit=2&')) pages += 1;
    const headers = { authorization: `Bearer ${account.accessToken}` };
    return address.includes('limit=2&') ? send() : fetch(address.replace(/limit=\d+/, 'limit=2'), { headers });
  });
  const replies = async () => (await again.forum(roomId))[0]?.replies.map(({ body }) => body);
  expect(await replies()).toEqual(numbered('resposta', 7));
  // Eight events and the end, but none of the deletions.
  expect(pages).toBe(5);

  const resume = await stallSync(again);
  // The removed reply was read before the absence, so the session can learn of its removal just
  // from the redaction inside the gap. That is why redactions are asked for once something has
  // been found.
  await bia.removeCommunity(roomId, (await bia.forum(roomId))[0]!.replies[0]!.id);
  await bia.forumReply(roomId, post, 'mais uma');
  // So many messages at once are more than a sync brings, so the room drops its loaded timeline
  // and a gap opens before the new one.
  await flood(bia, roomId, numbered('outra', 45));
  pages = 0;
  resume();
  await until(async () => (await replies())?.at(-1) === 'mais uma');
  expect(await replies()).toEqual([...numbered('resposta', 7).slice(1), 'mais uma']);
  // The new reply and the redaction fill the first page, and the next one reaches the redaction
  // known from before. Reading back to the beginning would take more than three pages.
  expect(pages).toBeLessThan(4);
});

it('finds the topics also where the homeserver takes a page of events first, and filters it then', async () => {
  const account = await person(testServer(), 'ana');
  const ana = await signIn(account);
  const roomId = await channel(ana, []);
  await ana.forumPost(roomId, 'Lá atrás', '');
  await flood(ana, roomId, numbered('mensagem', 60));
  ana.stop();

  const again = await signIn(account);
  // Imitates a homeserver that takes its page by the filter's own limit, ten if there is none, and
  // drops the other types afterwards.
  intercept(again, async (address, send) => {
    if (!address.includes('types')) return send();
    const asked = new URL(address);
    const { types, limit = 10 } = JSON.parse(asked.searchParams.get('filter')!);
    asked.searchParams.delete('filter');
    asked.searchParams.set('limit', limit);
    const answer = await fetch(asked, { headers: { authorization: `Bearer ${account.accessToken}` } });
    const page = (await answer.json()) as { chunk: { type: string }[]; end?: string };
    const chunk = page.chunk.filter(({ type }) => types.includes(type));
    // A page left empty by the filter also loses its `end`, which the reader takes for the
    // beginning of the room. The topic is found because the filter itself asks for a large page
    // that reaches past the flood.
    return Response.json({ chunk, end: chunk.length ? page.end : undefined });
  });
  expect(await again.forum(roomId)).toMatchObject([{ title: 'Lá atrás' }]);
});

it('finds encrypted topics, also far back', async () => {
  const account = await person(testServer(), 'ana');
  const [ana, bia] = await Promise.all([signIn(account), signIn('bia')]);
  expect([ana.cryptoReady, bia.cryptoReady]).toEqual([true, true]);
  const roomId = await channel(ana, [bia]);
  const clear = await ana.forumPost(roomId, 'Antes da cifra', '');
  await ana.enableEncryption(roomId);
  await until(() => bia.isEncrypted(roomId));
  const old = await bia.forumPost(roomId, 'Segredo antigo', 'só aqui');
  const wrong = await bia.forumPost(roomId, 'Engano', '');
  // The server sees just the encrypted type, so asking it for the forum's own types would miss
  // this topic.
  expect((await ana.client.fetchRoomEvent(roomId, old)).type).toBe('m.room.encrypted');
  // Ana must have read all three topics before she stops, so that the keys have reached her.
  await until(async () => (await ana.forum(roomId)).length === 3);
  await flood(ana, roomId, numbered('mensagem', 45));

  ana.stop();
  const again = await signIn(account);
  const titles = async () => (await again.forum(roomId)).map(({ title }) => title);
  // Proves that the old topic lies before the loaded timeline, so that the titles below have to
  // come from pagination.
  expect(again.timeline(roomId).some(({ id }) => id === old)).toBe(false);
  expect(await titles()).toEqual(['Engano', 'Segredo antigo', 'Antes da cifra']);
  // Topics are ordered by their latest activity: a reply lifts the oldest one from last place to
  // first.
  await again.forumReply(roomId, clear, 'voltou');
  expect(await titles()).toEqual(['Antes da cifra', 'Engano', 'Segredo antigo']);
  await bia.removeCommunity(roomId, wrong);
  await until(async () => (await titles()).join() === 'Antes da cifra,Segredo antigo');
});

it('leaves out the encrypted topics of somebody who is blocked later', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  await ana.enableEncryption(roomId);
  await until(() => bia.isEncrypted(roomId));
  await bia.forumPost(roomId, 'Chato', '');
  // The topic must have been there and readable once; otherwise the empty forum at the end would
  // prove nothing about blocking.
  await until(async () => (await ana.forum(roomId)).length);
  await ana.setBlocked(bia.userId, true);
  await until(() => ana.client.isUserIgnored(bia.userId));
  expect(await ana.forum(roomId)).toEqual([]);
});

it('refuses what says nothing, and waits in slow mode', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  await expect(bia.forumPost(roomId, ' ', 'texto')).rejects.toThrow('dê um título ao tópico');
  // The post `$x` doesn't exist, but that isn't noticed: the empty text is refused before anything
  // is sent.
  await expect(bia.forumReply(roomId, '$x', ' ')).rejects.toThrow('escreva a resposta');
  await ana.setModes(roomId, [{ sign: '+', mode: 'W', arg: '30' }]);
  await until(() => bia.modeFlags(roomId).slow === 30);
  // Sent through the client directly, past the session's own checks, so that both have just spoken
  // when slow mode is asked. Bia has to wait then, while ana as the channel's operator doesn't.
  for (const { client } of [ana, bia]) await client.sendMessage(roomId, { msgtype: 'm.text', body: 'oi' } as never);
  await expect(bia.forumReply(roomId, '$x', 'já')).rejects.toThrow(/^modo lento: espere \d+s$/);
  await ana.forumPost(roomId, 'Sem espera', '');
});

it('opens a feature to the roles that it names', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await channel(ana, [bia, caio], [0, 25]);
  const may = () => [bia.canPostForum(roomId), bia.canScheduleEvents(roomId), bia.canStartVoice(roomId)];
  expect(may()).toEqual([true, false, true]);
  expect([ana, bia, caio].map((one) => one.isChannelStaff(roomId))).toEqual([true, false, true]);
  await ana.setCommunity(roomId, 'forum', { off: true });
  // The empty role stands for members without any, which lets bia schedule events. Naming just `o`
  // for voice shuts her out there.
  await ana.setCommunity(roomId, 'events', { roles: [''] });
  await ana.setCommunity(roomId, 'voice', { roles: ['o'] });
  // The three settings arrive one by one, so the joined string is compared until the last of them
  // has come.
  await until(() => may().join() === 'false,true,false');
});

it.each([
  ['before the sync has brought it', true],
  ['after the sync has brought it', false],
])('sends a topic once when its answer was lost, tried again %s', async (_, isStalled) => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const resume = isStalled ? await stallSync(ana) : undefined;
  let sent = 0;
  // The request does reach the server and just its first answer is thrown away, so the topic
  // exists although the sender is told of a failure.
  intercept(ana, async (address, send) => {
    const answer = await send();
    if (address.includes('/send/') && !sent++) throw new TypeError('fetch failed');
    return answer;
  });
  const post = () => ana.forumPost(roomId, 'Uma vez só', '');
  const notices = () => ana.timeline(roomId).filter(({ forum }) => forum);
  await expect(post()).rejects.toThrow();
  if (!isStalled) await until(() => notices().length);
  // Trying again must lead to the topic that is already there, not to a second one.
  const id = await post();
  resume?.();
  await until(() => notices()[0]?.id === id && !notices()[0]!.pending);
  expect(notices()).toHaveLength(1);
  expect(await bia.forum(roomId)).toMatchObject([{ id }]);
});

it('knows a topic as sent that the sync brings before its answer is given up', async () => {
  const ana = await signIn('ana');
  const roomId = await channel(ana, []);
  const notices = () => ana.timeline(roomId).filter(({ forum, pending }) => forum && !pending);
  intercept(ana, async (address, send) => {
    const answer = await send();
    if (!address.includes('/send/')) return answer;
    // Holds the failure back until the sync has delivered the topic. `notices` leaves out pending
    // lines, so the sender's own local copy doesn't end the wait.
    await until(() => notices().length);
    throw new TypeError('fetch failed');
  });
  // Resolves in spite of the failed request, because the event is known by then to have arrived.
  const id = await ana.forumPost(roomId, 'Uma vez só', '');
  expect(notices()).toMatchObject([{ id }]);
});

/** Keeps whoever reads the forum next waiting for the room's members until `load` is called. */
function holdMembers({ client }: ChatSession, roomId: string) {
  const room = client.getRoom(roomId)!;
  const { promise: loaded, resolve: load } = Promise.withResolvers<boolean>();
  // Just the next call gets the held promise; later ones go to the room's own method again.
  vi.spyOn(room, 'loadMembersIfNeeded').mockReturnValueOnce(loaded);
  return { room, load };
}

it('holds a topic that came encrypted while the forum was being read', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  await ana.enableEncryption(roomId);
  await until(() => bia.isEncrypted(roomId));
  const { room, load } = holdMembers(bia, roomId);
  // Deliberately not awaited: this reading hangs on the members until the topic arrives.
  bia.forum(roomId, 'recent');
  const next = new Promise((resolve) =>
    room.once(RoomEvent.Timeline, () => {
      // Lets the first reading go on and starts a second at the very moment the event is added,
      // when it may not be decrypted yet. The second must still give the topic.
      load(true);
      resolve(bia.forum(roomId));
    }),
  );
  await ana.forumPost(roomId, 'Segredo', '');
  expect(await next).toMatchObject([{ title: 'Segredo' }]);
});

it('holds all topics when a long absence ends while the forum is being read', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  await ana.forumPost(roomId, 'Antes', '');
  await until(() => bia.timeline(roomId).some(({ forum }) => forum));
  const resume = await stallSync(bia);
  await ana.forumPost(roomId, 'Enquanto isso', '');
  await flood(ana, roomId, numbered('mensagem', 45));
  const { room, load } = holdMembers(bia, roomId);
  // The reading continues exactly when the room replaces its timeline, so it began on the old one
  // and has to notice the new one.
  room.once(RoomEvent.TimelineReset, () => load(true));
  // Awaiting this before `resume` would hang, since the reset that releases it needs the sync.
  const topics = bia.forum(roomId);
  resume();
  expect(await topics).toMatchObject([{ title: 'Enquanto isso' }, { title: 'Antes' }]);
});
