import { expect, it } from 'vitest';
import { person } from '../../../server/testing';
import { channel, flood, intercept, numbered, signIn, signInAll, stallSync, testServer, until } from '../testing';

it('holds topics with replies and files, for those who were there', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await channel(ana, [bia, caio]);
  const notes = new File(['notas'], 'notas.txt', { type: 'text/plain' });
  const attachment = await ana.uploadAttachment(roomId, notes);
  const post = await ana.forumPost(roomId, ` ${'t'.repeat(250)}`, ' Como faço? ', 'duvidas', [attachment]);
  await bia.forumReply(roomId, post, 'Assim.');
  const [topic] = await bia.forum(roomId);
  const answer = topic!.replies[0]!.id;
  await ana.forumReply(roomId, post, '', [attachment], answer);
  await caio.forumResolve(roomId, post, true);

  const file = { url: expect.stringMatching(/^mxc:/), name: 'notas.txt', mimetype: 'text/plain', size: 5 };
  const seen = await bia.forum(roomId);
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
  await ana.forumResolve(roomId, post, true, answer);
  expect(await caio.forum(roomId)).toMatchObject([{ resolved: true, solution: answer }]);

  const late = await signIn('dora');
  await late.joinRoomId(roomId);
  await until(() => late.client.getRoom(roomId));
  expect(await late.forum(roomId)).toEqual([]);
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
  expect((await ana.client.fetchRoomEvent(roomId, old)).type).toBe('m.room.encrypted');
  await until(async () => (await ana.forum(roomId)).length === 3);
  await flood(ana, roomId, numbered('mensagem', 45));

  ana.stop();
  const again = await signIn(account);
  const titles = async () => (await again.forum(roomId)).map(({ title }) => title);
  expect(again.timeline(roomId).some(({ id }) => id === old)).toBe(false);
  expect(await titles()).toEqual(['Engano', 'Segredo antigo', 'Antes da cifra']);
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
  await until(async () => (await ana.forum(roomId)).length);
  await ana.setBlocked(bia.userId, true);
  await until(() => ana.client.isUserIgnored(bia.userId));
  expect(await ana.forum(roomId)).toEqual([]);
});

it('refuses what says nothing, and waits in slow mode', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  await expect(bia.forumPost(roomId, ' ', 'texto')).rejects.toThrow('dê um título ao tópico');
  await expect(bia.forumReply(roomId, '$x', ' ')).rejects.toThrow('escreva a resposta');
  await ana.setModes(roomId, [{ sign: '+', mode: 'W', arg: '30' }]);
  await until(() => bia.modeFlags(roomId).slow === 30);
  for (const { client } of [ana, bia]) await client.sendMessage(roomId, { msgtype: 'm.text', body: 'oi' } as never);
  await expect(bia.forumReply(roomId, '$x', 'já')).rejects.toThrow(/^modo lento: espere \d+s$/);
  await ana.forumPost(roomId, 'Sem espera', '');
});

it('opens a feature to the roles that it names', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const may = () => [bia.canPostForum(roomId), bia.canScheduleEvents(roomId), bia.canStartVoice(roomId)];
  expect(may()).toEqual([true, false, true]);
  await ana.setCommunity(roomId, 'forum', { off: true });
  await ana.setCommunity(roomId, 'events', { roles: [''] });
  await ana.setCommunity(roomId, 'voice', { roles: ['o'] });
  await until(() => may().join() === 'false,true,false');
  expect([ana.isChannelStaff(roomId), bia.isChannelStaff(roomId)]).toEqual([true, false]);
});

it.each([
  ['before the sync has brought it', true],
  ['after the sync has brought it', false],
])('sends a topic once when its answer was lost, tried again %s', async (_, isStalled) => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const resume = isStalled ? await stallSync(ana) : undefined;
  let sent = 0;
  intercept(ana, async (address, send) => {
    const answer = await send();
    if (address.includes('/send/') && !sent++) throw new TypeError('fetch failed');
    return answer;
  });
  const post = () => ana.forumPost(roomId, 'Uma vez só', '');
  const notices = () => ana.timeline(roomId).filter(({ forum }) => forum);
  await expect(post()).rejects.toThrow();
  if (!isStalled) await until(() => notices().length);
  const id = await post();
  resume?.();
  await until(() => notices()[0]?.id === id && !notices()[0]!.pending);
  expect(notices()).toHaveLength(1);
  expect(await bia.forum(roomId)).toMatchObject([{ id }]);
});
