/*
 * Searches, filters and sorts the channels of a public directory, and turns their data into short
 * labels, entry kinds and badges. `discoverChannels` is the main path: it narrows the list by tab,
 * then by filters, voice, age and typed text, and sorts what remains into a new array. Text is
 * folded on both sides before it is compared, so accents and case don't matter. `meta` may be
 * null, and the functions that read it fall back to empty or zero values. Nothing is remembered
 * between calls: the caller passes in the current time and the last report.
 */
import { matchesGlob } from '../base/glob';
import { shortCount } from '../base/numbers';
import { fold } from '../base/strings';

/** What the product API knows of a public channel. */
export interface ChannelMeta {
  city: string;
  state: string;
  /** An id of `CHANNEL_LANGUAGES`, or empty. */
  language: string;
  /**
   * Larger is newer for the sort "new"; a channel without `meta` counts as 0 and goes last.
   */
  createdAt: number;
  lastActiveAt: number;
  /** The most people that were online at once. */
  peakOnline: number;
  /**
   * Puts the channel under "destaques" even when the staff's list lacks it.
   */
  featured: boolean;
  hasKey: boolean;
  /** People in its voice session now. */
  inVoice: number;
  /** 0 when it has none. */
  minAge: number;
  online?: number;
  category?: string;
}

/** A channel of the public directory. */
export interface DiscoverableChannel {
  roomId: string;
  /** Without "#". */
  name: string;
  topic: string;
  members: number;
  meta: ChannelMeta | null;
}

export const CHANNEL_LANGUAGES = [
  { id: 'pt', label: 'Português' },
  { id: 'en', label: 'Inglês' },
  { id: 'es', label: 'Espanhol' },
];

export const channelLanguageLabel = (id: string): string =>
  CHANNEL_LANGUAGES.find((language) => language.id === id)?.label ?? '';

export const hasWildcard = (query: string): boolean => /[*?]/.test(query);

/**
 * Trims before removing the "#", so that one after leading spaces goes too.
 */
