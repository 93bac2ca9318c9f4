/*
 * Types lines as two users who share a channel and checks what each of them then sees. The large
 * table runs one row after another on the same room, so rows depend on earlier ones: the alias
 * deleted in one is missing in the next, and slow mode is on just between two of them. `forget`
 * marks everything seen so far, which leaves `news` with the effects of the current line. The
 * later tests mostly make rooms of their own, where membership or aliases would disturb the shared
 * one.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { parseClipMark } from '../../text/clips';
import { stripFormat } from '../../text/format';
import type { ChatSession } from '../ChatSession';
import { channel, signIn, until } from '../testing';

let ana: ChatSession;
let bia: ChatSession;
let room: string;

beforeAll(async () => {
  [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  room = await channel(ana, [bia]);
  const isGreeted = (session: ChatSession) =>
    session.timeline(room).some(({ body }) => body.includes('define os modos'));
  // The channel's opening lines must have reached both sides before the first row; arriving later,
  // they would count as news of that row.
  await until(() => isGreeted(ana) && isGreeted(bia));
});

/** Fills in the placeholders of the tables below: "{ana}" and "{bia}" become nicks, any other the room's name. */
const named = (text: string) =>
  text.replace(/\{(\w+)\}/g, (_, name) => ({ ana, bia })[name as 'ana']?.myName() ?? ana.room(room)!.name);

/**
 * Ids of lines seen before the last `forget`. `news` gives the newer ones without local echoes: what people did, and
 * what only the app said.
 */
const known = new Set<string>();
/**
 * The key includes the user, since both sessions show the same event under the same id: what one
 * has seen may still be new to the other.
 */
const look = (session: ChatSession) =>
  session.timeline(room).filter(({ id, pending }) => !pending && !known.has(`${session.userId} ${id}`));
const news = (session: ChatSession) => {
  const shown = (isLocal: boolean) =>
    look(session)
      .filter(({ id }) => id.startsWith('local:') === isLocal)
      .map(({ kind, body }) => (isLocal ? '' : `${kind}: `) + stripFormat(body));
  return { done: shown(false), told: shown(true) };
};
const forget = () => {
  for (const session of [ana, bia]) for (const { id } of look(session)) known.add(`${session.userId} ${id}`);
};

/** Who types what, what both then see, and what only the typist is told, or refused. */
const LINES: [who: 'ana' | 'bia', line: string, both: string, told?: string, error?: string][] = [
  ['ana', ' olá ', 'text: olá'],
  ['bia', '//sala', 'text: /sala'],
  ['bia', '/me dança', 'emote: dança'],
  ['ana', '/hua', 'text: HUAHUAHUAHUA'],
  ['bia', '/pergunta quando?', 'text: quando?'],
  ['bia', '/clip 10 gol', 'text: gol'],
  ['bia', '/clip outro', '', '', 'você acabou de marcar um clipe: espere uns segundos'],
  ['ana', '   ', '', '', 'mensagem vazia'],
  ['ana', '/constructor', '', '', 'comando /constructor não existe · digite // para mandar uma barra'],

  ['ana', '/topic festa', 'topic: mudou o tópico para: festa'],
  ['bia', '/status away almoço', '', 'Você está ausente: almoço'],
  ['bia', '/status available', '', 'Você está disponível.'],
  ['bia', '/nick {bia}', '', '', 'você já se chama {bia}'],
  ['bia', '/aliases add boa bom dia, $1', '', 'Alias /boa salvo: bom dia, $1'],
  ['bia', '/boa {ana}', 'text: bom dia, {ana}'],
  ['bia', '/aliases del boa', '', 'Alias /boa apagado.'],
  ['bia', '/aliases del boa', '', '', 'você não tem o alias /boa'],

  // Mode changes that follow each other become one line.
  ['ana', '/mode +b *bot*', 'mode: bloqueou *bot* (+b).'],
  ['bia', '/mode -b', '', 'Bloqueados (+b): *bot*'],
  ['bia', '/mode +e', '', 'Exceções de bloqueio (+e): ninguém'],
  ['bia', 'viu?', 'text: viu?'],
  ['ana', '/mode +sk segredo', 'mode: pôs senha no canal (+k).', 'Modos aplicados: +s, +k'],
  ['bia', '/mode +m', '', '', 'você não tem cargo para mudar modos aqui'],
  ['ana', '/kick {ana}', '', '', 'você não pode usar /kick em você mesmo'],
  ['ana', '/kick zed', '', '', 'zed não está neste canal'],
  ['ana', '/ban zed', '', '', 'zed não tem conta aqui'],
  ['bia', '/ban {ana}', '', '', 'para usar /ban neste canal é preciso ser operador ou mais; seu cargo aqui: nenhum'],
  ['ana', '/unban {bia}', '', '', '{bia} não está bloqueado neste canal'],
  ['bia', 'ufa', 'text: ufa'],
  ['ana', '/mode +W 3600', 'mode: ligou o modo lento: 3600s entre mensagens (+W 3600).'],
  ['bia', 'de novo', '', '', 'modo lento: espere 3'],
  ['ana', 'de novo', 'text: de novo'],
  ['ana', '/mode -W', 'mode: desligou o modo lento (-W).'],

  ['ana', '/umode +i', '', '', 'sem conexão com a API'],
  ['ana', '/gban zed spam', '', '', 'sem conexão com a API'],
  ['ana', '/glines', '', '', 'sem conexão com a API'],
];

