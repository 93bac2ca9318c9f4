/*
 * Drives the partner network provider over a simulated wire: the tests feed it raw IRC lines, then
 * check the rooms, lines and statuses it presents and the commands it sends. The clock is
 * simulated too, so waits of a minute pass at once. `inSala` is the usual start: signed on, inside
 * one channel, with the list of sent commands emptied. The cases cover opening and closing,
 * reconnecting, pacing, blocking, replayed history and arbitrary input.
 */
import * as fc from 'fast-check';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { providerOnAWire, REDE, SALA } from '../testing';
import { DivisorBytes } from '../wire';
import type { PartnerProviderOptions } from './ProvedorIrcMovel';

// Also replaces `Date`, so timestamps and waits follow the same clock.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The server's answer to a join: the user's own JOIN, then a list of names that holds nobody else.
 */
const JOINED = [':ana!u@h JOIN #sala', ':s 353 ana = #sala :ana'];

function inSala(options?: Partial<PartnerProviderOptions>) {
  const { provider, wire } = providerOnAWire(options);
  // Opened as #Sala while the server answers with #sala, so every test that starts here also
  // relies on names matching regardless of case.
  provider.abrirCanal('teste', '#Sala');
  wire.welcomes();
  wire.says(...JOINED);
  // `splice(0)` checks the commands and empties the list in one step, so each test sees just what
  // it caused itself.
  expect(wire.sent.splice(0)).toEqual(['JOIN #Sala']);
  // A function, because the rooms must be read anew after each event.
  const rooms = () => provider.summaries().map(({ id }) => id);
  const bodies = (id = SALA) => provider.timeline(id).map(({ body }) => body);
  return { provider, wire, rooms, bodies };
}

it('shows a window as a room, and keeps the records that did not change', () => {
  const { provider, wire } = inSala();
  // The prefixes @ and + are marks of rank, not part of the nick. Below, lobo appears without them
  // and with power 50.
  wire.says(':s 353 ana = #sala :peixe +gato @+lobo', ':s 332 ana #sala :velho', ':lobo!u@h TOPIC #sala :novo');
  wire.says(':peixe!u@h NICK tubarao', ':gato!u@h QUIT :Ping: 2s', ':zed!u@h PART #sala');
  // A kick reason that merely repeats the kicker's nick is not shown. The second reason is, with
  // its inner colon intact.
  wire.says(':lobo!u@h KICK #sala rato :lobo', ':lobo!u@h KICK #sala pato :sem: spam');
  // Taken before one more message arrives, to compare by identity afterwards.
  const [lines, people] = [provider.timeline(SALA), provider.members(SALA)];
  wire.says(':lobo!u@h PRIVMSG #sala :\x0304Ana\x03, oi');
  expect(provider.timeline(SALA).map(({ kind, senderName, body }) => `${kind} ${senderName} ${body}`)).toEqual([
    'join ana entrou no canal.',
    'service Servidor Tópico: velho',
    'topic lobo mudou o tópico para: novo',
    'join peixe agora se chama tubarao.',
    'leave gato saiu da rede (Ping: 2s).',
    'leave zed saiu do canal.',
    'leave rato foi tirado do canal por lobo.',
    'leave pato foi tirado do canal por lobo (sem: spam).',
    'text lobo \x0304Ana\x03, oi',
  ]);
  // The mention is found although colour codes surround the nick.
  expect(provider.timeline(SALA).at(-1)).toMatchObject({ sender: 'irc:teste:lobo', mention: true });
  // `toBe` compares identity: a new line must not rebuild the records of the older ones, nor the
  // list of members.
  expect(provider.timeline(SALA)[0]).toBe(lines[0]);
  expect(provider.members(SALA)).toBe(people);
  expect(people.map(({ id, power }) => `${id} ${power}`)).toEqual([
    'irc:teste:lobo 50',
    '@ana:x 0',
    'irc:teste:tubarao 0',
  ]);
  // Only the message counts as unread, not the joins, topics and kicks before it. The preview
  // drops the colour codes that the timeline keeps.
  expect(provider.summaries()).toMatchObject([{ name: 'Sala', topic: 'novo', unread: 1, lastBody: 'Ana, oi' }]);
  provider.markRead(SALA);
  wire.says(':lobo!u@h PRIVMSG #sala :de novo');
  // One, not two: marking as read restarted the count.
  expect(provider.summaries()[0]!.unread).toBe(1);
});

