import { accept, type Checked, refuse } from '../base/checked';
import { record, text, texts } from '../base/json';
import { letters, squeeze } from '../base/strings';

export const PROFILE_TABS = [
  { id: 'publicacoes', label: 'Publicações', required: true },
  { id: 'fotos', label: 'Fotos', required: false },
  { id: 'lives', label: 'Lives', required: false },
  { id: 'scraps', label: 'Scraps', required: false },
] as const;

export type ProfileTab = (typeof PROFILE_TABS)[number]['id'];

export interface Mood {
  emoji: string;
  text: string;
}

/** What decorates a profile. */
export interface ProfileExtras {
  /** An id of `PROFILE_COVERS`. */
  cover: string;
  mood: Mood;
  top_friends: string[];
  /** Without "#". */
  interests: string[];
  /** The tabs that show, in their order; "publicacoes" is always one. */
  tabs: ProfileTab[];
  default_tab: ProfileTab;
}

export const MOOD_TEXT_MAX = 60;
export const TOP_FRIENDS_MAX = 8;
export const INTERESTS_MAX = 10;
export const INTEREST_LEN = 24;
const MOOD_EMOJI_MAX = 8;

export const MOOD_EMOJIS = ['😀', '😎', '🥳', '😴', '🤔', '😍', '🎧', '☕', '🔥', '🌧️', '💪', '🎮'];

/** The first one is the cover of a profile that chose none. */
export const PROFILE_COVERS = [
  { id: '', label: 'Padrão', colors: ['#5b6cff', '#8a5bff'] },
  { id: 'aurora', label: 'Aurora', colors: ['#00c9a7', '#4d7cff'] },
  { id: 'pordosol', label: 'Pôr do sol', colors: ['#ff7a59', '#ff3d81'] },
  { id: 'floresta', label: 'Floresta', colors: ['#2e8b57', '#0b3d2e'] },
  { id: 'oceano', label: 'Oceano', colors: ['#1e90ff', '#0a2a66'] },
  { id: 'lavanda', label: 'Lavanda', colors: ['#b794f4', '#6b46c1'] },
  { id: 'brasa', label: 'Brasa', colors: ['#f6ad55', '#c53030'] },
  { id: 'noite', label: 'Noite', colors: ['#2d3748', '#0b0f1a'] },
] satisfies { id: string; label: string; colors: [string, string] }[];

const coverOf = (id: string) => PROFILE_COVERS.find((cover) => cover.id === id) ?? PROFILE_COVERS[0]!;

export const coverLabel = (id: string): string => coverOf(id).label;

export const coverColors = (id: string): [string, string] => coverOf(id).colors;

/** Dormant: `ProfileCover` draws the gradient from `coverColors`. */
export const coverCss = (id: string): string => `linear-gradient(135deg, ${coverColors(id).join(', ')})`;

export const moodLine = (mood: Mood): string =>
  [mood.emoji, mood.text]
    .map((part) => part.trim())
    .filter(Boolean)
    .join(' ');

export const DEFAULT_PROFILE_TABS: ProfileTab[] = PROFILE_TABS.map((tab) => tab.id);

export const EMPTY_EXTRAS: ProfileExtras = {
  cover: '',
  mood: { emoji: '', text: '' },
  top_friends: [],
  interests: [],
  tabs: DEFAULT_PROFILE_TABS,
  default_tab: 'publicacoes',
};

export const profileTabLabel = (id: ProfileTab): string => PROFILE_TABS.find((tab) => tab.id === id)!.label;

export const normalizeTabs = (tabs: unknown, defaultTab: unknown): Pick<ProfileExtras, 'tabs' | 'default_tab'> => {
  const isTab = (id: string): id is ProfileTab => DEFAULT_PROFILE_TABS.some((tab) => tab === id);
  const chosen = [...new Set(texts(tabs).filter(isTab))];
  const [first] = chosen;
  if (!first) return { tabs: [...DEFAULT_PROFILE_TABS], default_tab: 'publicacoes' };
  const shown = [...new Set([...chosen, 'publicacoes' as const])];
  return { tabs: shown, default_tab: shown.find((tab) => tab === defaultTab) ?? first };
};

/** Swaps an item with the one `delta` places away. Always returns a copy, also when there is none. */
const move = <T>(list: T[], item: T, delta: number): T[] => {
  const moved = [...list];
  const from = list.indexOf(item);
  const other = list[from + delta];
  if (from >= 0 && other !== undefined) [moved[from], moved[from + delta]] = [other, item];
  return moved;
};

export const moveTab = (tabs: ProfileTab[], id: ProfileTab, delta: number): ProfileTab[] => move(tabs, id, delta);

export const toggleTab = (tabs: ProfileTab[], id: ProfileTab): ProfileTab[] => {
  if (id === 'publicacoes') return [...tabs];
  return tabs.includes(id) ? tabs.filter((tab) => tab !== id) : [...tabs, id];
};

export const moveTopFriend = (friends: string[], userId: string, delta: number): string[] =>
  move(friends, userId, delta);

export const toggleTopFriend = (friends: string[], userId: string): string[] => {
  if (friends.includes(userId)) return friends.filter((friend) => friend !== userId);
  return friends.length < TOP_FRIENDS_MAX ? [...friends, userId] : [...friends];
};

/** Drops those that are empty, too long or too many; of spellings that differ only in case, the first stays. */
export const cleanInterests = (interests: string[]): string[] => {
  const byKey = new Map<string, string>();
  for (const typed of interests) {
    const interest = squeeze(typed.replace(/^#/, ''));
    const key = interest.toLowerCase();
    if (interest && letters(interest) <= INTEREST_LEN && !byKey.has(key)) byKey.set(key, interest);
  }
  return [...byKey.values()].slice(0, INTERESTS_MAX);
};

/** Adds the interests typed in one field, with commas or line breaks between them. */
export const addInterests = (interests: string[], typed: string): string[] =>
  cleanInterests([...interests, ...typed.split(/[,\n]/).map((piece) => piece.trim())]);

export const checkExtras = (extras: ProfileExtras): Checked<ProfileExtras> => {
  const { cover, interests } = extras;
  const mood = {
    emoji: [...extras.mood.emoji.trim()].slice(0, MOOD_EMOJI_MAX).join(''),
    text: extras.mood.text.trim(),
  };
  const friends = [...new Set(extras.top_friends.map((friend) => friend.trim()).filter(Boolean))];
  if (!PROFILE_COVERS.some((one) => one.id === cover)) return refuse('Capa desconhecida.');
  if (letters(mood.text) > MOOD_TEXT_MAX) return refuse(`O humor passa de ${MOOD_TEXT_MAX} caracteres.`);
  if (friends.length > TOP_FRIENDS_MAX) return refuse(`Até ${TOP_FRIENDS_MAX} amigos em destaque.`);
  return accept({
    cover,
    mood,
    top_friends: friends,
    interests: cleanInterests(interests),
    ...normalizeTabs(extras.tabs, extras.default_tab),
  });
};

export const parseExtras = (reply: unknown): ProfileExtras => {
  const stored = record(reply);
  const mood = record(stored.mood);
  return {
    cover: coverOf(text(stored.cover)).id,
    mood: { emoji: text(mood.emoji), text: text(mood.text) },
    top_friends: texts(stored.top_friends).slice(0, TOP_FRIENDS_MAX),
    interests: cleanInterests(texts(stored.interests)),
    ...normalizeTabs(stored.tabs, stored.default_tab),
  };
};
