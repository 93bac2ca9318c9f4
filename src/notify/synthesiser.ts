import { toBase64 } from '../base/bytes';
import { own } from '../base/json';
import { SOUND_RECIPES, type ToneNote } from './soundRecipes';

const RATE = 22_050;
/** Peak to which every sound is normalized, as a share of full scale. */
export const SOUND_PEAK = 0.4;
/** The length of a sound without notes. */
export const SILENCE_SECONDS = 0.01;
const TAIL_SECONDS = 0.02;
/** Exponential decay: a note has fallen by 60 dB at its end. */
const DECAY = Math.log(0.001);

const WAVES = {
  sine: (phase: number) => Math.sin(2 * Math.PI * phase),
  square: (phase: number) => (phase < 0.5 ? 1 : -1),
  triangle: (phase: number) => 4 * Math.abs(phase - 0.5) - 1,
  saw: (phase: number) => 2 * phase - 1,
};

/** White noise by xorshift with a fixed seed, so that a sound is the same each time. */
function noise(place: number): () => number {
  let state = 2654435769 ^ (place * 7919) || 1;
  return () => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    return ((state >>> 0) / 4294967295) * 2 - 1;
  };
}

function addNote(samples: Float32Array, note: ToneNote, place: number, rate: number): void {
  const { wave, from, to = from, glide = 0.8, at, dur, vol, attack = 0.01 } = note;
  const start = Math.floor(at * rate);
  const length = Math.floor(dur * rate);
  const rise = Math.max(1, Math.floor(attack * rate));
  const sweep = Math.max(1, Math.floor(dur * glide * rate));
  const value = wave === 'noise' ? noise(place) : WAVES[wave];
  let phase = 0;
  for (let i = 0; i < length && start + i < samples.length; i++) {
    const progress = Math.min(1, i / sweep);
    const frequency = from > 0 && to > 0 ? from * (to / from) ** progress : from + (to - from) * progress;
    phase = (phase + frequency / rate) % 1;
    const envelope = i < rise ? i / rise : Math.exp((DECAY * (i - rise)) / Math.max(1, length - rise));
    samples[start + i]! += value(phase) * envelope * vol;
  }
}

export function renderNotes(notes: ToneNote[], rate = RATE): Float32Array {
  const seconds = notes.length ? Math.max(0, ...notes.map(({ at, dur }) => at + dur)) + TAIL_SECONDS : SILENCE_SECONDS;
  const samples = new Float32Array(Math.ceil(seconds * rate));
  for (const [place, note] of notes.entries()) addNote(samples, note, place, rate);
  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  return peak > 0 ? samples.map((sample) => (sample / peak) * SOUND_PEAK) : samples;
}

/** A WAV file of 16-bit mono PCM. */
export function wavFromSamples(samples: ArrayLike<number>, rate = RATE): Uint8Array {
  const size = 2 * samples.length;
  const bytes = new Uint8Array(44 + size);
  const file = new DataView(bytes.buffer);
  const tag = (at: number, name: string) =>
    bytes.set(
      Array.from(name, (letter) => letter.charCodeAt(0)),
      at,
    );
  tag(0, 'RIFF');
  file.setUint32(4, 36 + size, true);
  tag(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, rate, true);
  file.setUint32(28, 2 * rate, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  tag(36, 'data');
  file.setUint32(40, size, true);
  for (let i = 0; i < samples.length; i++) {
    const sample = Math.max(-1, Math.min(1, samples[i]!));
    file.setInt16(44 + 2 * i, Math.round(sample * (sample < 0 ? 32768 : 32767)), true);
  }
  return bytes;
}

/** Chunk size: few enough bytes for one call's arguments, and a multiple of three, so only the last chunk is padded. */
const PIECE = 3 * 4096;

export const bytesToBase64 = (bytes: Uint8Array): string =>
  Array.from({ length: Math.ceil(bytes.length / PIECE) }, (_, i) =>
    toBase64(bytes.subarray(i * PIECE, (i + 1) * PIECE)),
  ).join('');

/** A built-in sound as a file; an unknown one is silence. */
export const soundWav = (id: string, rate = RATE): Uint8Array =>
  wavFromSamples(renderNotes(own(SOUND_RECIPES, id) ?? [], rate), rate);

export const soundWavBase64 = (id: string, rate = RATE): string => bytesToBase64(soundWav(id, rate));

export const wavDataUri = (id: string, rate = RATE): string => `data:audio/wav;base64,${soundWavBase64(id, rate)}`;