it.each(LINES)('%s types %j', async (who, line, both, told = '', error = '') => {
  forget();
  const [typist, other] = who === 'ana' ? [ana, bia] : [bia, ana];
  // A command may refuse by returning an error or by throwing; both become one string to compare
  // with the table.
  const refusal = await typist.submit(room, named(line)).then(
    (result) => result.error ?? '',
    (thrown) => thrown.message,
  );
  // Only the beginning is compared, so 'modo lento: espere 3' matches whatever digits follow in
  // the countdown. With no error expected the length is 0, and `|| undefined` then takes the whole
  // refusal; a plain slice(0, 0) would give '' and hide an unexpected one.
  expect(refusal.slice(0, named(error).length || undefined)).toBe(named(error));
  // Retried because messages reach the other session through the server. The lists must match
  // exactly, so an extra line fails the row, as does a private answer that the other person sees.
  await vi.waitFor(() => {
    const done = both ? [named(both)] : [];
    expect(news(typist)).toEqual({ done, told: told ? [named(told)] : [] });
    expect(news(other)).toEqual({ done, told: [] });
  }, 5000);
});

it('knows which lines lead into a room', async () => {
  await bia.saveAlias('fofoca', { text: '/msg {ana} $1' });
  // The first four lead into a room, '/fofoca' because its text is a /msg line. '/join' without a
  // channel and '/list' don't.
  const lines = ['/j #sala', '/query bia oi', '/ajuda', '/fofoca oi', '/join', '/list', 'oi'];
  expect(lines.filter((line) => bia.opensRoom(room, line))).toEqual(lines.slice(0, 4));
  const external = ['/q zed', '/join #sala', '/whois zed'];
  expect(external.filter((line) => bia.opensRoom('irc:rede:#sala', line))).toEqual(external.slice(0, 2));
});

it('marks a clip by the clock that dates the messages', async () => {
  ana.clockAhead = 3_600_000;
  await ana.submit(room, '/clip');
  const { id } = await until(() => bia.timeline(room).find(({ clip, sender }) => clip && sender === ana.userId));
  const content = bia.client.getRoom(room)!.findEventById(id)!.getContent();
  // The clock is set 3,600,000 ms ahead and the mark must be at least 3,000,000 ahead, which
  // leaves ten minutes for slow delivery. A mark made from the local clock would fail.
  expect(parseClipMark(content)!.at).toBeGreaterThan(Date.now() + 3_000_000);
});

it('lets an alias of the channel say and show things, but do nothing in the name of whoever types it', async () => {
  // The 50 is bia's level in the new channel, which lets her save channel aliases without owning
  // it.
  const roomId = await channel(ana, [bia], [50]);
  await bia.saveChannelAlias(roomId, 'oi', 'oi, $1! Bem-vindo ao $chan');
  // ana has the power to run this line herself, so a channel alias that ran its command would act
  // with her rights. It also takes the name of a default alias, which the channel's own one
  // overrides.
  await bia.saveChannelAlias(roomId, 'kkk', `/mode +v ${bia.userId}`);
  await ana.saveAlias('risada', { text: '/kkk' });
  await ana.saveAlias('festa', { text: '/topic festa' });
  await until(() => ana.channelAliases(roomId).size === 2);
  const topic = () => ana.room(roomId)?.topic;

  // '/risada' is ana's own alias but leads to the channel's '/kkk', so the origin has to be
  // followed through the chain. The last line adds capitals and an argument.
  for (const line of ['/kkk', '/risada', '/RISADA já']) {
    expect(await ana.submit(roomId, line)).toEqual({ error: expect.stringContaining('alias do canal') });
  }
  // Still 50, so the /mode line didn't take effect.
  expect(ana.powerOf(roomId, bia.userId)).toBe(50);
  expect(await ana.submit(roomId, '/oi zed')).toEqual({});
  // The same kind of command is allowed when the alias is the user's own.
  expect(await ana.submit(roomId, '/festa')).toEqual({});
  await until(() => topic() === 'festa');
  await until(() =>
    bia.timeline(roomId).some(({ body }) => body === `oi, zed! Bem-vindo ao #${bia.room(roomId)!.name}`),
  );
  expect(ana.aliasDefs().get('festa')).toMatchObject({ uses: 1 });
});

