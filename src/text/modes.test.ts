/*
 * Follows mode changes from the typed line to the stored state, the power levels and the sentences
 * people read. Many cases get their changes from `modes`, which runs the real parser, so a fault
 * in `parseModes` also fails tests of the other modules. The diffs go the opposite way, from two
 * stored contents back to changes, and are compared as short text through `formatModes`. One
 * property test feeds arbitrary content to the functions that read stored events.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { mergeModeChanges, parseModes, slowWait } from './modes';
import {
  applyModesState,
  applyPowerModes,
  channelFlags,
  type ModesState,
  modesDiff,
  type PowerLevels,
  powerDiff,
} from './modesState';
import { CHANNEL_MODES, type ModeChange, prefixMode } from './modeTable';
import { chanservModeText, describeMode, formatModes, groupModesText } from './modeTexts';

/** The changes of a typed line such as "+o-v gato lontra". */
const modes = (spec: string): ModeChange[] => {
  const result = parseModes(spec);
  // A refused line fails the test with the parser's own message instead of passing on an empty
  // list.
  if (!result.ok) throw new Error(result.error);
  return result.changes;
};

// Arguments go to the letters that need one, in order: in "-mo+v gato lontra sobra" `m` takes none
// and "sobra" is left over. A role sign is cut only before a character other than `*` or `?`, so
// "@*x" stays whole and "~@" becomes "@".
it.each([
  ['+o @gato', '+o gato'],
  ['-mo+v gato lontra sobra', '-m, -o gato, +v lontra'],
  ['+b', '+b'],
  ['+bb @*x ~@', '+b @*x, +b @'],
  ['+o @', '+o @'],
  ['-k senha', '-k'],
  ['+kW senha 10.0', '+k senha, +W 10'],
  ['+sk senha resto', '+s, +k senha'],
  ['+l 100.000', '+l 100000'],
  ['+lW 0x10 0b11', '+l 16, +W 3'],
])('reads %j as %j', (spec, changes) => {
  expect(formatModes(modes(spec))).toBe(changes);
});

// The first bad letter refuses the whole line: "+mz" does not yield +m. In "+ov gato" the nick
// goes to `o`, which leaves `v` without one.
it.each([
  ['', 'uso: /mode +o apelido, /mode +mt, /mode -i'],
  ['m', 'uso: /mode +o apelido, /mode +mt, /mode -i'],
  ['+-', 'nenhum modo para mudar'],
  ['+mz', 'modo z não existe · veja /mode ou a ajuda'],
  ['-n', 'o modo n fica sempre ligado'],
  ['-q', 'o Founder (+q) é quem criou o canal; não dá para passar'],
  ['+ov gato', 'o modo +v precisa de um apelido'],
  ['+k', 'uso: /mode +k senha'],
  ...['+W', '+W 0', '+W 3601', '+W 2.5', '+W dez'].map((spec) => [
    spec,
    'uso: /mode +W segundos (ex.: /mode +W 10, até 3600)',
  ]),
  ['+l 100001', 'uso: /mode +l número (ex.: /mode +l 50)'],
])('refuses %j', (spec, error) => {
  expect(parseModes(spec!)).toEqual({ ok: false, error });
});

/**
 * Keeps the password readable in the result, so the cases show that `key` holds what this function
 * returns and not the typed text.
 */
const proof = (password: string) => `prova de ${password}`;

// The camera switches exclude each other: -V clears `video_only`, +C clears `no_video`, and +N
// clears both. "+e Gato" replaces "gato" and moves it to the end; a list left empty loses its
// field. A ban on a plain nick writes nothing here.
it.each<[ModesState, string, ModesState]>([
  [{}, '+kl-V senha 50', { key: 'prova de senha', limit: 50, no_video: true }],
  [{ key: 'x', limit: 5, slow: 3, no_colors: true }, '-klWc', {}],
  [{ video_only: true }, '-V', { no_video: true }],
  [{ video_only: true, no_video: true }, '+N', { no_calls: true }],
  [{ no_calls: true, no_video: true }, '+C', { no_calls: true, video_only: true }],
  [{ excepts: ['gato', 'lontra'] }, '+e Gato', { excepts: ['lontra', 'Gato'] }],
  [{ excepts: ['gato'] }, '-e GATO', {}],
  [{}, '+bbomt gato *bot* lontra', { bans: ['*bot*'] }],
])('turns %j by %s into %j', (before, spec, after) => {
  const input = structuredClone(before);
  expect(applyModesState(before, modes(spec), proof)).toEqual(after);
  expect(before).toEqual(input);
});

