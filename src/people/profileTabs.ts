/*
 * Works out which profile tabs are shown, which one is open, how an owner's edit changes them, and
 * which posts fill a tab. Settings pass through `normalizeTabs` both when they are read and after
 * each edit, so callers may hand in null or a default that has just been hidden. Nothing is stored
 * here: `editTabs` returns new settings for the caller to keep.
 */
import type { SocialPost } from '../social/posts';
import { DEFAULT_PROFILE_TABS, moveTab, normalizeTabs, type ProfileExtras, type ProfileTab, toggleTab } from './extras';

export type TabSettings = Pick<ProfileExtras, 'tabs' | 'default_tab'>;

export interface TabEdit {
  op: 'toggle' | 'up' | 'down' | 'default';
  id: ProfileTab;
}

const settingsOf = (extras?: TabSettings | null) => normalizeTabs(extras?.tabs, extras?.default_tab);

export const visibleTabs = (extras?: TabSettings | null): ProfileTab[] => settingsOf(extras).tabs;

export const initialTab = (extras?: TabSettings | null): ProfileTab => settingsOf(extras).default_tab;

/** The viewer's choice, for as long as the owner shows that tab. */
export const activeTab = (chosen?: ProfileTab | null, extras?: TabSettings | null): ProfileTab =>
  chosen && visibleTabs(extras).includes(chosen) ? chosen : initialTab(extras);

/**
 * The result follows the order of `DEFAULT_PROFILE_TABS`, not the order in which tabs were hidden.
 */
export const hiddenTabs = (tabs: ProfileTab[]): ProfileTab[] => DEFAULT_PROFILE_TABS.filter((id) => !tabs.includes(id));

export function editTabs({ tabs, default_tab }: TabSettings, { op, id }: TabEdit): TabSettings {
  // The old default is passed along even when its own tab was just hidden; `normalizeTabs` then
  // settles on a tab that is still shown.
  if (op === 'toggle') return normalizeTabs(toggleTab(tabs, id), default_tab);
  if (op === 'up' || op === 'down') return normalizeTabs(moveTab(tabs, id, op === 'up' ? -1 : 1), default_tab);
  return normalizeTabs(tabs, id);
}

/**
 * A status with media appears under both `publicacoes` and `fotos`, while a live stays out of
 * `fotos` even with media. Scraps are not posts, so that tab matches none.
 */
const SHOWS: Record<ProfileTab, (post: SocialPost) => boolean> = {
  publicacoes: ({ kind }) => kind === 'status',
  fotos: ({ kind, media }) => !!media && kind !== 'live',
  lives: ({ kind }) => kind === 'live',
  scraps: () => false,
};

/** What a tab shows of a person's posts, newest first, in rows: one post each, or three where it is a grid. */
export function tabRows(posts: SocialPost[], tab: ProfileTab): SocialPost[][] {
  // `filter` makes a new array, so the sort leaves the caller's `posts` in their order.
  const shown = posts.filter(SHOWS[tab]).sort((a, b) => b.created - a.created);
  const width = tab === 'publicacoes' ? 1 : 3;
  // Four photos at width 3 give ceil(4 / 3) = 2 rows, slices 0–3 and 3–6, the last holding one
  // post. With nothing to show the length is 0 and the result is an empty array.
  return Array.from({ length: Math.ceil(shown.length / width) }, (_, row) =>
    shown.slice(row * width, (row + 1) * width),
  );
}
