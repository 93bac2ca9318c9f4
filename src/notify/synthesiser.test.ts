import { expect, it } from 'vitest';
import { BUILTIN_SOUNDS } from './soundTables';
import { bytesToBase64, soundWav, wavDataUri, wavFromSamples } from './synthesiser';

const samplesOf = (wav: Uint8Array) => [...new Int16Array(wav.buffer, 44)];

it.each([
  ['none', 221],
  ['constructor', 221],
  ['toque-chamada', 66_150],
  ['chamando', 66_150],
  ['espera', 176_400],
  ['trrim', 6616],
])('renders %s as %i samples', (id, count) => {
  expect(soundWav(id)).toHaveLength(44 + 2 * count);
});

it('makes every sound equally loud, from a silent start', () => {
  for (const { id } of BUILTIN_SOUNDS) {
    const peak = samplesOf(soundWav(id)).reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    expect(peak, id).toBe(id === 'none' ? 0 : 13_107);
  }
  expect(samplesOf(soundWav('plim')).slice(0, 8)).toEqual([0, 26, 75, 139, 209, 275, 325, 350]);
});

it('writes a WAV file, also as an address', () => {
  const wav = wavFromSamples([-2, 1], 8000);
  const head = '52494646 28000000 57415645 666d7420 10000000 0100 0100 401f0000 803e0000 0200 1000 64617461 04000000';
  expect(Buffer.from(wav).toString('hex')).toBe(`${head} 0080 ff7f`.replaceAll(' ', ''));
  expect(wavDataUri('espera')).toBe(`data:audio/wav;base64,${Buffer.from(soundWav('espera')).toString('base64')}`);
  expect(bytesToBase64(new Uint8Array())).toBe('');
});
