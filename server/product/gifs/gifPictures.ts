/**
 * The brightness of a point, from 0 to 1. Coordinates begin at the centre, with 1 at the nearest edge; `t` runs from 0
 * to 1 in each loop.
 */
export type Motion = (x: number, y: number, t: number) => number;

const TURN = 2 * Math.PI;
/**
 * Repeats after each whole turn, so a motion that shifts its argument by a whole number per loop
 * ends where it began.
 */
const wave = (turns: number) => Math.sin(turns * TURN);
/** 1 inside a shape and 0 outside, with an anti-aliased edge. */
const inside = (distance: number) => Math.min(1, Math.max(0, 0.5 - distance * 40));
const disc = (x: number, y: number, radius: number) => inside(Math.hypot(x, y) - radius);
/**
 * The fraction, also below zero: -0.25 gives 0.75, so repeated patterns continue evenly across the
 * centre.
 */
const rest = (value: number) => value - Math.floor(value);

export const MOTIONS = {
  heart(x, y, t) {
    const size = 0.5 + 0.07 * Math.abs(wave(t));
    const [across, up] = [Math.abs(x) / size, (0.1 - y) / size];
    return Math.max(inside((Math.hypot(across, up * 1.15 - 0.6 * Math.sqrt(across)) - 1) * size), 0.12 * (1 - y));
  },
  // Half a wave without its sign is one bounce per loop. At its lowest the ball's centre is at
  // 0.45, and with the radius of 0.28 it touches the ground at 0.73.
  ball: (x, y, t) => Math.max(disc(x, y - 0.45 + Math.abs(wave(t / 2)), 0.28), 0.4 * inside(0.73 - y)),
  sun(x, y, t) {
    const rays = inside(0.2 * wave((Math.atan2(y, x) / TURN) * 12 - t));
    return Math.max(disc(x, y, 0.42), 0.4 * rays);
  },
  sea(x, y, t) {
    const swell = (row: number) =>
      inside(row * 0.4 - 0.35 + 0.1 * wave(x / 1.3 + t * (row % 2 ? 1 : -1) + row / 3) - y);
    return (swell(0) + swell(1) + swell(2)) / 3;
  },
  rain(x, y, t) {
    const cloud = Math.max(disc(x + 0.38, y + 0.3, 0.26), disc(x, y + 0.42, 0.36), disc(x - 0.38, y + 0.3, 0.26));
    // One drop repeated in a grid, each column shifted by 0.4 of a row. The rows fall by one place
    // per loop. Dividing by 6 instead of 2.5 makes drops 2.4 times as tall as wide.
    const drop = disc(
      (rest(x * 3.5 + 0.5) - 0.5) / 3.5,
      (rest(y * 2.5 - t + Math.round(x * 3.5) * 0.4) - 0.5) / 6,
      0.03,
    );
    return Math.max(cloud, y > -0.2 && Math.abs(x) < 0.65 ? 0.7 * drop : 0);
  },
  smile(x, y, t) {
    // Squeezes one eye to a fifth of its height during the last four of the twelve frames.
    const wink = t > 0.6 && x > 0 ? 5 : 1;
    const eyes = disc(Math.abs(x) - 0.25, (y + 0.18) * wink, 0.1);
    const mouth = y > 0.15 ? disc(x, y - 0.1, 0.38 + 0.04 * wave(t)) : 0;
    return disc(x, y, 0.72) * (1 - Math.max(eyes, mouth));
  },
  star(x, y, t) {
    // Folds the circle into a tenth of a turn, so that the single straight edge below draws all
    // ten edges of the star.
    const angle = (Math.abs(rest((Math.atan2(x, -y) / TURN) * 5 - t + 0.5) - 0.5) * TURN) / 5;
    return Math.max(inside(Math.hypot(x, y) * Math.sin(angle + 0.42) - 0.32), 0.3 - 0.2 * Math.hypot(x, y));
  },
  spiral: (x, y, t) => inside(0.08 * wave(Math.hypot(x, y) * 2.5 + Math.atan2(y, x) / TURN - t)),
} satisfies Record<string, Motion>;

