import type { RoomEntry } from '../session/records';

/** A header between the rooms of a list. */
export interface SectionHeader {
  header: string;
}

/** Favourites first, under their own header; `header` names the other rooms. */
export const withFavoritesSection = (rooms: readonly RoomEntry[], header: string): (RoomEntry | SectionHeader)[] => {
  const favorites = rooms.filter((room) => room.favorite);
  const others = rooms.filter((room) => !room.favorite);
  if (!favorites.length) return others;
  return [{ header: 'Favoritos' }, ...favorites, ...(others.length ? [{ header }, ...others] : [])];
};

export const isSectionHeader = (item: unknown): item is SectionHeader =>
  typeof item === 'object' && item !== null && 'header' in item && !('kind' in item);

/** Dormant: the tabs divide their lists by `withFavoritesSection`. */
export const navSections = (rooms: readonly RoomEntry[]): Record<'favorites' | 'dms' | 'channels', RoomEntry[]> => ({
  favorites: rooms.filter((room) => room.favorite),
  dms: rooms.filter((room) => !room.favorite && room.kind === 'dm'),
  channels: rooms.filter((room) => !room.favorite && room.kind !== 'dm'),
});
