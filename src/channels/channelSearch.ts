/*
 * Joins two sources of channels, the public directory and the product's listings, into one list
 * for the search. `merge` builds the entries, `shownChannels` then narrows and orders them by the
 * chips that are on, and the text helpers describe the outcome. Nothing is kept between calls:
 * joined rooms, metadata and the age limit come in as arguments.
 */
import type { ChannelListing } from '../api/channels';
import type { PublicChannel } from '../session/rooms/joining';
import { type ChannelMeta, discoverChannels } from './discovery';

export const CHANNEL_SEARCH_DEBOUNCE_MS = 300;

/** A channel of the directory or of the product's listing; `members` is -1 when only the listing knows it. */
export interface ChannelSearchEntry extends PublicChannel {
  /**
   * Undefined when no listing matches the channel.
   */
  minAge?: number;
  /** Whether joining takes a request. */
  invite: boolean;
}

/**
 * The order of the keys is also the order in which `noChannelsText` names the chips.
 */
export const CHANNEL_CHIPS = {
  byMembers: 'Mais gente',
  mine: 'Minhas',
  voiceNow: 'Com voz agora',
  portuguese: 'Português',
  myAge: 'Minha idade',
};

export type ChannelChips = Partial<Record<keyof typeof CHANNEL_CHIPS, boolean>>;

/**
 * Trims first, so that " #rock" also loses its "#". Only one is removed: "##rock" gives "#rock".
 */
export const channelSearchTerm = (typed: string): string => typed.trim().replace(/^#/, '');

/**
 * "#samba:vorla.example" gives "samba".
 */
const nameOf = ({ alias }: ChannelListing): string => alias.replace(/^#/, '').split(':', 1)[0]!;

/** The directory's channels with what their listings add, then the listed ones by invitation that it lacks. */
export function merge(directory: PublicChannel[], listings: ChannelListing[]): ChannelSearchEntry[] {
  const byRoom = new Map(listings.map((listing) => [listing.room_id, listing]));
  const byName = new Map(listings.map((listing) => [nameOf(listing), listing]));
  const known = new Set(directory.map(({ roomId }) => roomId));
  return [
    ...directory.map((channel) => {
      // The room id decides first; the name helps where a listing has no matching id. Without a
      // listing the channel counts as open to join.
      const listing = byRoom.get(channel.roomId) ?? byName.get(channel.name);
      return { ...channel, ...(listing && { minAge: listing.min_age }), invite: listing?.entry_mode === 'invite' };
    }),
    ...listings.flatMap((listing) => {
      const { room_id: roomId, alias, topic, entry_mode, min_age: minAge, listed, status } = listing;
      // Open channels are left to the directory. A listing without a room id is skipped even if
      // `byName` matched it above, which keeps that channel from appearing twice.
      if (entry_mode !== 'invite' || !listed || status !== 'ready' || !roomId || known.has(roomId)) return [];
      return { roomId, alias, name: nameOf(listing), topic, members: -1, minAge, invite: true };
    }),
  ];
}

interface Known {
  /** By room id. */
  meta: Record<string, ChannelMeta>;
  joined: Set<string>;
  /** Undefined until the user's age has come. */
  ageLimit?: number;
}

/** The results, filtered and sorted by the chips. */
export function shownChannels(
  results: ChannelSearchEntry[],
  { byMembers, mine, voiceNow, portuguese, myAge }: ChannelChips,
  { meta, joined, ageLimit }: Known,
): ChannelSearchEntry[] {
  // With the chip on but the age not known yet, this stays undefined and nothing is hidden by age.
  const maxAge = myAge ? ageLimit : undefined;
  const options = { voiceNow, maxAge, filters: { language: portuguese ? 'pt' : '' } };
  const isNarrowed = voiceNow || portuguese || maxAge !== undefined;
  // `discoverChannels` judges one entry at a time, so its own ordering has no effect here. It is
  // bypassed when no chip narrows, because it can drop entries such as those with -1 members.
  const fits = (entry: ChannelSearchEntry) =>
    !isNarrowed || discoverChannels([{ ...entry, meta: meta[entry.roomId] ?? null }], options).length > 0;
  // `filter` makes a new array, so the sort leaves `results` untouched. By members, the -1 entries
  // come last.
  return results
    .filter((entry) => fits(entry) && (!mine || joined.has(entry.roomId)))
    .sort((a, b) => (byMembers ? b.members - a.members : a.name.localeCompare(b.name)));
}

const grouped = (count: number, one: string, many: string): string =>
  `${count.toLocaleString('pt-BR')} ${count === 1 ? one : many}`;

export const foundChannelsText = (count: number, mine?: boolean, allSuit = true): string => {
  const found = grouped(count, 'canal público', 'canais públicos');
  if (mine) return `${found} em que você está`;
  return allSuit ? `${found} · só aparecem os adequados ao seu perfil` : found;
};

/**
 * `byMembers` is taken out because it only sorts and so never explains an empty result.
 */
export const noChannelsText = (typed: string, { byMembers: _, ...chips }: ChannelChips = {}): string => {
  const on = Object.entries(CHANNEL_CHIPS).filter(([chip]) => chips[chip as keyof typeof chips]);
  const labels = on.map(([, label]) => `“${label}”`).join(' e ');
  const within = labels && ` ${on.length === 1 ? 'no filtro' : 'nos filtros'} ${labels}`;
  if (typed.trim()) return `Nenhum canal público com "${typed.trim()}"${within}.`;
  // Only when `mine` is the sole filter; with others on, the general sentence names them all.
  if (chips.mine && on.length === 1) return 'Você não está em nenhum canal público.';
  return within ? `Nenhum canal público${within}.` : 'Nenhum canal público ainda.';
};

export const channelMembersText = (members: number): string =>
  members < 0 ? '' : grouped(members, 'pessoa', 'pessoas');

/**
 * Undefined means unknown and shows nothing, while null and 0 mean no minimum and show "Livre".
 */
export const minAgeText = (minAge?: number | null): string => {
  if (minAge === undefined) return '';
  return minAge && minAge > 0 ? `${minAge}+` : 'Livre';
};