const gato = '@gato:servidor';
const resolve = (who: string) => `@${who}:servidor`;

// "-o" removes a person only if their level reads as `o`: 60 does, 100 reads as `a` and stays.
// "+m" also drops the level of `m.room.message`, which would otherwise outrank `events_default`.
it.each<[PowerLevels, string, PowerLevels]>([
  [{}, '+o gato', { users: { [gato]: 50 }, events: {}, events_default: 0 }],
  [{ users: { [gato]: 100 } }, '-o gato', { users: { [gato]: 100 }, events: {}, events_default: 0 }],
  [{ users: { [gato]: 60 } }, '-o gato', { users: {}, events: {}, events_default: 0 }],
  [{ events: { 'm.room.message': 0 } }, '+mt', { users: {}, events: { 'm.room.topic': 50 }, events_default: 10 }],
])('turns the power levels %j by %s into %j', (before, spec, after) => {
  expect(applyPowerModes(before, modes(spec), resolve)).toEqual(after);
});

// Numbers follow the letters, limit before slow. With `users_default` at 50 the topic level of 50
// is no longer above everybody's, so `t` disappears.
it.each<[Parameters<typeof channelFlags>[0], string]>([
  [{ joinRule: 'public', pl: {}, listed: true }, '+nt'],
  [{ joinRule: 'public', pl: {}, listed: true, modes: { limit: 50, slow: 10, no_video: true } }, '+lntW-V 50 10'],
  [
    {
      joinRule: 'knock',
      pl: { events_default: 10 },
      listed: false,
      modes: { no_colors: true, video_only: true, key: 'x', no_voice_msgs: true, no_calls: true },
    },
    '+cCikmMnNst',
  ],
  [{ pl: { users_default: 50 } }, '+n'],
])('shows the modes of %j', (channel, flags) => {
  expect(channelFlags(channel)).toBe(flags);
});

// `no_video` is stored inverted, so its removal reads as +V. A new key gives +k without an
// argument, and "*b*" against "*B*" is no change.
it('tells what changed between two modes events', () => {
  const before: ModesState = { key: 'a', invite_only: true, limit: 5, bans: ['*a*', '*b*'], no_video: true };
  const after: ModesState = { key: 'b', no_colors: true, slow: 3, bans: ['*B*', '*c*'] };
  expect(formatModes(modesDiff(before, after))).toBe('-i, +c, +V, +k, -l, +W 3, +b *c*, -b *a*');
  expect(modesDiff({ bans: [], slow: 0, key: '' }, {})).toEqual([]);
});

// Levels 12 and 10 both mean voice, so `c` is not reported. Without an entry for the topic, its
// level falls back to 50, hence +t.
it('tells what changed between two versions of power levels', () => {
  const before: PowerLevels = { users: { '@b:s': 10, '@a:s': 50, '@c:s': 12 }, events: { 'm.room.topic': 0 } };
  const after: PowerLevels = { users: { '@b:s': 50, '@c:s': 10 }, events_default: 10 };
  expect(formatModes(powerDiff(before, after, (id) => id))).toBe('+m, +t, -o a, -v b, +o b');
});

