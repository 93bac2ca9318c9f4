// Where the people and reactions of a call stand on its screen.

export const THUMB = 76;
export const GAP = 8;
export const STRIP_MARGIN = 12;
/** Width of the "+3" box that counts the people who don't fit in the strip. */
export const MORE_WIDTH = 52;

/** How many of `count` thumbnails a strip of that width shows. */
export function thumbsShown(stripWidth: number, count: number): number {
  const width = stripWidth - 2 * STRIP_MARGIN;
  if (width <= 0) return 0;
  const fitting = (room: number) => Math.max(1, Math.floor(room / (THUMB + GAP)));
  return count <= fitting(width + GAP) ? count : fitting(width - MORE_WIDTH);
}

/** Horizontal place in percent. Consecutive reactions land apart, so that they don't overlap. */
export const reactionPlace = (id: number): number => 10 + ((id * 37) % 70);