export interface GifPicture {
  motion: Motion;
  /** The darkest and the brightest colour, as "rrggbb". */
  colors: readonly [string, string];
  w: number;
  h: number;
}

const FRAMES = 12;
const HUNDREDTHS_A_FRAME = 8;
const COLOR_BITS = 4;
const LEVELS = 1 << COLOR_BITS;

const word = (value: number) => [value & 255, value >> 8];

/** Paints a GIF that loops for ever. */
export function paintGif({ motion, colors, w, h }: GifPicture): Buffer<ArrayBuffer> {
  const [dark, bright] = colors.map((hex) => [...Buffer.from(hex, 'hex')]) as [number[], number[]];
  const palette = Array.from({ length: LEVELS }, (_, level) =>
    dark.map((channel, at) => Math.round(channel + ((bright[at]! - channel) * level) / (LEVELS - 1))),
  );
  const unit = Math.min(w, h) / 2;
  const frames = Array.from({ length: FRAMES }, (_, frame) => {
    // Storing into a clamped array rounds to a level and lifts negative values to 0, which `star`
    // reaches in the corners of tall pictures. Nothing cuts off at the top level, so a motion must
    // not exceed 1.
    const levels = new Uint8ClampedArray(w * h).map(
      (_, at) => motion(((at % w) - w / 2) / unit, (Math.floor(at / w) - h / 2) / unit, frame / FRAMES) * (LEVELS - 1),
    );
    const timing = [0x21, 0xf9, 4, 0, ...word(HUNDREDTHS_A_FRAME), 0, 0];
    return [...timing, 0x2c, 0, 0, 0, 0, ...word(w), ...word(h), 0, COLOR_BITS, ...blocks(compressed(levels))];
  });
  const screen = [...word(w), ...word(h), 0xf0 | (COLOR_BITS - 1), 0, 0, ...palette.flat()];
  const looping = [0x21, 0xff, 11, ...Buffer.from('NETSCAPE2.0'), 3, 1, 0, 0, 0];
  return Buffer.from([...Buffer.from('GIF89a'), ...screen, ...looping, ...frames.flat(), 0x3b]);
}

/** GIF's LZW compression. A full code table is kept, not cleared. */
function compressed(levels: Uint8ClampedArray): number[] {
  // Codes 0 to 15 are the levels, 16 clears and 17 ends, so the first string in the table gets 18.
  const [clear, end] = [LEVELS, LEVELS + 1];
  const table = new Map<number, number>();
  const bytes: number[] = [];
  let [bits, count, width] = [0, 0, COLOR_BITS + 1];
  const write = (code: number) => {
    bits |= code << count;
    for (count += width; count >= 8; count -= 8, bits >>= 8) bytes.push(bits & 255);
    // Runs before the caller adds its string: with 14 strings, code 32 comes next, so the
    // following code needs 6 bits.
    if (end + 1 + table.size >= 1 << width && width < 12) width += 1;
  };
  write(clear);
  let run = levels[0]!;
  for (const level of levels.subarray(1)) {
    const longer = table.get(run * LEVELS + level);
    if (longer === undefined) {
      write(run);
      if (end + 1 + table.size < 4096) table.set(run * LEVELS + level, end + 1 + table.size);
    }
    run = longer ?? level;
  }
  write(run);
  write(end);
  return count ? [...bytes, bits] : bytes;
}

/**
 * GIF data comes in blocks led by their length and closed by a 0: 300 bytes become blocks of 255
 * and 45.
 */
const blocks = (bytes: number[]): number[] =>
  bytes.length ? [Math.min(255, bytes.length), ...bytes.slice(0, 255), ...blocks(bytes.slice(255))] : [0];
