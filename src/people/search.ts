/*
 * Holds the rules of the searches as pure functions and constants, without requests or state.
 * Typed text passes through classifySearch for people or contentSearchQuery for posts and topics,
 * and null from either means that there is nothing to search yet. For forums, forumSearchChannels
 * picks the channels, forumHits filters the topics of each one, and mergeForumHits makes one list
 * of them. The friendship functions derive the button from a state and the next state from the
 * button.
 */
import { type AgeBand, canEnterMinAge } from '../account/age';
import { refusalOf } from '../base/failures';
import { record } from '../base/json';
import { cut, letters } from '../base/strings';
import { type ForumTopic, filterForum } from '../community/forum';
import { friendAction } from '../social/posts';

export type FriendState = 'none' | 'friends' | 'incoming' | 'outgoing';

/** Who may find the account. */
export interface SearchPrefs {
  por_nick: boolean;
  por_email: boolean;
  por_telefone: boolean;
  so_canal_comum: boolean;
}

export interface PeopleQuery {
  kind: 'email' | 'telefone' | 'nick';
  query: string;
}

export interface PersonHit {
  user: string;
  /** The kind of query that found the person. */
  kind: PeopleQuery['kind'];
  state: FriendState;
}

export const SEARCH_MIN_NICK = 3;
export const SEARCH_MAX_QUERY = 254;
export const SEARCH_MIN_TEXT = 2;
export const SEARCH_DEBOUNCE_MS = 400;
export const SEARCH_PLACEHOLDER = 'Apelido, e-mail ou telefone';
export const SEARCH_EMPTY = 'Ninguém encontrado. A pessoa pode não existir ou não permitir ser achada assim.';

/** Also as it is copied from a page, with any kind of hyphen and with invisible marks. */
const PHONE = /^\p{Cf}*\+?[\d\s()\p{Pd}\p{Cf}]+$/u;

/** What somebody types to find a person, or null when it is too little to search. */
export const classifySearch = (typed: string): PeopleQuery | null => {
  // Cut before it is classified, so the kind is that of the text which is really sent.
  const query = cut(typed.trim(), SEARCH_MAX_QUERY);
  // Tested before the nickname, which would otherwise take an address as well. The part after "@"
  // needs a dot: "ana@exemplo" falls through and becomes a nickname.
  if (/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(query)) return { kind: 'email', query: query.toLowerCase() };
  const digits = query.replace(/\D/g, '').length;
  // The pattern allows only digits, spaces, brackets, hyphens and invisible marks after an
  // optional "+", and the digits are counted apart: "+55 (11) 91234-5678" has 13. The query keeps
  // its punctuation.
  if (PHONE.test(query) && digits >= 8 && digits <= 15) return { kind: 'telefone', query };
  const nick = query.replace(/^@/, '').split(':', 1)[0]!.trim();
  return nick.length >= SEARCH_MIN_NICK ? { kind: 'nick', query: nick } : null;
};

export const canSearchPeople = (typed: string): boolean => classifySearch(typed) !== null;

export const searchKindLabel = (kind: string): string => {
  if (kind === 'email') return 'pelo e-mail';
  return kind === 'telefone' ? 'pelo telefone' : 'pelo apelido';
};

export const searchErrorText = (error?: unknown): string => {
  // `record` comes first because the error may be anything, even undefined; only status 429 gets
  // the text about waiting.
  return record(error).status === 429
    ? 'Muitas buscas seguidas. Espere um minuto e tente de novo.'
    : refusalOf(error, 'Não foi possível pesquisar agora.');
};

export interface FriendButton {
  label: string;
  action: 'request' | 'accept' | 'none';
  primary: boolean;
}

export const personButton = (state: FriendState): FriendButton => {
  const { label, action } = friendAction(state);
  // The labels for asking and accepting are set here, while the remaining states keep the label of
  // friendAction with a button that does nothing.
  if (action === 'request') return { label: 'Adicionar', action, primary: true };
  return action === 'accept' ? { label: 'Aceitar', action, primary: true } : { label, action: 'none', primary: false };
};

/** The friendship after the button's action succeeded. */
export const nextFriendState = (state: FriendState): FriendState => {
  // Goes by the button, so the two can't disagree: "none" becomes "outgoing", "incoming" becomes
  // "friends", and the other two stay as they are.
  const { action } = personButton(state);
  if (action === 'none') return state;
  return action === 'request' ? 'outgoing' : 'friends';
};

