/*
 * Fixes the exact Portuguese wording of chat lines, refusals, `/whois` and `/info` answers,
 * attachment names and relative times. Most cases are tables of input and expected text, chosen at
 * the points where the wording changes. Times are computed from a fixed `now`, so the results
 * don't depend on when the tests run.
 */
import { expect, it } from 'vitest';
import { shortWhen } from '../base/dates';
import {
  channelEncryptError,
  groupError,
  groupMembersText,
  mediaNoun,
  membershipText,
  moderationRefusal,
  moderationText,
  topicText,
  typingText,
} from './chatTexts';
import { agoText, channelInfo, expiryText, whoisLines } from './infoTexts';
import { roleSymbol } from './modeTable';
import { nickColor } from './nickColor';

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;

it.each<[Partial<Parameters<typeof membershipText>[0]>, string | null]>([
  [{ membership: 'join', prev: 'invite' }, 'entrou no #sala.'],
  [{ membership: 'join', place: undefined }, 'entrou na conversa.'],
  [{ membership: 'join', prev: 'join', prevName: 'gato', name: ' lontra ' }, 'agora se chama lontra.'],
  [{ membership: 'join', prev: 'join', prevName: 'gato', name: 'gato' }, null],
  [{ membership: 'join', prev: 'join', name: 'gato' }, null],
  [{ membership: 'ban', prev: 'join', reason: ' flood ' }, 'foi bloqueado no #sala por tucano (flood).'],
  [{ membership: 'ban', reason: '\u202eab' }, 'foi bloqueado no #sala por tucano (\u202eab\u202c).'],
  [{ membership: 'invite' }, 'foi convidado por tucano.'],
  [{ membership: 'invite', prev: 'invite' }, null],
  [{ membership: 'knock' }, null],
  [{ membership: 'leave', prev: 'ban' }, 'foi liberado no #sala por tucano.'],
  [{ membership: 'leave', prev: 'invite', self: true }, 'recusou o convite.'],
  [{ membership: 'leave', prev: 'invite', self: true, dm: true }, 'não aceita conversar no momento.'],
  [{ membership: 'leave', prev: 'invite' }, null],
  [{ membership: 'leave', prev: 'join', self: true, reason: ' ' }, 'saiu do #sala.'],
  [{ membership: 'leave', prev: 'join' }, 'foi tirado do #sala por tucano.'],
])('tells the membership %j', (change, text) => {
  // The spread comes last, so a row with `place: undefined` really removes the default `#sala` and
  // gets the wording for a conversation.
  expect(membershipText({ membership: '', self: false, by: 'tucano', place: '#sala', ...change })).toBe(text);
});

// The reason `flood` is passed in every row, yet it shows only for a ban and for removing a
// member; inviting and lifting a ban leave it out.
it.each([
  ['ban', 'join', 'bloqueou você no #sala (flood).'],
  ['invite', undefined, 'convidou você.'],
  ['invite', 'invite', null],
  ['leave', 'ban', 'liberou você no #sala.'],
  ['leave', 'join', 'tirou você do #sala (flood).'],
  ['leave', 'invite', null],
  ['join', undefined, null],
])('tells who moderated: %s after %s', (membership, prev, text) => {
  expect(moderationText({ membership, prev, target: 'você', place: '#sala', reason: 'flood' })).toBe(text);
});

it('tells a topic', () => {
  expect([topicText(' oi '), topicText(' ')]).toEqual(['mudou o tópico para: oi', 'limpou o tópico']);
});

// Columns are own level, target's level, needed level and text. The own level is checked first. A
// needed level of 0 is written as `nível 0`, since `roleName` would call it `nenhum`. An equal
// level refuses too: 50 against 50 fails, 50 against 25 passes.
it.each([
  [0, 0, 50, 'para usar /kick neste canal é preciso ser operador ou mais; seu cargo aqui: nenhum'],
  [3, 0, 5, 'para usar /kick neste canal é preciso ser nível 5 ou mais; seu cargo aqui: nível 3'],
  [-1, 0, 0, 'para usar /kick neste canal é preciso ser nível 0 ou mais; seu cargo aqui: nenhum'],
  [50, 100, 50, 'gato tem cargo igual ou maior que o seu (admin), então você não pode usar /kick nessa pessoa'],
  [50, 50, 50, 'gato tem cargo igual ou maior que o seu (operador), então você não pode usar /kick nessa pessoa'],
  [50, 25, 50, null],
])('refuses level %i against %i', (mine, theirs, needed, text) => {
  expect(moderationRefusal('kick', mine, theirs, needed, 'gato')).toBe(text);
});