// Each row holds a case, what happens before the second opening, and the commands expected in
// total. Someone still inside must not join again. After a close, the JOIN goes out although the
// server has not answered the PART yet.
it.each<[string, (room: ReturnType<typeof inSala>) => unknown, string[]]>([
  ['still inside', () => {}, []],
  ['closed a moment ago', ({ provider }) => provider.close(SALA), ['PART #Sala', 'JOIN #sala']],
  ['left as the last one', ({ wire }) => wire.says(':ana!u@h PART #sala'), ['JOIN #sala']],
  ['left', ({ wire }) => wire.says(':bia!u@h JOIN #sala', ':ana!u@h PART #sala'), ['JOIN #sala']],
  ['kicked', ({ wire }) => wire.says(':bia!u@h JOIN #sala', ':bia!u@h KICK #sala ana'), ['JOIN #sala']],
])('opens a channel again: %s', (_, happen, sent) => {
  const room = inSala();
  happen(room);
  room.provider.abrirCanal('teste', '#sala');
  expect(room.wire.sent).toEqual(sent);
  // Opened under two spellings, the channel is still one room and one saved entry.
  expect([room.rooms(), room.provider.canaisAbertos()]).toEqual([[SALA], { teste: ['#sala'] }]);
});

// The user name keeps only letters and digits, and falls back to a fixed word when nothing is
// left, as for `__`. The last field keeps the account's name as it is.
it.each([
  ['@ana:x', 'USER ana 0 * :ana'],
  ['@ana_b-9:x', 'USER anab9 0 * :ana_b-9'],
  ['@__:x', 'USER vorla 0 * :__'],
])('signs %s on by a user name that every network takes', (userId, line) => {
  const { provider, wire } = providerOnAWire({ userId });
  provider.abrirCanal('teste', '#sala');
  wire.becomes('aberto');
  expect(wire.sent).toContain(line);
});

it('comes back to a channel under the name that the network lists', () => {
  // The saved name is in lower case, the listed one is not. Many networks fold case for ASCII
  // letters only, so #ágora could be another channel there.
  const redes = [{ ...REDE, canais: ['#Ágora'] }];
  const { provider, wire } = providerOnAWire({ redes, guardadas: [{ redeId: 'teste', nome: '#ágora' }] });
  provider.inicia();
  wire.welcomes();
  expect(wire.sent).toEqual(['JOIN #Ágora']);
});

it('brings a closed talk back with a message, a closed channel never', () => {
  const { provider, wire, rooms } = inSala();
  // The id comes back in lower case, as the last check of this test shows.
  const talk = provider.openDm('irc:teste:Bia');
  provider.close(talk);
  provider.close(SALA);
  wire.says(':bia!u@h PRIVMSG #sala :oi');
  // The talk stays closed as long as its person writes nothing to the user; what they say in the
  // channel does not count.
  expect([rooms(), provider.canaisAbertos(), provider.has(talk)]).toEqual([[], {}, false]);
  // An action counts as a message too, so it reopens the talk.
  wire.says(':bia!u@h PRIVMSG ana :\x01ACTION acena\x01');
  expect(rooms()).toEqual(['irc:teste:bia']);
});

