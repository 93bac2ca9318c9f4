/*
 * Checks how a typed line turns into a `ParsedInput`: first with no aliases, then through an alias
 * table, and then for the placeholder filling and the channel check that rest on the same parser.
 * The tables hold whole expected results, so error texts are compared word for word and a changed
 * wording in a reader fails here. One alias table serves both the alias rows and the random test,
 * which runs the built-in words with arbitrary arguments. The last test stands apart and looks up
 * IP bans.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { aliasClock, aliasDate, expandAlias } from './aliasTemplate';
import { dependsOnChannel, parseInput } from './commands';
import type { ParsedInput } from './commandTable';
import { BUILTIN_COMMANDS } from './commandWords';
import { findActiveIPBan } from './ipBans';

const error = (message: string): ParsedInput => ({ kind: 'error', message });

// A command word ends only at a space, so `/me\tacena` is one unknown word and not `/me` with an
// argument. The refused `/gline` rows cover a duration with no reason after it, an octet above
// 255, prefixes longer than the 32 or 128 bits of their address, and a target that is no address.
it.each<[string, ParsedInput]>([
  ['   ', error('mensagem vazia')],
  ['  oi, gente ', { kind: 'text', body: 'oi, gente' }],
  ['//me', { kind: 'text', body: '/me' }],
  ['/', error('comando / não existe · digite // para mandar uma barra')],
  ['/constructor', error('comando /constructor não existe · digite // para mandar uma barra')],
  ['/me', error('uso: /me ação')],
  ['/me\tacena', error('comando /me\tacena não existe · digite // para mandar uma barra')],
  ['/JOIN #Sala:servidor', { kind: 'join', channel: 'sala' }],
  ['/j sala senha resto', { kind: 'join', channel: 'sala', key: 'senha' }],
  ['/join #a', error('uso: /join #canal [senha]')],
  ['/topic', { kind: 'topic' }],
  ['/status', { kind: 'status' }],
  ['/status Ocupado  em   reunião', { kind: 'status', presence: 'busy', message: 'em reunião' }],
  ['/status constructor', error('uso: /status away|busy|available mensagem')],
  ['/back', { kind: 'status', presence: 'online', message: '' }],
  ['/msg lontra  olá\n  você', { kind: 'msg', to: 'lontra', body: 'olá\n  você' }],
  ['/query lontra', error('uso: /msg pessoa texto')],
  ['/kick @@lontra', { kind: 'kick', who: '@lontra', reason: '' }],
  ['/ban %lontra muito  barulho', { kind: 'ban', who: 'lontra', reason: 'muito  barulho' }],
  ['/op lontra tucano capivara', { kind: 'mode', spec: '+ooo lontra tucano capivara' }],
  ['/devoice x', { kind: 'mode', spec: '-v x' }],
  ['/mode', { kind: 'mode', spec: '' }],
  ['/mode #SALA +m', { kind: 'mode', spec: '+m' }],
  ['/mode #outra +m', error('abra #outra para mudar os modos dele (aqui é #sala)')],
  ['/umode', { kind: 'umode', change: '' }],
  ['/umode +R extra', { kind: 'umode', change: '+R' }],
  ['/umode lontra +B', { kind: 'umode', who: 'lontra', change: '+B' }],
  ['/umode lontra', error('uso: /umode +R ou /umode pessoa +B')],
  ['/whois @', error('uso: /whois pessoa')],
  [
    '/nick 1abc',
    error('O apelido não pode começar com número, - | ^ ou /. uso: /nick apelido (de 2 a 20 caracteres, sem espaço)'),
  ],
  ['/sapart lontra #sala  tchau', { kind: 'oper', op: 'sapart', who: 'lontra', arg: '#sala  tchau' }],
  ['/ungban', error('uso: /ungban pessoa')],
  [
    '/sanick lontra',
    error('Falta o novo apelido. uso: /sanick pessoa novo-apelido (de 2 a 20 caracteres, sem espaço)'),
  ],
  [
    '/gline 10.0.0.0/8 1H flood de novo',
    { kind: 'gline', op: 'add', target: '10.0.0.0/8', duration: '1h', reason: 'flood de novo' },
  ],
  ['/kline ::1 spam', { kind: 'gline', op: 'add', target: '::1', duration: '', reason: 'spam' }],
  ...['10.0.0.1 2h', '300.1.1.1 spam', '10.0.0.0/33 spam', '::1/129 spam', 'abc spam'].map(
    (rest): [string, ParsedInput] => [
      `/gline ${rest}`,
      error('uso: /gline ip|faixa [prazo] motivo (prazo: 30m, 1h, 7d…; sem prazo, vale até tirar)'),
    ],
  ),
  ['/unkline abc', error('uso: /unkline ip|faixa')],
  ['/aliases', { kind: 'aliases', op: 'generator' }],
  ['/aliases -/Hua', { kind: 'aliases', op: 'remove', name: 'hua' }],
  ['/aliases del', error('uso: /aliases del comando (ex.: /aliases del hua)')],
  ['/aliases hua HUA  HUA', { kind: 'aliases', op: 'add', name: 'hua', text: 'HUA HUA' }],
  ['/aliases add hua', error('uso: /aliases add comando texto (ex.: /aliases add hua HUAHUAHUA)')],
  ['/aliases add me oi', error('/me já é um comando do app; escolha outro nome')],
  ['/pergunta', error('uso: /pergunta texto (marca a pergunta para quem apresenta a live)')],
  ['/clip 3', error('clip: de 5 a 120 segundos')],
  ['/clip 45 gol', { kind: 'clip', title: 'gol', seconds: 45 }],
])('reads %j', (line, input) => {
  // With an empty alias table, a word that is not built in can only end in the error. The `/mode`
  // rows need the room: `#SALA` names it in other letters and drops out of the spec, while
  // `#outra` is refused.
  expect(parseInput(line, new Map(), 0, { chan: '#sala' })).toEqual(input);
});

/**
 * `me` has an alias that must stay unused, since built-in words are looked up first. The random
 * test further down needs `a` in this table, or `/a` would count as an unknown command.
 */