/**
 * Returns a new array in which only the hits of that user are new objects; the others keep their
 * identity.
 */
export const withState = (hits: PersonHit[], userId: string, state: FriendState): PersonHit[] =>
  hits.map((hit) => (hit.user === userId ? { ...hit, state } : hit));

export const DEFAULT_SEARCH_PREFS: SearchPrefs = {
  por_nick: true,
  por_email: false,
  por_telefone: false,
  so_canal_comum: false,
};

export const SEARCH_PREF_ROWS: { key: keyof SearchPrefs; label: string; hint?: string }[] = [
  { key: 'por_nick', label: 'Pelo apelido' },
  { key: 'por_email', label: 'Pelo e-mail', hint: 'Só vale para e-mail confirmado.' },
  { key: 'por_telefone', label: 'Pelo telefone', hint: 'Só vale para telefone confirmado.' },
  {
    key: 'so_canal_comum',
    label: 'Só quem tem algum canal em comum comigo',
    hint: 'Quem nunca viu meu apelido num canal não me acha.',
  },
];

export const SEARCH_PREFS_NOTE =
  'E-mail e telefone só valem depois de confirmados na sua conta. Ninguém vê o seu e-mail nem o seu telefone: a busca só mostra a conta.';

/**
 * The order of the spreads is the rule: defaults, then what was loaded, then the changed key. Null
 * or partial preferences still give a complete object.
 */
export const toggledPrefs = (
  prefs: Partial<SearchPrefs> | null | undefined,
  key: keyof SearchPrefs,
  value: boolean,
): SearchPrefs => ({ ...DEFAULT_SEARCH_PREFS, ...prefs, [key]: value });

export const CONTENT_SEARCH_DEBOUNCE_MS = 350;
export const CONTENT_SEARCH_MAX = 100;

/** What the post and forum searches look for, or null when it is too little. */
export const contentSearchQuery = (typed: string): string | null => {
  // Trimmed twice, since removing the "#" of "# ab" leaves a space in front.
  const query = cut(typed.trim().replace(/^#/, '').trim(), CONTENT_SEARCH_MAX);
  return letters(query) >= SEARCH_MIN_TEXT ? query : null;
};

/** A channel whose forum may be searched. */
export interface ForumSearchChannel {
  roomId: string;
  name: string;
  /** -1 when the room directory does not list it. */
  members: number;
  joinRule?: string;
  /**
   * Counts as 0 when it is missing, so such a channel has no age limit here.
   */
  minAge?: number;
  /**
   * Puts the channel first in the search; lerForuns also reports a failed read only for joined
   * channels.
   */
  joined: boolean;
}

export interface ForumHit {
  roomId: string;
  roomName: string;
  thread: ForumTopic;
}

/**
 * With batches of 4, twelve channels take at most three rounds of reading.
 */
export const FORUM_SEARCH_MAX_CHANNELS = 12;
export const FORUM_SEARCH_MAX_HITS = 30;
/** How many forums are read at the same time. */
export const FORUM_READ_BATCH = 4;

/**
 * Filters before it cuts, so channels that may not be read take none of the 12 places. A missing
 * join rule counts as public. The result is a new array, which lerForuns relies on when it empties
 * it with splice.
 */
export const forumSearchChannels = (
  channels: ForumSearchChannel[],
  band: AgeBand,
  age?: number,
): ForumSearchChannel[] => {
  // No forum is searched for a child under 13 or while the age is unknown, not even one of a
  // joined channel.
  if (band === 'under13' || band === 'unknown') return [];
  return channels
    .filter(
      ({ joinRule = 'public', members, minAge = 0 }) =>
        joinRule === 'public' && members !== -1 && canEnterMinAge(band, age, minAge),
    )
    .toSorted((a, b) => Number(b.joined) - Number(a.joined) || b.members - a.members)
    .slice(0, FORUM_SEARCH_MAX_CHANNELS);
};

/** The topics of one channel that hold the query, newest activity first. */
export const forumHits = (roomId: string, roomName: string, topics: ForumTopic[], query: string): ForumHit[] =>
  filterForum(topics, query)
    .map((thread) => ({ roomId, roomName, thread }))
    .reverse();

/**
 * Sorts across all channels before it cuts, so one busy forum may fill the whole list.
 */
export const mergeForumHits = (lists: ForumHit[][]): ForumHit[] =>
  lists
    .flat()
    .toSorted((a, b) => b.thread.lastActivity - a.thread.lastActivity)
    .slice(0, FORUM_SEARCH_MAX_HITS);