it('keeps a private talk under its name when its person takes the nick of another talk', () => {
  const { wire, rooms, bodies } = inSala();
  // When lobo becomes gato, a talk named gato exists already. Renaming would mix two people's
  // lines, so each talk keeps its name and its own notice.
  wire.says(':lobo!u@h PRIVMSG ana :oi', ':gato!x@y PRIVMSG ana :psiu', ':gato!x@y QUIT', ':lobo!u@h NICK gato');
  expect([rooms(), bodies('irc:teste:lobo'), bodies('irc:teste:gato')]).toEqual([
    [SALA, 'irc:teste:lobo', 'irc:teste:gato'],
    ['oi', 'agora se chama gato.'],
    ['psiu', 'saiu da rede.'],
  ]);
});

it('shows the lines that a network tells again at joining once, as whose they are, with their own time', () => {
  // A fixed start, close to the times that the tagged lines below carry.
  vi.setSystemTime('2026-01-01T12:00:00Z');
  const { provider, wire } = inSala();
  const at = (time: string, line: string) => `@time=2026-01-01T${time}Z ${line}`;
  wire.says(at('12:00:01.500', ':bia!u@h PRIVMSG #sala :oi'));
  provider.submit(SALA, 'olá');
  // The device's clock still says 12:00:00, but the user's line takes the time of the line before
  // it, so the timeline never runs backwards.
  expect(provider.timeline(SALA).at(-1)!.ts).toBe(Date.parse('2026-01-01T12:00:01.500Z'));
  provider.markRead(SALA);
  wire.says(at('13:00:00.000', ':ana!u@h JOIN #sala'));
  // Repeats of the two lines above. Their times differ by half a second from the stored ones,
  // 12:00:01.5, and they must still be recognised.
  wire.says(at('12:00:01.000', ':bia!u@h PRIVMSG #sala :oi'), at('12:00:02.000', ':ana!u@h PRIVMSG #sala :olá'));
  // New to this device, so it has to appear although it is part of the replay.
  wire.says(at('12:30:00.000', ':bia!u@h PRIVMSG #sala :perdida'));
  const texts = provider.timeline(SALA).filter(({ kind }) => kind === 'text');
  expect(texts.map(({ body, sender }) => `${sender} ${body}`)).toEqual([
    'irc:teste:bia oi',
    '@ana:x olá',
    'irc:teste:bia perdida',
  ]);
  // It keeps the time at which it was said, not that of the second join at 13:00.
  expect(texts.at(-1)!.ts).toBe(Date.parse('2026-01-01T12:30:00Z'));
  // Everything before was marked read and the repeats don't count, which leaves one.
  expect(provider.summaries()[0]!.unread).toBe(1);
});

it("takes what comes without a time for new, also after the device's clock went back", () => {
  vi.setSystemTime('2026-01-01T12:00:00Z');
  const { provider, wire, bodies } = inSala();
  // One minute back, so both messages arrive at a time before the user's own join.
  vi.setSystemTime('2026-01-01T11:59:00Z');
  wire.says(':bia!u@h PRIVMSG #sala :oi', ':bia!u@h PRIVMSG #sala :oi');
  // Equal text is no proof of a repeat: without a time tag, both lines are shown and counted.
  // `slice(1)` skips the join notice.
  expect([bodies().slice(1), provider.summaries()[0]!.unread]).toEqual([['oi', 'oi'], 2]);
});

it('makes no room of a channel outside the list, whatever the server says', () => {
  const { provider, wire, rooms } = inSala();
  wire.says(':ana!u@h JOIN #fora', ':s 332 ana #fora :x', ':s 353 ana = #fora :ana', ':ana!u@h PART #fora');
  // Put into a channel outside the list, the client leaves it again with one PART; the topic and
  // the names cause no further command.
  expect([rooms(), wire.sent]).toEqual([[SALA], ['PART #fora']]);
  // The id is well formed, so this checks the list of permitted channels rather than the parsing.
  expect(provider.submit('irc:teste:#fora', '/me oi')).toBe('Esta conversa não está mais aberta.');
  expect(provider.abrirCanal('teste', '#fora').erro).toBe('O canal #fora não está autorizado nesta rede.');
});

