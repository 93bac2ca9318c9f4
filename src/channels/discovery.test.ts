/*
 * Exercises the search, filtering and ordering of public channels, and the short texts and marks
 * made from their data. Most cases build channels with the `channel` helper, and the large table
 * runs one shared list through `discoverChannels`, comparing the names in order. Because order is
 * part of those results, a changed tie-break fails here as well as a changed filter. Categories,
 * which come from a neighbouring module, are checked alongside.
 */
import { expect, it } from 'vitest';
import { channelCategory, filterByCategory } from './channelCategories';
import {
  type ChannelMeta,
  channelBadges,
  channelEntry,
  channelList,
  channelListMatch,
  channelModes,
  channelPeopleLabel,
  DISCOVER_FILTERS,
  type DiscoverableChannel,
  type DiscoverOptions,
  discoverChannels,
  discoverFilter,
  liveFirst,
  onlineReportDue,
  roundPeople,
} from './discovery';

/**
 * The cast lets a test give just the fields it needs; the others are undefined at run time, so the
 * code under test has to cope with gaps in `meta`.
 */
const channel = (name: string, members = 5, meta?: Partial<ChannelMeta>): DiscoverableChannel => {
  return { roomId: `!${name}`, name, topic: '', members, meta: (meta as ChannelMeta) ?? null };
};

// "# " is trimmed and stripped to nothing, which matches any channel. The two patterns with a dot
// show that it stands for itself and not for any character.
it.each([
  ['#jo*', 'joão', true],
  ['JO?O', 'joão', true],
  ['jo?o', 'joao2', false],
  ['*o*ao', 'joao', true],
  ['a*', 'joao', false],
  ['a.c', 'abc', false],
  ['a.*', 'a.c', true],
  ['cafe', 'Café', true],
  ['# ', 'x', true],
])('matches %j with the channel %j: %j', (query, name, matches) => {
  expect(channelListMatch(query, channel(name))).toBe(matches);
});

/**
 * Beta and ágata tie on 50 members, and Beta and dado on a peak of 1, to show the tie-breaks. Casa
 * has no `meta`. "Spira" contains "sp" without being the state SP, and the -1 members of Oculto
 * fall below the default minimum of 0, so it appears in no result.
 */
const channels = [
  channel('Beta', 50, { city: 'São Paulo', state: 'SP', language: 'pt', peakOnline: 1, createdAt: 3, minAge: 16 }),
  channel('ágata', 50, { state: 'Spira', language: 'en', peakOnline: 9, createdAt: 1, featured: true, inVoice: 2 }),
  channel('Casa', 90),
  channel('dado', 7, { city: 'Recife', state: 'PE', language: 'pt', peakOnline: 1, createdAt: 2 }),
  channel('Oculto', -1),
];

// In the staff's choice dado and Casa keep their listed places, while ágata, which is marked by
// `featured` alone, follows them. "#recife" finds nothing, although dado has that city, because
// "#" limits the search to names and topics.
it.each<[string, DiscoverOptions, string]>([
  ['everything, by size and name', {}, 'Casa ágata Beta dado'],
  ['by name', { sort: 'name' }, 'ágata Beta Casa dado'],
  ['by people online', { sort: 'online' }, 'ágata Beta dado Casa'],
  ['the newest', { sort: 'new' }, 'Beta dado ágata Casa'],
  ['my channels', { tab: 'seus', joined: new Set(['!dado']) }, 'dado'],
  ['other channels', { tab: 'novos', joined: new Set(['!dado']) }, 'Casa ágata Beta'],
  ['news', { tab: 'novidades', newsRooms: ['!Beta'] }, 'Beta'],
  ["the staff's choice", { tab: 'destaques', featuredRooms: ['!dado', '!Casa'] }, 'dado Casa ágata'],
  ["the staff's choice by size", { tab: 'destaques', featuredRooms: ['!dado'], sort: 'members' }, 'ágata dado'],
  ['one state', { filters: { state: ' sp ' } }, 'Beta'],
  ['part of a city', { filters: { city: 'sao' } }, 'Beta'],
  ['a language and a size', { filters: { language: 'pt', minMembers: 10 } }, 'Beta'],
  ['people in voice', { voiceNow: true }, 'ágata'],
  ['a young account', { maxAge: 13 }, 'Casa ágata dado'],
  ['the name of a language', { q: 'portugues' }, 'Beta dado'],
  ['only names and topics', { q: '#recife' }, ''],
])('discovers %s', (_, options, names) => {
  expect(
    discoverChannels(channels, options)
      .map(({ name }) => name)
      .join(' '),
  ).toBe(names);
});

