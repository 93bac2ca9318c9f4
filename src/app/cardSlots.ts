/** Places for the cards of the sign-in page: across and down the free space, share of the width, tilt in degrees. */
type Place = [across: number, down: number, width: number, tilt: number];

const PLACES: Record<number, Place[]> = {
  3: [
    [0, 0, 0.6, -4],
    [1, 0.5, 0.52, 3],
    [0.08, 1, 0.64, -2],
  ],
  4: [
    [0, 0, 0.56, -4],
    [1, 0.32, 0.5, 3],
    [0.06, 0.66, 0.62, -2],
    [1, 1, 0.5, 4],
  ],
  5: [
    [0, 0, 0.56, -4],
    [1, 0.24, 0.48, 3],
    [0.2, 0.5, 0.62, -2],
    [1, 0.76, 0.47, 4],
    [0, 1, 0.5, -6],
  ],
};

const PERIODS_MS = [3400, 4100, 3700, 4500, 3900];

const DESIGNS = 10;

export interface Slot {
  left: number;
  top: number;
  width: number;
  tilt: number;
  /** The floating animation's duration from one end to the other, in milliseconds. */
  period: number;
}

/** Where the cards stand in an area of that size: fewer of them the lower it is. */
export function slotsIn(width: number, height: number): Slot[] {
  const count = height < 250 ? 3 : height < 370 ? 4 : 5;
  return PLACES[count]!.map(([across, down, share, tilt], place) => {
    const card = Math.round(Math.min(width * share, 200 + 120 * share));
    return {
      left: Math.round(14 + Math.max(0, width - card - 28) * across),
      top: Math.round(14 + Math.max(0, height - 136) * down),
      width: card,
      tilt,
      period: PERIODS_MS[place]!,
    };
  });
}

/** Changes the card whose turn it is, spread over the slots, to a design that shows nowhere. */
export function nextDesigns(shown: number[], slots: number, turn: number, random: () => number): number[] {
  const visible = shown.slice(0, slots);
  const free = Array.from({ length: DESIGNS }, (_, design) => design).filter((design) => !visible.includes(design));
  const next = free[Math.floor(random() * free.length)]!;
  return shown.map((design, slot) => (slot === turn % slots ? next : design));
}

export const nextTurn = (turn: number, slots: number): number => turn + (slots === 4 ? 3 : 2);