it('takes people out of a channel and lets them back in', async () => {
  const roomId = await channel(ana, [bia]);
  const told = () => ana.timeline(roomId).at(-1)?.body;
  const membership = (state: string) => until(() => bia.client.getRoom(roomId)?.getMyMembership() === state);
  expect(await ana.submit(roomId, `/ban ${bia.myName()} já  chega`)).toEqual({});
  await membership('ban');
  await until(() => told()?.startsWith(`bloqueou ${bia.myName()}`));
  // The two spaces in the reason must survive.
  expect(told()).toContain('(já  chega)');
  expect(await ana.submit(roomId, `/ban ${bia.myName()}`)).toEqual({
    error: `${bia.myName()} já está bloqueado neste canal`,
  });
  await ana.submit(roomId, '/mode +b');
  expect(told()).toBe(`Bloqueados (+b): ${bia.myName()}`);
  // A banned user's line throws instead of returning an `error` result.
  await expect(bia.submit(roomId, '/topic volta')).rejects.toThrow('você não está mais aqui');

  expect(await ana.submit(roomId, `/unban ${bia.userId}`)).toEqual({});
  // Lifting the ban leaves bia outside the channel, so she has to join again. She types that in
  // the shared room, since she can't write in this one.
  await membership('leave');
  expect(await bia.submit(room, `/join #${ana.room(roomId)!.name}`)).toEqual({ openRoom: roomId });
  await membership('join');
  await ana.submit(roomId, '/mode +b chato!*@*');
  // No member matches this pattern; the unban succeeds because the list holds the same text.
  expect(await ana.submit(roomId, '/unban chato!*@*')).toEqual({});
  expect(ana.modesState(roomId).bans).toEqual([]);
  expect(await bia.submit(roomId, '/part')).toEqual({});
  await membership('leave');
});

it('writes to a friend in a new talk, encrypted from the first word on', async () => {
  await ana.setFriend(bia.userId, true);
  const { openRoom = '' } = await ana.submit(room, `/msg ${bia.myName()} psiu  só nós`);
  // Ids that start with `$` come from the server, so the local echo is passed over.
  const first = await until(() => ana.timeline(openRoom).find(({ id, kind }) => kind === 'text' && id.startsWith('$')));
  expect(first.body).toBe('psiu  só nós');
  // Fetched from the server to see the event type stored there; the timeline shows the readable
  // text either way.
  expect((await ana.client.fetchRoomEvent(openRoom, first.id)).type).toBe('m.room.encrypted');
});

it('leaves rooms of partner networks to their provider, but for the way back into a channel', async () => {
  // The leading space and the capital J check that the line is still recognised as /join.
  const join = ` /J #${ana.room(room)!.name}`;
  expect(await ana.submit('irc:rede:#sala', join)).toEqual({ error: 'Não disponível nesta rede.' });
  const typed: string[] = [];
  // `push` returns the new length: the first line gives 1 and succeeds with '', the second gives 2
  // and fails with 'sem conexão'.
  const submit = (_id: string, text: string) => (typed.push(text) > 1 ? 'sem conexão' : '');
  const openDm = (id: string) => id;
  ana.setSalasExternas({ submit, openDm, summaries: () => [], subscribe: () => () => {} } as never);
  // `openDm` returns its argument, so the result shows the id it was given, with the nick in lower
  // case.
  expect(await ana.submit('irc:rede:#sala', '/msg Bia oi')).toEqual({ openRoom: 'irc:rede:bia' });
  expect(await ana.submit('irc:rede:#sala', '/join')).toEqual({ error: 'sem conexão' });
  expect(await ana.submit('irc:rede:#sala', join)).toEqual({ openRoom: room });
  // The /join with a channel name isn't here: it was handled by the app and never reached the
  // provider.
  expect(typed).toEqual(['/msg Bia oi', '/join']);
});
