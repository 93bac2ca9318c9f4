/*
 * Makes the demo's media without stored image files, apart from one video. A scene is a function
 * from a point to a colour; paint samples it for each pixel and wraps the result as a PNG by hand.
 * The list at the end pairs each name with a media type and a function that produces the bytes, so
 * nothing is painted until a file is asked for.
 */
import { readFileSync } from 'node:fs';
import { crc32, deflateSync } from 'node:zlib';
import { MOTIONS, paintGif } from '../product/gifs/gifPictures';

export const WIDTH = 480;
export const HEIGHT = 320;

type Color = readonly [number, number, number];
/** The colour at a point; both coordinates run from 0 to 1. */
type Scene = (x: number, y: number) => Color;

/**
 * The share is clamped, so scenes may pass values outside 0 to 1: 1.3 gives plain b and -0.2 plain
 * a. Results therefore stay within the range of the two colours.
 */
const mix = (a: Color, b: Color, share: number): Color => {
  const part = Math.min(1, Math.max(0, share));
  return [0, 1, 2].map((channel) => a[channel]! + (b[channel]! - a[channel]!) * part) as unknown as Color;
};

/** Distance between two points, corrected for the 3:2 aspect ratio. */
const away = (x: number, y: number, fromX: number, fromY: number) => Math.hypot((x - fromX) * 1.5, y - fromY);

/**
 * Gives the height of a hill line at x. Since y grows downwards, a point lies on the hill when its
 * y is greater than this.
 */
const ridge = (x: number, height: number, waves: number) =>
  height + 0.05 * Math.sin(x * waves) + 0.025 * Math.sin(x * waves * 2.7 + 1);

/** Something rolled up on a plate, seen from above. */
const roll =
  (dough: Color, filling: Color, turns: number): Scene =>
  (x, y) => {
    // From the outside in: striped table, plate, then the roll itself.
    const distance = away(x, y, 0.5, 0.5);
    if (distance > 0.45) return mix([168, 120, 84], [138, 94, 62], (Math.sin(y * 70) + 1) / 2);
    if (distance > 0.33) return mix([250, 248, 244], [226, 222, 214], (distance - 0.33) * 8);
    // The angle as a fraction of a turn, from -0.5 to 0.5. Subtracting it shifts the layers by
    // exactly one per round, which makes rings into a spiral without a seam. Adding 2 keeps the
    // remainder positive. Straight right of the centre at distance 0.25 with 14 turns, the layer
    // is 5.5 % 1 = 0.5: plain dough.
    const turn = Math.atan2(y - 0.5, (x - 0.5) * 1.5) / (2 * Math.PI);
    const layer = (distance * turns - turn + 2) % 1;
    return mix(dough, filling, layer < 0.25 ? 1 : (layer - 0.7) * 1.2);
  };

/** Centre (x, y) and radius of each round part of a tree. */
const CROWN = [
  [0.5, 0.3, 0.2],
  [0.39, 0.42, 0.15],
  [0.61, 0.42, 0.15],
  [0.5, 0.46, 0.16],
] as const;

const SCENES = {
  praia: (x, y) => {
    const sun = away(x, y, 0.62, 0.5);
    if (y > 0.82 + 0.03 * Math.sin(x * 7)) return mix([214, 160, 110], [150, 104, 74], (y - 0.8) * 4);
    if (y > 0.55) {
      // The sun's reflection widens towards the viewer: 0.04 to each side at the horizon, 0.1 at y
      // = 0.75. The sine breaks it into streaks.
      const glitter = Math.abs(x - 0.62) < 0.04 + (y - 0.55) * 0.3 && Math.sin(y * 260 + x * 20) > 0.2;
      return glitter ? [255, 208, 138] : mix([176, 96, 110], [44, 62, 104], (y - 0.55) * 3.4);
    }
    return sun < 0.11 ? [255, 236, 170] : mix([255, 176, 92], [92, 72, 138], sun * 1.3);
  },
  serra: (x, y) => {
    // The nearest hill is tested first, so it covers those behind it.
    if (y > ridge(x, 0.82, 9)) return [30, 62, 56];
    if (y > ridge(x, 0.66, 6)) return [58, 100, 96];
    if (y > ridge(x + 0.4, 0.5, 5)) return [112, 150, 156];
    return mix([120, 168, 206], [248, 222, 196], y * 2);
  },
  ipe: (x, y) => {
    // A point in any one of the circles belongs to the crown; the sines ripple the edge by up to
    // 0.012, like leaves.
    const crown = CROWN.some(
      ([atX, atY, size]) => away(x, y, atX, atY) < size + 0.012 * Math.sin(x * 80) * Math.cos(y * 90),
    );
    if (crown) return mix([255, 214, 40], [224, 156, 12], (Math.sin(x * 90 + y * 30) * Math.sin(y * 80) + 1) / 2);
    if (y > 0.5 && y < 0.87 && Math.abs(x - 0.5 - 0.01 * Math.sin(y * 12)) < 0.018) return [92, 64, 48];
    if (y < 0.84) return mix([96, 164, 220], [206, 230, 244], y);
    return Math.sin(x * 210) * Math.sin(y * 190) > 0.6 ? [238, 196, 52] : [122, 160, 84];
  },
  canela: roll([232, 182, 116], [122, 66, 34], 14),
  rolo: roll([248, 218, 140], [176, 48, 44], 20),
} satisfies Record<string, Scene>;

export type Picture = keyof typeof SCENES;

export const PICTURES = Object.keys(SCENES) as Picture[];

/**
 * A PNG chunk: the length counts the data alone, while the checksum covers type and data.
 */
const chunk = (type: string, data: Buffer): Buffer => {
  const named = Buffer.concat([Buffer.from(type), data]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  sum.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, sum]);
};

/** Paints the picture as a PNG file. */
export function paint(name: Picture): Buffer {
  const scene: Scene = SCENES[name];
  // Each row starts with a filter byte, left at zero for "no filter", so a row takes 1 + 480 * 3 =
  // 1441 bytes.
  const row = 1 + WIDTH * 3;
  const pixels = Buffer.alloc(row * HEIGHT);
  for (let y = 0; y < HEIGHT; y++)
    for (let x = 0; x < WIDTH; x++) pixels.set(scene(x / WIDTH, y / HEIGHT), y * row + 1 + x * 3);
  const header = Buffer.alloc(13);
  header.writeUInt32BE(WIDTH, 0);
  header.writeUInt32BE(HEIGHT, 4);
  // Eight bits per channel, RGB without transparency. The last three bytes stay zero: standard
  // compression and filtering, no interlacing.
  header.set([8, 2], 8);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(pixels, { level: 3 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

export interface DemoFile {
  name: string;
  type: string;
  make(): Buffer;
}

/** All that the demo uploads. */
export const DEMO_FILES: DemoFile[] = [
  ...PICTURES.map((name) => ({ name, type: 'image/png', make: () => paint(name) })),
  {
    name: 'festa',
    type: 'image/gif',
    make: () => paintGif({ motion: MOTIONS.star, colors: ['4f5bd5', 'ffc800'], w: 160, h: 120 }),
  },
  { name: 'mar', type: 'video/webm', make: () => readFileSync(new URL('mar.webm', import.meta.url)) },
];