it('answers /whois', () => {
  const now = 100 * DAY;
  // Ages sit around the rounding points: 90 minutes become 2 h, and 47.5 hours become 2 days. The
  // fourth address is the most recently seen but is missing from the expected lines, so the first
  // three are shown in the order given.
  const ips = [59, 90, 47.5 * 60, 5].map((minutes, index) => ({
    ip: `10.0.0.${index}`,
    lastSeen: now - minutes * MINUTE,
  }));
  const channels = [
    { name: 'sala', power: 50 },
    { name: 'praia', power: 0 },
  ];
  const person = { nick: 'gato', host: 'oculto', status: 'disponível', globalOper: false, channels: [] };
  expect(whoisLines(person)).toEqual([
    'Informações de gato',
    'Host: oculto',
    'Status: disponível',
    'Canais: nenhum em comum',
    'Fim do whois.',
  ]);
  // The slice drops the three opening lines, checked above, and the closing line.
  expect(
    whoisLines({ ...person, modes: 'iR', globalOper: true, channels, banReason: 'spam', ips, now }).slice(3, -1),
  ).toEqual([
    'Modos: +iR',
    'É operador global da rede',
    'Canais: @#sala #praia',
    'Banido da rede: spam',
    'IP: 10.0.0.0 (visto há 59 min)',
    'IP: 10.0.0.1 (visto há 2 h)',
    'IP: 10.0.0.2 (visto há 2 dias)',
  ]);
  // A time in the future counts as 0 min. 47.4 hours round to 47 and stay in hours, whereas 47.5
  // above round to 48 and turn into days.
  expect([-MINUTE, 47.4 * 60 * MINUTE].map(agoText)).toEqual(['0 min', '47 h']);
});

it('answers /info', () => {
  // Built from local date parts; month index 2 is March.
  const time = new Date(2026, 2, 4, 9, 5).getTime();
  // `lontra` has level 5, too low for a role sign, and so doesn't appear in the `Equipe` line
  // expected below.
  const staff = [
    { name: 'gato', power: 100 },
    { name: 'lontra', power: 5 },
  ];
  // The blank topic must read as no topic at all.
  const room = { name: 'sala', topic: ' ', members: 3, online: 1, staff: [], joinRule: 'invite', listed: false };
  expect(channelInfo(room)).toEqual([
    'Informações de #sala',
    'Fundador: desconhecido',
    'Tópico: (sem tópico)',
    'Entrada: só por convite',
    'Aparece em Descobrir: não',
    'Pessoas: 3 · 1 online',
    'Equipe: ninguém com cargo',
    'Fim das informações.',
  ]);
  // With `now` equal to the last activity, the full term of 30 days remains. The founder gets `~`
  // in the founder's line, while the same nick has `&` among the staff because of its level 100.
  // The underscore of the time zone is shown as a space.
  expect(
    channelInfo({
      ...room,
      topic: 'oi',
      staff,
      joinRule: 'public',
      listed: true,
      created: time,
      registered: true,
      registeredAt: time,
      lastActivity: time,
      founder: 'gato',
      peak: 9,
      timezone: 'America/Sao_Paulo',
      language: 'português',
      now: time,
    }).slice(1, -1),
  ).toEqual([
    'Registrado em 04/03/2026 às 09:05',
    'Última atividade: 04/03/2026 às 09:05',
    'Expira em 30 dias sem atividade (prazo: 30 dias)',
    'Fundador: ~gato',
    'Criado em 04/03/2026 às 09:05',
    'Tópico: oi',
    'Língua oficial: português',
    'Fuso horário: America/Sao Paulo',
    'Entrada: aberta a todos',
    'Aparece em Descobrir: sim',
    'Pessoas: 3 · 1 online',
    'Pico de pessoas online: 9',
    'Equipe: &gato',
  ]);
  // This founder's name stays without the `~` that `gato` gets above.
  expect(channelInfo({ ...room, founder: 'Vorla (sistema)' })).toContain('Fundador: Vorla (sistema)');
});