// Passes as long as nothing throws. The dictionaries use real field names so that malformed values
// get past the first lookup.
it('reads any stored content', async () => {
  const fields = ['bans', 'limit', 'key', 'users', 'events', 'users_default', 'no_video'];
  const content = fc.oneof(fc.anything(), fc.dictionary(fc.constantFrom(...fields), fc.anything()));
  await fc.assert(
    fc.property(content, content, (before, after) => {
      const [a, b] = [before, after] as [ModesState & PowerLevels, ModesState & PowerLevels];
      groupModesText([...modesDiff(a, b), ...powerDiff(a, b, (id) => id)]);
      channelFlags({ pl: a, modes: b });
      applyModesState(a, modes('+be *x* gato'), proof);
      applyPowerModes(a, modes('+ot-o gato gato'), resolve);
    }),
  );
});

it('merges changes', () => {
  expect(mergeModeChanges(modes('+ovm gato gato'), modes('-o GATO'))).toEqual(modes('+vm-o gato GATO'));
  expect(mergeModeChanges(modes('+lW 50 5'), modes('-l+W 10'))).toEqual(modes('-l+W 10'));
});

// Part of a second counts as a whole one: 5.5 left gives 6. A last time of 0 means nothing was
// sent, so there is no wait.
it('counts the seconds of the slow mode', () => {
  const waits = [4000, 4500, 9500, 10_000, 20_000].map((passed) => slowWait(10, 1000, 1000 + passed));
  expect([...waits, slowWait(10, 0, 5)]).toEqual([6, 6, 1, 0, 0, 0]);
});

it('gives the role of a power level', () => {
  expect([200, 150, 149, 50, 49, 25, 10, 9, -1].map(prefixMode).join()).toBe('q,q,a,o,h,h,v,,');
});

// Pins the order of the table too; a new mode has to be added to this string.
it('knows each mode by a letter of its own', () => {
  expect(CHANNEL_MODES.map((def) => def.letter).join('')).toBe('qaohvbeIcMCVWNiklmnst');
});

const one = (spec: string) => modes(spec)[0]!;

it.each([
  ['+o gato', 'deu operador (+o) para gato'],
  ['-v gato', 'tirou voz (-v) de gato'],
  ['+k segredo', 'pôs senha no canal (+k)'],
  ['+W 10', 'ligou o modo lento: 10s entre mensagens (+W 10)'],
  ['+l 1', 'limitou o canal a 1 pessoa (+l 1)'],
  ['-l', 'tirou o limite de pessoas (-l)'],
  ['-b *x*', 'liberou *x* (-b)'],
  ['+e gato', 'abriu exceção de bloqueio para gato (+e)'],
  ['-I gato', 'tirou a exceção de convite de gato (-I)'],
  ['-V', 'desligou o vídeo nas chamadas (-V)'],
  ['+m', 'ligou o modo moderado (+m)'],
  ['-c', 'desligou o modo sem cores (-c)'],
])('describes %s', (spec, text) => {
  expect(describeMode(one(spec))).toBe(text);
});

it('speaks as the channel service', () => {
  const texts = ['+o gato', '+v gato', '-o gato', '+m'].map((spec) => chanservModeText(one(spec), '#canal'));
  expect(texts).toEqual([
    'gato agora é operador (+o) do #canal.',
    'gato agora tem voz (+v) no #canal.',
    'removeu modo (-o) de gato.',
    'ligou o modo moderado (+m).',
  ]);
});

// The password is left out of the arguments while the limit stays, and removals come before
// additions.
it.each([
  ['+mt', 'definiu os modos +mt.'],
  ['-m+o gato', 'removeu modo (-m) e definiu modo +o gato.'],
  ['-ov gato gato', 'removeu os modos (-ov gato gato).'],
  ['+kl segredo 5', 'definiu os modos +kl 5.'],
  ['+k segredo', 'pôs senha no canal (+k).'],
])('tells %s in one sentence', (spec, text) => {
  expect(groupModesText(modes(spec))).toBe(text);
});

// Built by hand because `parseModes` would cut the leading "@", and the text would no longer match
// as a user id.
it('shows a full user id by its nick', () => {
  expect(groupModesText([{ sign: '+', mode: 'b', arg: '@gato:servidor.br:8448' }])).toBe('bloqueou gato (+b).');
});
