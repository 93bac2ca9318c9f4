/*
 * Writes small image files as latin1 strings, one character for each byte, and compares what
 * withoutTags leaves of them with the expected bytes. The JPEG cases start from one photo with
 * orientation 6, and look for the text PLACE to tell whether its position survived.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { decodeJpeg } from './jpeg';
import { cameraJpeg, fourCorners, PLACE } from './photo.testing';
import { withoutTags } from './photoTags';

const bytes = (text: string) => Buffer.from(text, 'latin1');
const stripped = (file: Buffer<ArrayBuffer>) => Buffer.from(withoutTags(file)!).toString('latin1');
const photo = cameraJpeg(fourCorners(24, 16), 6);

it('leaves a JPEG its pixels and which way is up, and no second picture', () => {
  // An extra 0xff before a marker; the walk over the segments has to step past it by one byte.
  const padding = bytes('\xff');
  const plain = stripped(Buffer.concat([photo.subarray(0, 2), padding, photo.subarray(2), photo]));
  expect(plain).not.toContain(PLACE);
  expect(plain).toContain('\x01\x12\0\x03\0\0\0\x01\0\x06');
  expect(decodeJpeg(bytes(plain))).toEqual(decodeJpeg(photo));
  expect(stripped(bytes(plain))).toBe(plain);
});

it.each([
  [
    '\x89PNG....\0\0\0\x01IDATx....\0\0\0\x03eXIfGPS....\0\0\0\0IEND....GPS',
    '\x89PNG....\0\0\0\x01IDATx....\0\0\0\0IEND....',
  ],
  ['\x89PNG....\0\0\0\x03tEXtGPS....\0\0\0\x03zTXtGPS....\0\0\0\x03iTXtGPS....', '\x89PNG....'],
  ['RIFF....WEBPXMP \x03\0\0\0GPS.', 'RIFF\x04\0\0\0WEBP'],
  ['RIFF....WEBPVP8X\x02\0\0\0\x18.EXIF\x03\0\0\0GPS.', 'RIFF\x0e\0\0\0WEBPVP8X\x02\0\0\0\x10.'],
])('takes the tags out of %j', (file, plain) => expect(stripped(bytes(file))).toBe(plain));

it('leaves it to others to draw a PNG that is turned by its tags', () => {
  // Orientation 6 gives null, while with 1 the eXIf chunk is dropped and only the eight-byte head
  // remains.
  const turned = (by: string) =>
    bytes(`\x89PNG....\0\0\0\x1aeXIfMM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0${by}\0\0\0\0\0\0....`);
  expect(withoutTags(turned('\x06'))).toBeNull();
  expect(stripped(turned('\x01'))).toBe('\x89PNG....');
});

it('knows no other files, and gets through broken ones', () => {
  expect(withoutTags(bytes('só um texto'))).toBeNull();
  // At least 2 bytes stay, so the signature is whole and the result is never null.
  fc.assert(
    fc.property(fc.integer({ min: 2, max: photo.length }), fc.uint8Array(), (length, rest) => {
      expect(stripped(Buffer.concat([photo.subarray(0, length), rest]))).not.toContain(PLACE);
    }),
  );
});