// Now is day 100. Activity on day 70.5 plus 30 days leaves half a day, rounded up to 1; activity
// on day 70 leaves nothing, hence `hoje`. Without any activity the registration counts: day 99
// plus 7 leaves 6 days.
it.each([
  [{}, 'Não registrado: some quando todos saírem'],
  [{ registered: true, system: true }, 'Não expira (canal do sistema)'],
  [{ registered: true, expireDays: null }, 'Não expira (definido pela equipe)'],
  [{ registered: true, lastActivity: 70.5 * DAY }, 'Expira em 1 dia sem atividade (prazo: 30 dias)'],
  [{ registered: true, lastActivity: 70 * DAY }, 'Expira hoje (sem atividade)'],
  [{ registered: true, registeredAt: 99 * DAY, expireDays: 7 }, 'Expira em 6 dias sem atividade (prazo: 7 dias)'],
])('tells when %j expires', (info, text) => {
  expect(expiryText(info, 100 * DAY)).toBe(text);
});

it('tells times shortly', () => {
  // Five past midnight, so that 20 minutes earlier is already yesterday: the calendar day decides,
  // not the hours passed. Going back 64 days crosses into 2025, which adds the year.
  const now = new Date(2026, 2, 4, 0, 5).getTime();
  const times = [10, -1, -20, -24 * 60, -48 * 60, -64 * 24 * 60].map((minutes) =>
    shortWhen(now + minutes * MINUTE, now),
  );
  expect(times).toEqual(['00:15', '00:04', 'ontem', 'ontem', '02/03', '30/12/2025']);
});

it('names people who type and members of a group', () => {
  const names = ['ana', 'bia', 'caio', 'davi', 'eva'];
  // Up to three people are named; from four on the text no longer names anybody.
  expect([0, 1, 2, 3, 4].map((count) => typingText(names.slice(0, count)))).toEqual([
    '',
    'ana está digitando…',
    'ana e bia estão digitando…',
    'ana, bia e caio estão digitando…',
    'Alguém está digitando…',
  ]);
  // The user is added in front and isn't counted: five names show three and leave `+2`.
  expect([groupMembersText(names.slice(0, 3)), groupMembersText(names)]).toEqual([
    'você, ana, bia, caio',
    'você, ana, bia, caio +2',
  ]);
});

it('limits groups and encrypted channels', () => {
  // The count excludes the user, and the limit itself is still allowed: 50 passes, 51 doesn't.
  expect([0, 1, 50, 51].map(groupError)).toEqual([
    'Escolha pelo menos uma pessoa.',
    null,
    null,
    'Um grupo tem até 50 pessoas. Para algo maior, crie um canal.',
  ]);
  // The first channel is small enough but open, which shows that privacy is required whatever the
  // size.
  const channels = [
    { inviteOnly: false, members: 2 },
    { inviteOnly: true, members: 50 },
    { inviteOnly: true, members: 51 },
  ];
  expect(channels.map(channelEncryptError)).toEqual([
    'Só canal privado (só convite, +i) pode ser cifrado.',
    null,
    'Canal cifrado aceita até 50 pessoas; este tem 51.',
  ]);
});

// Rows are tried in order, and a match by kind, type or extension is enough. So `text/csv` beats
// the `.txt` ending, as spreadsheets come before documents. A name without a dot counts whole as
// its extension, which makes `key` a presentation.
it.each([
  ['application/octet-stream', 'FILME.MOV', 'file', 'um vídeo'],
  ['', 'sem-ponto', 'file', 'um arquivo'],
  ['', '', 'file', 'um arquivo'],
  ['', 'key', 'file', 'uma apresentação'],
  ['application/pdf', 'a.pdf', 'image', 'uma imagem'],
  ['text/csv', 'a.txt', 'file', 'uma planilha'],
  ['Audio/OGG', '', 'file', 'um áudio'],
  ['', 'a.tgz', 'file', 'um arquivo compactado'],
])('calls %j %j of the kind %s %s', (mimetype, fileName, kind, text) => {
  const { article, noun } = mediaNoun(mimetype, fileName, kind);
  expect(`${article} ${noun}`).toBe(text);
});

it('gives each nick a colour and each role a sign', () => {
  // The third entry expects no particular colour, just the same one on a second call.
  expect(['', 'a', '@gato:servidor.br'].map(nickColor)).toEqual(['#d9825b', '#8a8f3a', nickColor('@gato:servidor.br')]);
  // Six levels give five signs, because 9 lies below the lowest role and adds an empty string.
  expect([150, 100, 50, 25, 10, 9].map(roleSymbol).join('')).toBe('~&@%+');
});