const searchable = (query: string): string => fold(query.trim().replace(/^#/, ''));

/**
 * An empty query matches any channel, since a text always includes ''. A query with a wildcard is
 * tried on the name alone and not on the topic.
 */
export const channelListMatch = (query: string, channel: Pick<DiscoverableChannel, 'name' | 'topic'>): boolean => {
  const wanted = searchable(query);
  const name = fold(channel.name);
  if (hasWildcard(wanted)) return matchesGlob(wanted, name);
  return name.includes(wanted) || fold(channel.topic).includes(wanted);
};

export interface DiscoverFilters {
  city: string;
  state: string;
  language: string;
  /**
   * Inclusive; even the default of 0 leaves out a channel with a negative count.
   */
  minMembers: number;
}

export const EMPTY_DISCOVER_FILTERS: DiscoverFilters = { city: '', state: '', language: '', minMembers: 0 };
export const MIN_MEMBERS_PRESETS = [5, 20, 50, 100];

export type ChannelSort = 'members' | 'name' | 'online' | 'new';

export const DISCOVER_SORTS: { id: ChannelSort; label: string }[] = [
  { id: 'members', label: 'Mais gente' },
  { id: 'online', label: 'Mais online' },
  { id: 'name', label: 'A–Z' },
  { id: 'new', label: 'Mais novos' },
];

/** The tabs of channel discovery. */
export const DISCOVER_FILTERS = [
  { id: 'tudo', label: 'Tudo' },
  { id: 'novos', label: 'Que você ainda não entrou' },
  { id: 'seus', label: 'Seus canais' },
  { id: 'novidades', label: 'Novidades' },
  { id: 'destaques', label: 'Destaques' },
] as const;

export type DiscoverFilter = (typeof DISCOVER_FILTERS)[number]['id'];

/** `news` and `featured` are room ids. */
export const discoverFilter = <T extends { roomId: string }>(
  rooms: readonly T[],
  joined: ReadonlySet<string>,
  tab: DiscoverFilter,
  { news, featured }: { news?: readonly string[]; featured?: readonly string[] } = {},
): T[] => {
  // A missing list becomes an empty set, so its tab shows nothing.
  const [newsIds, featuredIds] = [new Set(news), new Set(featured)];
  // Typed by the tab ids, so a new tab without a test here fails to compile.
  const fits: Record<DiscoverFilter, (id: string) => boolean> = {
    tudo: () => true,
    seus: (id) => joined.has(id),
    novos: (id) => !joined.has(id),
    novidades: (id) => newsIds.has(id),
    destaques: (id) => featuredIds.has(id),
  };
  return rooms.filter(({ roomId }) => fits[tab](roomId));
};

export interface DiscoverOptions {
  tab?: DiscoverFilter;
  q?: string;
  filters?: Partial<DiscoverFilters>;
  sort?: ChannelSort;
  joined?: Set<string>;
  newsRooms?: string[];
  /** In the staff's order. */
  featuredRooms?: string[];
  /** Only channels with people in voice. */
  voiceNow?: boolean;
  /**
   * Channels whose `minAge` is higher are left out. Without it there is no limit.
   */
  maxAge?: number;
}

type Order = (a: DiscoverableChannel, b: DiscoverableChannel) => number;

const byName: Order = (a, b) => a.name.localeCompare(b.name);
/**
 * A difference of 0 is falsy, so equal sizes fall through to the name.
 */
const byMembers: Order = (a, b) => b.members - a.members || byName(a, b);

const ORDERS: Record<ChannelSort, Order> = {
  members: byMembers,
  name: byName,
  online: (a, b) => (b.meta?.peakOnline ?? 0) - (a.meta?.peakOnline ?? 0) || byMembers(a, b),
  // Ties go by name here, not by size as for "online"; channels without `meta` therefore end up in
  // alphabetical order.
  new: (a, b) => (b.meta?.createdAt ?? 0) - (a.meta?.createdAt ?? 0) || byName(a, b),
};

/**
 * Folds the wanted texts once, then returns the test for the channels. Part of a city is enough,
 * but a state must match in full, or "sp" would also find "Spira". An empty city matches by
 * `includes`, while the state and language need their own check for empty.
 */
const fitsFilters = (filters: DiscoverFilters): ((channel: DiscoverableChannel) => boolean) => {
  const city = fold(filters.city.trim());
  const state = fold(filters.state.trim());
  return ({ members, meta }) =>
    members >= filters.minMembers &&
    fold(meta?.city ?? '').includes(city) &&
    (!state || fold(meta?.state ?? '') === state) &&
    (!filters.language || meta?.language === filters.language);
};

const holdsQuery = (typed: string): ((channel: DiscoverableChannel) => boolean) => {
  const query = fold(typed.trim());
  // "#" or a wildcard asks for the channel itself, so place and language are left out: "recife"
  // finds a channel in that city, "#recife" doesn't. `channelListMatch` removes the "#".
  if (hasWildcard(query) || query.startsWith('#')) return (channel) => channelListMatch(query, channel);
  return ({ name, topic, meta }) =>
    [name, topic, meta?.city, meta?.state, channelLanguageLabel(meta?.language ?? '')].some((field) =>
      fold(field ?? '').includes(query),
    );
};

/**
 * `tab` picks the rooms, and a channel must then pass every test. The input array keeps its order,
 * as `toSorted` makes a new one.
 */
export const discoverChannels = <C extends DiscoverableChannel>(channels: C[], options: DiscoverOptions): C[] => {
  const { tab = 'tudo', sort, joined = new Set(), newsRooms, featuredRooms = [], voiceNow } = options;
  const { maxAge = Number.POSITIVE_INFINITY } = options;
  const tests = [
    fitsFilters({ ...EMPTY_DISCOVER_FILTERS, ...options.filters }),
    ({ meta }: DiscoverableChannel) => !voiceNow || (meta?.inVoice ?? 0) > 0,
    ({ meta }: DiscoverableChannel) => (meta?.minAge ?? 0) <= maxAge,
    holdsQuery(options.q ?? ''),
  ];
  const places = new Map(featuredRooms.map((roomId, place) => [roomId, place]));
  // Channels that are only marked as featured share the place after the list. With ['!dado',
  // '!Casa'] the places are 0 and 1, and a marked ágata gets 2.
  const placeOf = ({ roomId }: DiscoverableChannel) => places.get(roomId) ?? featuredRooms.length;
  // Used under "destaques" only while no sort is chosen; an explicit sort replaces it.
  const staffOrder: Order = (a, b) => placeOf(a) - placeOf(b) || byName(a, b);
  const marked = channels.filter(({ meta }) => meta?.featured).map(({ roomId }) => roomId);
  return discoverFilter(channels, joined, tab, { news: newsRooms, featured: [...featuredRooms, ...marked] })
    .filter((channel) => tests.every((test) => test(channel)))
    .toSorted(tab === 'destaques' && !sort ? staffOrder : ORDERS[sort ?? 'members']);
};

/** Dormant: the screens find channels by `useDirectory` and `useChannelSearch`. */
export const channelList = <C extends DiscoverableChannel>(
  channels: C[],
  query: string,
  sort: 'members' | 'name' = 'members',
  minMembers = 0,
): C[] =>
  channels
    .filter((channel) => channel.members >= minMembers && channelListMatch(query, channel))
    .toSorted(ORDERS[sort]);

/** "999", "1,3 mil", "12 mi": from ten million on without a decimal. */
export const roundPeople = (count: number): string => {
  // NaN and infinite counts become 0, as do negative ones.
  const people = Number.isFinite(count) ? Math.max(0, Math.round(count)) : 0;
  // 12,345,678 gives "12 mi"; 9,950,000 is still below the limit and goes to `shortCount`.
  return people < 10_000_000 ? shortCount(people) : `${Math.round(people / 1_000_000)} mi`;
};

/** "1,3 mil", or "12 / 1,3 mil" where it is known how many are online. */
export const channelPeopleLabel = (members: number, online?: number): string =>
  online === undefined ? roundPeople(members) : `${roundPeople(Math.min(online, members))} / ${roundPeople(members)}`;

interface EntryInfo {
  invite: boolean;
  joinRule?: string;
  meta: Pick<ChannelMeta, 'hasKey'> | null;
}

/**
 * Knocking counts as a request, just like a channel by invitation.
 */
export const needsRequest = ({ invite, joinRule }: { invite?: boolean; joinRule?: string }): boolean =>
  invite || joinRule === 'invite' || joinRule === 'knock';

export const channelEntry = (info: EntryInfo): { kind: 'pedir' | 'senha' | 'entrar'; label: string } => {
  // Checked before the password: a channel with both offers "Pedir".
  if (needsRequest(info)) return { kind: 'pedir', label: 'Pedir' };
  return info.meta?.hasKey ? { kind: 'senha', label: 'Senha' } : { kind: 'entrar', label: 'Entrar' };
};

/** Dormant, like `channelAgeLabel`: channel discovery shows no modes. */
export const channelModes = (info: EntryInfo): string =>
  `+nt${needsRequest(info) ? 'i' : ''}${info.meta?.hasKey ? 'k' : ''}`;

/**
 * 13 itself still reads "Livre"; 16 reads "16+".
 */
export const channelAgeLabel = (minAge: number): string => (minAge > 13 ? `${minAge}+` : 'Livre');

/** The last count of people online that was reported for a channel. */
export interface OnlineReport {
  n: number;
  /**
   * In milliseconds, on the same clock as the `now` given to `onlineReportDue`.
   */
  at: number;
}

/** Heartbeat: after this time an unchanged count is reported again. */
export const ONLINE_REPORT_EVERY_MS = 120_000;

/**
 * A count of 0 is never due. `Math.abs` keeps reports going after the clock is set back: a last
 * report that lies hours ahead would otherwise block an unchanged count until that time came.
 */
export const onlineReportDue = (last: OnlineReport | undefined, count: number, now: number): boolean =>
  count >= 1 && (!last || last.n !== count || Math.abs(now - last.at) >= ONLINE_REPORT_EVERY_MS);

/** Dormant, like `channelBadges`: channel discovery doesn't tell which are live yet. */
export const liveFirst = <C extends DiscoverableChannel>(channels: C[], live: Set<string>): C[] => [
  ...channels.filter((channel) => live.has(channel.roomId)),
  ...channels.filter((channel) => !live.has(channel.roomId)),
];

/**
 * Badges come in a fixed order, and one that doesn't apply gets an empty label, which the final
 * filter drops. An age up to 13 gives no badge instead of "Livre".
 */
export const channelBadges = (info: {
  live: boolean;
  language: string;
  minAge: number;
  inVoice: number;
}): { id: string; label: string }[] =>
  [
    { id: 'ao-vivo', label: info.live ? 'Ao vivo' : '' },
    { id: 'idioma', label: channelLanguageLabel(info.language) },
    { id: 'idade', label: info.minAge > 13 ? channelAgeLabel(info.minAge) : '' },
    { id: 'voz', label: info.inVoice > 0 ? `${info.inVoice} na voz` : '' },
  ].filter((badge) => badge.label);