it('tells why something did not go', () => {
  const { provider, wire, bodies } = inSala({ redes: [{ ...REDE, permitePv: false }] });
  expect(() => provider.openDm('irc:teste:bia')).toThrow('Conversas privadas estão desligadas nesta rede.');
  expect(provider.submit(SALA, ' /entrar #outra')).toMatch(/^Aqui o \/join/);
  // The ban names #SALA in capitals and must still land in the room. The error about zed, whom
  // nobody asked about, must not create one.
  wire.says(...Array<string>(500).fill(':bia!u@h PRIVMSG #sala :oi'), ':s 474 ana #SALA :banido', ':s 401 ana zed :x');
  expect([bodies().at(-1), provider.summaries().length]).toEqual(['Você está na lista de bloqueios de #SALA.', 1]);
  // Between a join and its names, a topic that is already known adds no line. Told once more after
  // the names, it does.
  wire.says(':s 332 ana #sala :regras', ':ana!u@h JOIN #sala', ':s 332 ana #sala :regras');
  expect(bodies().at(-1)).toBe('entrou no canal.');
  wire.says(':s 353 ana = #sala :ana', ':s 332 ana #sala :regras');
  expect(bodies().at(-1)).toBe('Tópico: regras');
  wire.says(':s 404 ana #sala :moderado');
  expect(bodies().at(-1)).toBe('#sala moderado');
  provider.submit(SALA, '/nick bia');
  wire.says(':s 433 ana bia :em uso');
  expect([bodies().at(-1), wire.sent.splice(0)]).toEqual(['Apelido bia indisponível: em uso', ['NICK bia']]);
  // The same 401 reply showed nothing in this room earlier. Now it answers a command typed here,
  // so it must appear here.
  provider.submit(SALA, '/whois zed');
  wire.says(':s 401 ana zed :ninguém');
  expect([bodies().at(-1), wire.sent.splice(0)]).toEqual(['zed não está nesta rede agora.', ['WHOIS zed']]);
  wire.says(':s 319 ana bia :#sala @#outra ');
  expect(bodies().at(-1)).toBe('bia está em #sala @#outra');
  wire.says(':s 465 ana :Seu endereço foi banido', 'ERROR :Closing link');
  // The explanation from the 465 reply wins over the general text of the ERROR that follows.
  expect([provider.status(SALA), provider.motivo(SALA)]).toEqual(['desconectado', 'Seu endereço foi banido']);
  wire.becomes('erro');
  // Text typed without a connection is refused at once, and not kept for later.
  expect([provider.submit(SALA, 'oi'), wire.sent]).toEqual(['Ainda não conectado.', []]);
});

