/*
 * Feeds raw server lines to the reducer `aplicaLinha` and checks the two things it hands back: the
 * lines to send and the next state. `apply` threads the state from line to line, and `shown`
 * flattens the windows of the result into plain strings. A returned state can start another run,
 * which is how the later tests build up a session or move the clock.
 */
import { expect, it } from 'vitest';
import { aplicaLinha, type LineOptions, linhasDeRegistro } from './client';
import { aplicaEco, type IrcClientState, novoEstado } from './clientState';
import { janelasOrdenadas } from './servers';
import { REDE } from './testing';

/**
 * The clock stands at 0 unless `options` sets `agora`, so sign-on and join times don't depend on
 * the device.
 */
function apply(lines: string[], options: LineOptions = {}, state = novoEstado('ana')) {
  const sent: string[] = [];
  for (const line of lines) {
    const { estado, enviar } = aplicaLinha(state, line, { agora: 0, ...options });
    state = estado;
    sent.push(...enviar);
  }
  return { state, sent };
}

const shown = ({ janelas }: IrcClientState) =>
  [...janelas.values()].flatMap(({ nome, linhas }) => linhas.map(({ tipo, texto }) => `${nome}|${tipo}|${texto}`));

const sasl = { usuario: 'u', senha: 's' };

// With SASL the password is left out, and `CAP REQ` goes before `NICK` because an open capability
// negotiation holds the sign-on back until `CAP END`.
it('signs on with a nick, a password or SASL', () => {
  expect(linhasDeRegistro({ nick: 'ana', senha: 'x' })).toEqual([
    'CAP LS 302',
    'PASS x',
    'NICK ana',
    'USER ana 0 * :ana',
  ]);
  expect(linhasDeRegistro({ nick: 'ana', senha: 'x', sasl })).toEqual([
    'CAP REQ sasl',
    'NICK ana',
    'USER ana 0 * :ana',
  ]);
});

// In the first row 432 limits the nick to 9 characters: the base is cut to 7, "marina_", which
// leaves room for "_1". In the second, 433 names a 10-character beginning of what was asked, a
// sign that the network cut it, so the base shrinks to 8. In the third, only the second refusal
// shows a cut: "marina_alves_1" came back as 12 characters, so the base becomes "marina_alv" while
// the try count goes on to 2.
it.each([
  ['432 * marina_alves', '433 * marina__1', 'marina__1', 'marina__2'],
  ['433 * marina_alv', '433 * marina_a_1', 'marina_a_1', 'marina_a_2'],
  ['433 * marina_alves', '433 * marina_alves', 'marina_alves_1', 'marina_alv_2'],
])('makes a long nick fit after %j and %j', (first, second, ...tries) => {
  const { sent } = apply([first, second], {}, novoEstado('marina_alves'));
  expect(sent).toEqual(tries.map((nick) => `NICK ${nick}`));
});

// Nine refusals bring only six new nicks, since the seventh ends the attempt, and a 433 after 001
// brings none. With `rede` null no channel is joined, unlike when it is left out.
it.each<[string[], LineOptions, string[]]>([
  [['PING', 'PING :a b'], {}, ['PONG :', 'PONG :a b']],
  [[':s CAP * LS * :a', ':s CAP * LS :b', ':s CAP * NEW :c'], {}, ['CAP END', 'CAP END']],
  [['CAP * ACK :sasl', 'AUTHENTICATE +', '903'], { sasl }, ['AUTHENTICATE PLAIN', 'AUTHENTICATE AHUAcw==', 'CAP END']],
  [['CAP * ACK :other', 'CAP * NAK :sasl', '904'], { sasl }, ['CAP END', 'CAP END']],
  [['433 * ana :x', '432 * ana_1 :x', '001 ana_2', '433 ana_2 bia :x'], {}, ['NICK ana_1', 'NICK ana_2']],
  [Array<string>(9).fill('433 * ana :x'), {}, [1, 2, 3, 4, 5, 6].map((n) => `NICK ana_${n}`)],
  [[':s CAP * LS :a server-time', ':s CAP * ACK :server-time'], {}, ['CAP REQ server-time', 'CAP END']],
  [['001 ana'], { autoJoin: ['#Sala', 'sala', '#fora'], rede: REDE }, ['JOIN #Sala']],
  [['001 ana'], { autoJoin: ['#sala'], rede: null }, []],
  [[':bia!u@h JOIN #fora', ':ANA!u@h JOIN #fora'], { rede: REDE }, ['PART #fora']],
  [[':bia!u@h PRIVMSG ana :\x01VERSION\x01', 'constructor', ':s'], {}, []],
])('answers %j', (lines, options, sent) => {
  expect(apply(lines, options).sent).toEqual(sent);
});