it('rounds counts of people', () => {
  // 999,500 already reads as a million instead of a thousand thousands. The last value passes the
  // limit of ten million and loses its decimal.
  expect([Number.NaN, -3, 999, 1250, 999_500, 9_950_000, 12_345_678].map(roundPeople)).toEqual([
    '0',
    '0',
    '999',
    '1,3 mil',
    '1 mi',
    '10 mi',
    '12 mi',
  ]);
  expect(channelPeopleLabel(1500, 40)).toBe('40 / 1,5 mil');
  // More people online than members is capped, so 40 of 10 reads as 10.
  expect(channelPeopleLabel(10, 40)).toBe('10 / 10');
});

it('tells how a channel is entered, and by whom', () => {
  const locked = { invite: false, joinRule: 'public', meta: { hasKey: true } };
  const closed = { ...locked, joinRule: 'knock' };
  // `closed` has a password and takes requests as well; the request wins.
  expect([closed, locked, { invite: false, meta: null }].map((info) => channelEntry(info).kind)).toEqual([
    'pedir',
    'senha',
    'entrar',
  ]);
  // The modes, unlike the entry, show both conditions.
  expect([closed, locked].map(channelModes)).toEqual(['+ntik', '+ntk']);
});

it('reports people online when their number changes, else every two minutes', () => {
  const last = { n: 3, at: 0 };
  // Nobody online is no reason to report, even when there was no report before.
  expect(onlineReportDue(undefined, 0, 0)).toBe(false);
  expect(onlineReportDue(undefined, 1, 0)).toBe(true);
  // One millisecond short of the interval isn't due; exactly the interval is.
  expect([119_999, 120_000].map((now) => onlineReportDue(last, 3, now))).toEqual([false, true]);
  expect(onlineReportDue(last, 4, 1)).toBe(true);
});

it('sorts channels by what they are about, and marks them', () => {
  const music = channel('Música ao vivo');
  expect(channelCategory(music)).toBe('musica');
  // A stated category wins over what the name suggests.
  expect(channelCategory(channel('Música', 1, { category: 'jogos' }))).toBe('jogos');
  // "constructor" is a property that plain objects inherit, so a careless lookup would find
  // something for it.
  expect(channelCategory(channel('xyz', 1, { category: 'constructor' }))).toBeNull();
  expect(filterByCategory([music, channel('xyz')], 'musica')).toEqual([music]);
  expect(liveFirst([channels[0]!, music], new Set([music.roomId]))).toEqual([music, channels[0]]);
  // The language "x" has no label, so its badge is left out.
  expect(channelBadges({ live: true, language: 'x', minAge: 16, inVoice: 2 }).map(({ label }) => label)).toEqual([
    'Ao vivo',
    '16+',
    '2 na voz',
  ]);
});

it('lists the channels that match and are large enough, by size or by name', () => {
  const channels = [
    { name: 'pedal', topic: '', members: 2 },
    { name: 'trilha', topic: 'Pedalar', members: 9 },
    { name: 'café', topic: '', members: 5 },
  ] as DiscoverableChannel[];
  const listed = (...how: [string, ('members' | 'name')?, number?]) =>
    channelList(channels, ...how)
      .map(({ name }) => name)
      .join();
  // "pedal" finds trilha by its topic. With an empty query the minimum of 5 alone removes pedal.
  expect([listed('pedal'), listed('pedal', 'name'), listed('', 'name', 5)]).toEqual([
    'trilha,pedal',
    'pedal,trilha',
    'café,trilha',
  ]);
});

it('sorts channels into their tabs', () => {
  const rooms = ['a', 'b', 'c'].map((roomId) => ({ roomId }));
  const tabs = DISCOVER_FILTERS.map(({ id }) => {
    const found = discoverFilter(rooms, new Set(['a']), id, { news: ['c', 'b'] });
    return [id, found.map(({ roomId }) => roomId).join('')];
  });
  expect(Object.fromEntries(tabs)).toEqual({ tudo: 'abc', novos: 'bc', seus: 'a', novidades: 'bc', destaques: '' });
});
