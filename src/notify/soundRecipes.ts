/*
 * Describes every built-in sound as a list of notes, as data for a synthesizer instead of audio
 * files. Most recipes are written out by hand with `note`; the ring and the hold music are built
 * from small tables of frequencies. Notes carry their own start times, so they may overlap, and
 * their order in a list has no bearing on when they sound. The call tones end in a silent note
 * that pads them to the length of their loop.
 */
import type { BuiltinSound } from './soundTables';

/** Frequencies are in Hz, times in seconds. */
export interface ToneNote {
  /**
   * For `noise` the recipes give 0 as the frequency.
   */
  wave: 'sine' | 'square' | 'triangle' | 'saw' | 'noise';
  from: number;
  /** Target of a frequency glide, reached after the share `glide` of the note. */
  to?: number;
  /**
   * In `gota` the first note lasts 0.16 s with a glide of 0.6, so it reaches 520 Hz after 0.096 s.
   */
  glide?: number;
  /**
   * Start, counted from the beginning of the sound and not from the previous note.
   */
  at: number;
  dur: number;
  /** Volume relative to the other notes of the sound: the peak is normalized, so all sounds are equally loud. */
  vol: number;
  /**
   * Time in which the note rises to its volume.
   */
  attack?: number;
}

/**
 * `more` is spread last, so it can replace the full volume of 1; `silence` relies on that.
 */
function note(wave: ToneNote['wave'], from: number, at: number, dur: number, more?: Partial<ToneNote>): ToneNote {
  return { wave, from, at, dur, vol: 1, ...more };
}

/** A silent note that makes a sound last until a tenth of a second after `at`, such as for a loop. */
const silence = (at: number): ToneNote => note('sine', 440, at, 0.08, { vol: 0 });

/**
 * For 3000 ms the silent note starts at 2.9 s, which makes the sound last 3 s. The length has to
 * agree with `callLoopMs` for the same tone, or the repeats would overlap or drift apart.
 */
const loopEnd = (ms: number): ToneNote => silence(ms / 1000 - 0.1);

/**
 * The last strike starts at 1.28 s and lasts 0.38 s, so the ring is over at 1.66 s and the rest of
 * its 3 s is the pause between rings.
 */
const RING: [frequency: number, at: number][] = [
  [1174.7, 0],
  [1480, 0.16],
  [1760, 0.32],
  [1480, 0.48],
  [1174.7, 0.8],
  [1480, 0.96],
  [1760, 1.12],
  [2349.3, 1.28],
];

/**
 * Each strike is a pair: the tone itself and its octave, quieter and shorter, which colours only
 * the start.
 */
const ring = RING.flatMap(([frequency, at]) => [
  note('sine', frequency, at, 0.38, { attack: 0.004 }),
  note('sine', frequency * 2, at, 0.16, { vol: 0.25, attack: 0.004 }),
]);

/**
 * Each from low to high. A chord takes 2 s, so the four fill the 8 s loop of the hold tone.
 */
const CHORDS: [number, number, number][] = [
  [261.6, 329.6, 392],
  [220, 261.6, 329.6],
  [174.6, 220, 261.6],
  [196, 246.9, 392],
];

/**
 * Plays each chord up and back to its middle note, four steps of 0.4 s.
 */
const arpeggios = CHORDS.flatMap(([low, middle, high], chord) =>
  [low, middle, high, middle].map((frequency, step) => {
    // Chord 2, step 3 starts at 4 + 1.2 = 5.2 s.
    const at = 2 * chord + 0.4 * step;
    // Notes ring on over the next ones, but none past 7.9 s, so the loop has a clean seam. The
    // very last starts at 7.2 s and is cut from 1.2 to 0.7 s.
    return note('triangle', frequency, at, Math.min(1.2, 7.9 - at), { vol: 0.8, attack: 0.03 });
  }),
);

/**
 * The `Record` type demands a recipe for each built-in sound, so a new id won't compile without
 * one. `none` has no notes.
 */