// Nothing before the first bar means the server window. A channel notice whose prefix has no "!"
// lands there too, not in the channel.
it.each<[string, LineOptions, string[]]>([
  ['001', {}, ['|aviso|Conectado.']],
  ['433 * ana', {}, ['|erro|Apelido ana indisponível:']],
  ['404 ana #sala :não pode', {}, ['|erro|#sala não pode']],
  ['372 ana :- bom dia', {}, ['|aviso|- bom dia']],
  ['ERROR', {}, ['|erro|Conexão encerrada.']],
  ['332 ana #sala :assunto', {}, ['#sala|topico|Tópico: assunto']],
  ['331 ana #sala :No topic is set', {}, ['#sala|aviso|O canal não tem tópico.']],
  [':bia!u@h PART #sala :tchau', {}, ['#sala|saida|bia saiu: tchau']],
  [':s NOTICE #sala :oi', {}, ['|msg|oi']],
  [':bia!u@h NOTICE #sala :oi', {}, ['#sala|msg|oi']],
  [':bia!u@h PRIVMSG ana :\x01ACTION pula', {}, ['bia|acao|pula']],
  [':bia!u@h PRIVMSG ana :\x04FF8800a\x04 \x07\x1b\x0304b\x03', {}, ['bia|msg|a \x0304b\x03']],
  [':bia!u@h KICK #sala ana :\x07chega', {}, ['#sala|saida|ana foi tirado por bia: chega']],
  [':bia!u@h PRIVMSG ana :oi', { rede: { ...REDE, permitePv: false } }, []],
  [':bia!u@h PRIVMSG #fora :oi', { rede: REDE }, []],
  [':bia!u@h KICK #sala ana :chega', {}, ['#sala|saida|ana foi tirado por bia: chega']],
  ['311 ana bia u h * :Bia Lima', {}, ['|aviso|bia é Bia Lima (u@h)']],
  ['318 ana bia :fim', {}, []],
])('shows %j', (line, options, lines) => {
  expect(shown(apply([line], options).state)).toEqual(lines);
});

it('follows who is in a channel, and leaves the earlier state as it was', () => {
  const before = apply([
    '353 ana = #sala :velho',
    ':ana!u@h JOIN #Sala',
    '353 ana = #sala :ana @bia  +caio duda @lia',
  ]).state;
  // A deep copy is needed: a second reference to the same state would change along with it and
  // hide a mutation.
  const copy = structuredClone(before);
  const lines = [
    '353 ana = #sala :ana eva',
    ':Bia!u@h NICK beta',
    ':caio!u@h QUIT :fui',
    ':duda!u@h PART #sala',
    ':beta!u@h KICK #sala lia',
  ];
  const { state } = apply([...lines, ':zed!u@h QUIT', ':ana!u@h NICK nina'], {}, before);
  expect([state.nick, state.janelas.get('#sala')!.pessoas]).toEqual(['nina', ['nina', '@beta', 'eva']]);
  expect(shown(state)).toContain('#sala|saida|caio saiu da rede: fui');
  expect(before).toEqual(copy);
});

// Sign-on and join both happen at 0, so 5000 is still inside the window and 5001 is the first
// moment outside. The echo opens a talk with bia, which exempts her, and the robot's second
// message adds no second notice.
it.each(['bloquearJanelaAoConectar', 'bloquearJanelaAoEntrar'])('refuses strangers for five seconds: %s', (rule) => {
  const rede = { ...REDE, [rule]: true };
  const robot = ':robo!u@h PRIVMSG ana :compre';
  const came = aplicaEco(apply(['001 ana', ':ana!u@h JOIN #sala']).state, { alvo: 'bia', texto: 'oi' });
  const early = apply([robot, robot, ':bia!u@h PRIVMSG ana :olá'], { rede, agora: 5000 }, came).state;
  const late = apply([robot], { rede, agora: 5001 }, early).state;
  expect(shown(late).filter((line) => !shown(came).includes(line))).toEqual([
    '|aviso|Conversa automática bloqueada pela rede (robo).',
    'bia|msg|olá',
    'robo|msg|compre',
  ]);
});

// The 501 messages and one join make 502 lines, so "0" and "1" drop out. The join is not counted
// as unread, and "#A" matches the window "#a" despite its case.
it('keeps the newest 500 lines, and counts what was said in a window that is not active', () => {
  const talk = Array.from({ length: 501 }, (_, n) => `:bia!u@h PRIVMSG #b :${n}`);
  const { state } = apply([...talk, ':al!u@h PRIVMSG ana :oi', ':x!u@h JOIN #b', ':x!u@h PRIVMSG #a :oi'], {
    ativa: '#A',
  });
  const { linhas } = state.janelas.get('#b')!;
  expect([linhas.length, linhas[0]!.texto]).toEqual([500, '2']);
  expect(janelasOrdenadas(state).map(({ titulo, naoLidas }) => `${titulo} ${naoLidas}`)).toEqual([
    'Servidor 0',
    '#a 0',
    '#b 501',
    'al 1',
  ]);
});