const aliases = new Map([
  ['x', '/y $1'],
  ['y', 'olá $1 e $*'],
  ['laço', '/laço'],
  ['a', '/a'],
  ['vazio', '  '],
  ['me', 'nunca'],
]);

// `/x um dois` becomes `/y um`, and that line is read again as `olá um e um`; `dois` is lost
// because `x` passes on only `$1`. `/a` expands at depths 0, 1 and 2 and is refused at depth 3.
it.each<[string, ParsedInput]>([
  ['/x um dois', { kind: 'text', body: 'olá um e um' }],
  ['/a', error('alias /a chama a si mesmo')],
  ['/vazio', error('o alias /vazio ficou vazio')],
  ['/me acena', { kind: 'emote', body: 'acena' }],
])('follows aliases in %j', (line, input) => {
  expect(parseInput(line, aliases)).toEqual(input);
});

it('fills the placeholders of an alias in one pass', () => {
  // The nick is itself a placeholder, to prove that filled-in text is not searched again. Months
  // count from 0, so this is 03:05 UTC on 19 December, which is 00:05 in São Paulo.
  const context = { nick: '$chan', chan: '#sala', tz: 'America/Sao_Paulo', now: Date.UTC(2026, 11, 19, 3, 5) };
  // `$10` is `$1` followed by a zero, and an argument that was not given leaves nothing, as `$2`
  // does. `R$5` stays as a price, yet `USER$1` is filled in although an R stands before the sign
  // there too.
  const cases: [template: string, args: string, text: string][] = [
    ['$nick em $chan', '', '$chan em #sala'],
    ['$1 $*', '$* b', '$* $* b'],
    ['$1: R$5, $10, $0 $2.', 'um', 'um: R$5, um0, $0 .'],
    ['oi$nick turma$chan https://a.br/USER$1', 'um', 'oi$chan turma#sala https://a.br/USERum'],
    ['$*', 'dois $$ aqui', 'dois $$ aqui'],
    ['$data às $hora', '', '19/12/2026 às 00:05'],
  ];
  expect(cases.map(([template, args]) => expandAlias(template, args, context))).toEqual(
    cases.map(([, , text]) => text),
  );
});

it("falls back to the device's time zone", () => {
  // Built from local parts, so the expected clock and date hold in whatever zone the machine runs.
  // The zone asked for does not exist, which must not end in an exception.
  const time = new Date(2026, 2, 4, 9, 5).getTime();
  expect([aliasClock(time, 'Lua/Cratera'), aliasDate(time, 'Lua/Cratera')]).toEqual(['09:05', '04/03/2026']);
});

it('keeps aliases that repeat their arguments within a message', () => {
  // The 22 characters of the arguments become 22 × 190 = 4,180 after one alias. Filled in full,
  // three levels would make about 151 million, so `parseInput` has to cut at each level and not
  // just at the end.
  const repeat = '$*'.repeat(190);
  const table = new Map([
    ['a', `/b ${repeat}`],
    ['b', `/c ${repeat}`],
    ['c', repeat],
  ]);
  const input = parseInput('/a muito barulho por nada', table);
  // If the line ended in an error, the value would be `false`, which the matcher rejects because
  // it compares numbers only.
  expect(input.kind === 'text' && input.body.length).toBeLessThanOrEqual(65_536);
});

it("tells whether a line depends on the channel's aliases", () => {
  const own = new Map([
    ['eu', '/me acena às $hora'],
    ['ri', '/hua'],
  ]);
  const all = new Map([...own, ['hua', '/mode +a gato']]);
  // `/hua` is a mode change with the channel's aliases and an unknown command without them. `/ri`
  // belongs to the user but leads to `/hua`, so it depends on the channel as well. `/eu` contains
  // the time, which must not make the two readings differ.
  const depends = (line: string) => dependsOnChannel(line, all, own, { nick: 'lontra' });
  expect(['/hua', '/ri', '/eu', '/part', 'hua'].map(depends)).toEqual([true, true, false, false, false]);
});

it('answers every command word and never fails', async () => {
  const words = fc.constantFrom(...BUILTIN_COMMANDS, 'a', 'toString', '__proto__');
  await fc.assert(
    fc.property(words, fc.string({ unit: 'binary' }), (word, rest) => {
      // The space after the word keeps random text from becoming part of it. An exception from a
      // reader fails the property too, so this also proves that odd input ends in a result.
      const input = parseInput(`/${word} ${rest}`, aliases);
      const missing = input.kind === 'error' && input.message.includes('não existe');
      // `/a` ends in an error as well, but in the one about calling itself. The two other extra
      // words are names that plain objects inherit, and they must not be found as commands.
      expect(missing).toBe(word === 'toString' || word === '__proto__');
    }),
  );
});

it('finds the ban in force for an address', () => {
  // The inactive ban has the very text of the first target and must still be passed over. A bare
  // address equals one with its full prefix, /32 or /128, whichever side writes it; spaces and the
  // case of letters do not count.
  const bans = [
    { active: false, cidr: '10.0.0.1' },
    { active: true, cidr: ' 10.0.0.1/32 ' },
    { active: true, cidr: 'FE80::1' },
  ];
  expect(['10.0.0.1', 'fe80::1/128', '10.0.0.2'].map((target) => findActiveIPBan(bans, target))).toEqual([
    bans[1],
    bans[2],
    undefined,
  ]);
});