it('sends a long text at a pace, marks what a silent network did not get, and sends that again', async () => {
  // The first question about permission is answered with a refusal, every later one with none.
  const impedimento = vi.fn(async () => '').mockResolvedValueOnce('Horário de descanso.');
  const { provider, wire } = inSala({ impedimento });
  const line = () => provider.timeline(SALA).findLast(({ kind }) => kind === 'text')!;
  // 450 words of 8 characters, less the final blank: 3,599 characters, far more than one IRC line
  // holds.
  const text = 'palavra '.repeat(450).trim();
  provider.submit(SALA, text);
  // Five pieces go out at once, while the timeline shows a single line with the whole text.
  expect([wire.sent.length, line().pending, line().body]).toEqual([5, true, text]);
  vi.advanceTimersByTime(2000);
  // Two seconds released a sixth piece, and this answer shows that the network got everything up
  // to there. What goes out later stays unconfirmed.
  wire.says(':s PONG s :vorla');
  vi.advanceTimersByTime(37_000);
  const arrived = wire.sent
    .splice(0)
    .filter((sent) => sent.startsWith('PRIVMSG'))
    .slice(0, 6);
  // The silence ends the connection, and the line turns from pending to failed.
  expect([provider.status(SALA), line()]).toMatchObject(['desconectado', { pending: false, failed: true }]);
  vi.advanceTimersByTime(3000);
  wire.welcomes();
  wire.says(...JOINED);
  wire.sent.length = 0;
  // Opening a talk tells others nothing, so it passes without using up the one refusal prepared
  // above.
  expect(await provider.refusal('/query bia')).toBe('');
  await provider.resend(SALA, line().id);
  // The refusal stops the first attempt: nothing is sent, and the line stays marked as failed.
  expect([line().failed, wire.sent]).toEqual([true, []]);
  // Two requests at once, as from a double tap, must send the rest only once.
  await Promise.all([provider.resend(SALA, line().id), provider.resend(SALA, line().id)]);
  vi.advanceTimersByTime(4000);
  expect(line()).toMatchObject({ pending: false, failed: false });
  const said = [...arrived, ...wire.sent].map((sent) => sent.replace('PRIVMSG #Sala :', ''));
  // The six confirmed pieces and the resent ones together give exactly the text, so nothing is
  // lost or doubled.
  expect(said.join('')).toBe(text);
});

it('leaves a channel at once, and stops the long text that was on its way there', () => {
  const { provider, wire } = inSala();
  provider.submit(SALA, 'palavra '.repeat(450));
  provider.close(SALA);
  vi.advanceTimersByTime(10_000);
  // After the first five pieces the PART goes out without waiting its turn, and ten seconds later
  // no further piece has followed.
  expect(wire.sent.slice(5)).toEqual(['PART #Sala', 'PING vorla']);
});

it('gives up a network that takes the connection and then says nothing', () => {
  const { provider, wire } = providerOnAWire();
  provider.abrirCanal('teste', '#sala');
  // The connection opens, but no welcome ever comes.
  wire.becomes('aberto');
  vi.advanceTimersByTime(30_000);
  expect(provider.status(SALA)).toBe('desconectado');
  vi.advanceTimersByTime(3000);
  // Giving up counts as a lost connection, so the usual retry dials again three seconds later.
  expect([wire.dials, provider.status(SALA)]).toEqual([2, 'conectando']);
});

it('hides what a blocked person says, and the talk that they begin', () => {
  const { provider, wire, rooms, bodies } = inSala();
  wire.says(':bia!u@h PRIVMSG #sala :oi', ':Zed!u@h PRIVMSG #sala :compre', ':Zed!u@h PRIVMSG ana :compre');
  wire.says(':Zed!u@h KICK #sala ana :compre');
  // Written in capitals on purpose: blocking ignores case.
  provider.bloqueia(['irc:teste:ZED']);
  // The kick itself stays visible, since it explains why the user is out, but its reason is the
  // blocked person's text and disappears.
  expect([rooms(), ...bodies().slice(-2)]).toEqual([[SALA], 'oi', 'foi tirado do canal por Zed.']);
  expect(provider.summaries()).toMatchObject([{ lastBody: 'oi', unread: 1 }]);
  provider.bloqueia([]);
  // Unblocking brings everything back, because the lines were only hidden.
  expect([rooms().length, ...bodies().slice(-2)]).toEqual([2, 'compre', 'foi tirado do canal por Zed (compre).']);
});