export const SOUND_RECIPES: Record<BuiltinSound, ToneNote[]> = {
  none: [],
  'toque-chamada': [...ring, loopEnd(3000)],
  espera: [...arpeggios, silence(7.9)],
  chamando: [note('sine', 425, 0, 0.4, { attack: 0.02 }), note('sine', 425, 0.55, 0.4, { attack: 0.02 }), silence(2.9)],
  plim: [note('sine', 880, 0, 0.35), note('sine', 1318.5, 0.11, 0.35)],
  assovio: [
    note('sine', 1300, 0, 0.22, { to: 2400, attack: 0.03 }),
    note('sine', 1200, 0.3, 0.18, { to: 2700, attack: 0.03 }),
    note('sine', 2700, 0.5, 0.3, { to: 1500, attack: 0.03 }),
  ],
  trrim: [note('square', 180, 0, 0.12), note('square', 180, 0.16, 0.12)],
  bolha: [note('sine', 320, 0, 0.14, { to: 960, glide: 1, attack: 0.005 })],
  gota: [
    note('sine', 1500, 0, 0.16, { to: 520, glide: 0.6, attack: 0.003 }),
    note('sine', 900, 0.12, 0.12, { to: 700, vol: 0.3, attack: 0.003 }),
  ],
  sino: [
    note('sine', 1046.5, 0, 1.1, { attack: 0.004 }),
    note('sine', 2093, 0, 0.6, { vol: 0.35, attack: 0.004 }),
    note('sine', 2637, 0, 0.4, { vol: 0.18, attack: 0.004 }),
  ],
  subida: [
    note('triangle', 523.25, 0, 0.18),
    note('triangle', 659.25, 0.09, 0.18),
    note('triangle', 783.99, 0.18, 0.3),
  ],
  descida: [
    note('triangle', 783.99, 0, 0.18),
    note('triangle', 659.25, 0.09, 0.18),
    note('triangle', 523.25, 0.18, 0.3),
  ],
  porta: [
    note('sine', 190, 0, 0.11, { to: 95, attack: 0.002 }),
    note('noise', 0, 0, 0.03, { vol: 0.25, attack: 0.001 }),
    note('sine', 190, 0.15, 0.11, { to: 95, attack: 0.002 }),
    note('noise', 0, 0.15, 0.03, { vol: 0.25, attack: 0.001 }),
  ],
  clique: [
    note('square', 2200, 0, 0.018, { vol: 0.6, attack: 0.001 }),
    note('noise', 0, 0, 0.012, { vol: 0.4, attack: 0.001 }),
  ],
  tambor: [
    note('sine', 150, 0, 0.32, { to: 50, glide: 1, attack: 0.002 }),
    note('noise', 0, 0, 0.07, { vol: 0.35, attack: 0.001 }),
    note('sine', 150, 0.2, 0.32, { to: 50, glide: 1, vol: 0.8, attack: 0.002 }),
  ],
  alerta: [
    note('square', 880, 0, 0.12, { vol: 0.8 }),
    note('square', 660, 0.15, 0.12, { vol: 0.8 }),
    note('square', 880, 0.3, 0.18, { vol: 0.8 }),
  ],
  moeda: [
    note('square', 987.77, 0, 0.08, { vol: 0.7, attack: 0.002 }),
    note('square', 1318.5, 0.08, 0.4, { vol: 0.7, attack: 0.002 }),
  ],
  toque: [
    note('triangle', 659.25, 0, 0.45, { attack: 0.005 }),
    note('sine', 987.77, 0.07, 0.45, { vol: 0.7, attack: 0.005 }),
  ],
  classico: [note('triangle', 784, 0, 0.22, { attack: 0.004 }), note('triangle', 1046.5, 0.14, 0.4, { attack: 0.004 })],
  suave: [note('sine', 523.25, 0, 0.5, { attack: 0.06 }), note('sine', 784, 0, 0.4, { vol: 0.25, attack: 0.06 })],
  cristal: [
    note('sine', 2093, 0, 0.7, { vol: 0.8, attack: 0.002 }),
    note('sine', 2637, 0.06, 0.7, { vol: 0.7, attack: 0.002 }),
    note('sine', 3136, 0.12, 0.7, { vol: 0.6, attack: 0.002 }),
  ],
  retro: [
    note('square', 392, 0, 0.07, { vol: 0.7, attack: 0.001 }),
    note('square', 523.25, 0.07, 0.07, { vol: 0.7, attack: 0.001 }),
    note('square', 659.25, 0.14, 0.07, { vol: 0.7, attack: 0.001 }),
    note('square', 1046.5, 0.21, 0.16, { vol: 0.7, attack: 0.001 }),
  ],
  pulso: [
    note('sine', 140, 0, 0.14, { to: 100, attack: 0.004 }),
    note('sine', 140, 0.18, 0.14, { to: 100, vol: 0.7, attack: 0.004 }),
  ],
  teclado: [
    note('noise', 0, 0, 0.02, { vol: 0.8, attack: 0.001 }),
    note('square', 1400, 0, 0.02, { vol: 0.4, attack: 0.001 }),
    note('noise', 0, 0.09, 0.02, { vol: 0.6, attack: 0.001 }),
    note('square', 1800, 0.09, 0.02, { vol: 0.4, attack: 0.001 }),
  ],
  marimba: [
    note('sine', 659.25, 0, 0.3, { attack: 0.002 }),
    note('sine', 2637, 0, 0.08, { vol: 0.4, attack: 0.002 }),
    note('sine', 880, 0.12, 0.3, { attack: 0.002 }),
    note('sine', 3520, 0.12, 0.08, { vol: 0.4, attack: 0.002 }),
  ],
  harpa: [
    note('triangle', 523.25, 0, 0.5, { vol: 0.9, attack: 0.003 }),
    note('triangle', 659.25, 0.08, 0.5, { vol: 0.9, attack: 0.003 }),
    note('triangle', 783.99, 0.16, 0.5, { vol: 0.9, attack: 0.003 }),
    note('triangle', 1046.5, 0.24, 0.6, { vol: 0.9, attack: 0.003 }),
  ],
  pop: [
    note('sine', 400, 0, 0.05, { to: 1200, glide: 1, attack: 0.002 }),
    note('noise', 0, 0.045, 0.02, { vol: 0.3, attack: 0.001 }),
  ],
};
