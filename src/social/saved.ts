/*
 * Maintains the list of saved posts: merges pages into it, removes entries, and sorts posts into
 * the filter tabs. Filtering and counting both go through `savedGroup`, so a tab's number agrees
 * with what it lists. The list functions return new values and leave the arrays they are given
 * unchanged.
 */
import type { SocialPost } from './posts';
import { mediaOf } from './postView';

export interface SavedItem {
  post: SocialPost;
  saved_at: number;
}

export const SAVED_FILTERS = [
  { id: 'all', label: 'Todos' },
  { id: 'media', label: 'Fotos e vídeos' },
  { id: 'stories', label: 'Stories' },
  { id: 'lives', label: 'Lives' },
  { id: 'texts', label: 'Textos' },
] as const;

export type SavedFilter = (typeof SAVED_FILTERS)[number]['id'];

export const SAVED_EMPTY = 'Nada salvo ainda. Toque no marcador numa publicação para guardá-la aqui.';

/**
 * The kind is tested before the media, so a story with a photo belongs to the stories alone.
 */
export function savedGroup(post: SocialPost): Exclude<SavedFilter, 'all'> {
  if (post.kind === 'story') return 'stories';
  if (post.kind === 'live') return 'lives';
  return mediaOf(post).length ? 'media' : 'texts';
}

export const filterSaved = (items: SavedItem[], filter: SavedFilter): SavedItem[] =>
  items.filter(({ post }) => filter === 'all' || savedGroup(post) === filter);

export function savedCounts(items: SavedItem[]): Record<SavedFilter, number> {
  const counts = { all: items.length, media: 0, stories: 0, lives: 0, texts: 0 };
  for (const { post } of items) counts[savedGroup(post)] += 1;
  return counts;
}

/** Merges a page into the list: deduplicated, the last saved first. */
export function mergeSaved(current: SavedItem[], page: SavedItem[]): SavedItem[] {
  // A post already held keeps its present entry, and the page's copy is dropped. The spread makes
  // a new array, so `sort` doesn't reorder `current`.
  const held = new Set(current.map(({ post }) => post.id));
  return [...current, ...page.filter(({ post }) => !held.has(post.id))].sort((a, b) => b.saved_at - a.saved_at);
}

export const removeSaved = (items: SavedItem[], postId: string): SavedItem[] =>
  items.filter(({ post }) => post.id !== postId);

/** Dormant: `postMarks` keeps what is saved. */
export const withSaved = (post: SocialPost, saved: boolean): SocialPost => ({ ...post, saved });