it('tries six times with growing waits, then only when a channel is opened, and never after its end', async () => {
  const { provider, wire } = inSala();
  const waits = Array.from({ length: 7 }, () => {
    const [dials, start] = [wire.dials, Date.now()];
    wire.says('ERROR :fim');
    wire.becomes('fechado');
    vi.runOnlyPendingTimers();
    // The wait in seconds, or 0 when no new dial happened.
    return wire.dials - dials && (Date.now() - start) / 1000;
  });
  // 3 s doubled each time; the sixth would be 96 and is capped at 60. No sign-on succeeds in
  // between, so the tries are used up and the seventh loss starts no timer.
  expect(waits).toEqual([3, 6, 12, 24, 48, 60, 0]);
  provider.abrirCanal('teste', '#outra');
  wire.welcomes();
  // The first dial, six retries and the one caused by opening a channel make eight. Both channels
  // are joined after the sign-on.
  expect([wire.dials, wire.sent]).toEqual([8, ['JOIN #Sala', 'JOIN #outra']]);
  wire.becomes('erro');
  provider.religa(SALA);
  // The second call finds the connection already dialling and must not dial again.
  provider.religa(SALA);
  expect([wire.dials, provider.status(SALA), vi.getTimerCount()]).toEqual([9, 'conectando', 2]);
  wire.becomes('erro');
  provider.religaTodas();
  provider.religaTodas();
  expect([wire.dials, provider.status(SALA)]).toEqual([10, 'conectando']);
  await provider.encerra();
  // A timer left over would reconnect after the provider's end.
  expect(vi.getTimerCount()).toBe(0);
});

it('reports the people of a channel at most every thirty seconds', () => {
  const counts: number[] = [];
  const { wire } = inSala({ reportaPessoas: async (_network, _channel, n) => counts.push(n) });
  wire.says(':bia!u@h JOIN #sala', ':eva!u@h JOIN #sala');
  vi.advanceTimersByTime(29_999);
  // The 0 comes from the user's own JOIN, before any names were known. Later counts are held back.
  expect(counts).toEqual([0]);
  vi.advanceTimersByTime(1);
  wire.says(':zed!u@h JOIN #sala', ':zed!u@h QUIT');
  vi.runAllTimers();
  // At thirty seconds the three people go out. Then zed comes and goes, so the waiting count is
  // back at 3 and nothing more is reported.
  expect(counts).toEqual([0, 3]);
});

it('lists 5,000 people', () => {
  const { provider, wire } = inSala();
  for (let line = 0; line < 100; line += 1)
    wire.says(`:s 353 ana = #sala :${Array.from({ length: 50 }, (_, n) => `p${line}_${n}`).join(' ')}`);
  // 100 lines of 50 different names, and the user.
  expect(provider.members(SALA)).toHaveLength(5001);
});

it('survives any bytes in any chunks, and answers with single commands', () => {
  // Fragments of the protocol, control characters and `__proto__`, a name that would upset a plain
  // object used as a map.
  const words =
    'PING JOIN PART NICK QUIT TOPIC PRIVMSG NOTICE CAP LS 001 433 332 353 404 ERROR #sala #fora ana :ana!u@h :b!u@h : @ __proto__ \r \0 \x01ACTION';
  const line = fc.array(fc.constantFrom(...words.split(' ')), { maxLength: 6 });
  const spoken = line.map((some) => Buffer.from(`${some.join(' ')}\n`));
  fc.assert(
    fc.property(fc.array(fc.oneof(spoken, fc.uint8Array()), { maxLength: 200, size: 'max' }), (chunks) => {
      // A new provider for each run, so that a failing input can be replayed and shrunk on its
      // own.
      const { provider, wire, rooms } = inSala();
      // Chunks may end in the middle of a line, so one splitter has to see them all in order.
      const splitter = new DivisorBytes();
      for (const chunk of chunks) wire.says(...splitter.push(chunk));
      // The timeline and the members are read just to show that they don't throw; the index picks
      // the result of `has`.
      for (const id of rooms()) expect([provider.timeline(id), provider.members(id), provider.has(id)][2]).toBe(true);
      // Some answers repeat text from the server. A line break or NUL inside would turn one
      // command into two or cut it short.
      for (const sent of wire.sent) expect(sent).toMatch(/^(PONG|PART|JOIN|NICK|CAP) [^\r\n\0]*$/);
    }),
  );
});
