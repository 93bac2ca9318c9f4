const ascii = (bytes: Uint8Array, at: number, length: number): string =>
  String.fromCharCode(...bytes.subarray(at, at + length));

const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array) => new DataView(buffer, byteOffset, byteLength);

function joined(parts: Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

const isJpeg = (bytes: Uint8Array): boolean => ascii(bytes, 0, 2) === '\xff\xd8';

/**
 * Strips the metadata that a camera writes (Exif, XMP), with its GPS position; the orientation and the pixels stay.
 * Null for a file that is no JPEG, PNG, WebP or GIF, and for a PNG that is turned by its metadata: few programs read
 * them there, so it has to be drawn anew.
 */
export function withoutTags(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> | null {
  if (isJpeg(bytes)) return plainJpeg(bytes);
  if (ascii(bytes, 0, 4) === '\x89PNG') return plainPng(bytes);
  if (ascii(bytes, 0, 4) === 'RIFF' && ascii(bytes, 8, 4) === 'WEBP') return plainWebp(bytes);
  return ascii(bytes, 0, 4) === 'GIF8' ? bytes : null;
}

const [START_OF_SCAN, END_OF_IMAGE, COMMENT] = [0xda, 0xd9, 0xfe];

/**
 * Where the segments of a JPEG begin and end, up to the picture's end, a scan with its data. Another picture may follow,
 * or the video of a motion photo. A hostile file has millions of segments, so nothing is made of them here.
 */
function* segmentsOf(bytes: Uint8Array) {
  const view = viewOf(bytes);
  for (let start = 2; start + 4 <= bytes.length; ) {
    const marker = bytes[start] === 0xff ? bytes[start + 1]! : 0;
    if (marker === END_OF_IMAGE) return;
    if (standsAlone(marker)) {
      start += 1;
      continue;
    }
    let end = start + 2 + view.getUint16(start + 2);
    if (marker === START_OF_SCAN) end = endOfScan(bytes, end);
    yield { marker, start, end };
    start = end;
  }
}

/** Whether no length follows the marker, as behind padding and restart markers. */
const standsAlone = (marker: number): boolean => marker < 0xc0 || marker === 0xff || (marker >= 0xd0 && marker <= 0xd8);

/** How many scans a JPEG has; none for other pictures. */
export function scansIn(bytes: Uint8Array): number {
  if (!isJpeg(bytes)) return 0;
  let scans = 0;
  for (const { marker } of segmentsOf(bytes)) if (marker === START_OF_SCAN) scans += 1;
  return scans;
}

function plainJpeg(bytes: Uint8Array) {
  const parts = [bytes.subarray(0, 2)];
  for (const { marker, start, end } of segmentsOf(bytes)) {
    const segment = bytes.subarray(start, end);
    const isTag = marker === COMMENT || marker >> 4 === 0xe;
    // Segments that a decoder needs for the colours.
    if (!isTag || /^(JFIF|ICC_|Adob)/.test(ascii(segment, 4, 4))) parts.push(segment);
    else if (ascii(segment, 4, 4) === 'Exif') parts.push(orientationOnly(segment.subarray(10)));
  }
  return joined([...parts, Uint8Array.of(0xff, END_OF_IMAGE)]);
}

/** Inside a scan, 0xff is followed by 0 or by a restart marker. */
function endOfScan(bytes: Uint8Array, start: number): number {
  for (let at = bytes.indexOf(0xff, start); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    const next = bytes[at + 1] ?? 0;
    if (next && (next < 0xd0 || next > 0xd7)) return at;
  }
  return bytes.length;
}

const ORIENTATION = 0x0112;

/** How Exif data turn a photo, from 2 to 8; 1 for an upright one. */
function orientationOf(tiff: Uint8Array): number {
  const view = viewOf(tiff);
  const little = tiff[0] === 0x49;
  const short = (at: number) => (at + 2 <= tiff.length ? view.getUint16(at, little) : 0);
  const table = tiff.length < 8 ? tiff.length : view.getUint32(4, little);
  // A hostile file has many small tables that claim to be long.
  const length = Math.min(short(table), (tiff.length - table) / 12);
  const entries = Array.from({ length }, (_, index) => table + 2 + index * 12);
  const entry = entries.find((at) => short(at) === ORIENTATION);
  const turn = entry ? short(entry + 8) : 1;
  return turn >= 2 && turn <= 8 ? turn : 1;
}

/** An Exif segment with the orientation only; empty for an upright photo. */
function orientationOnly(tiff: Uint8Array): Uint8Array {
  const turn = orientationOf(tiff);
  if (turn === 1) return new Uint8Array();
  const oneEntry = `\0\x01\x01\x12\0\x03\0\0\0\x01\0${String.fromCharCode(turn)}\0\0\0\0\0\0`;
  return Uint8Array.from(`\xff\xe1\0\x22Exif\0\0MM\0*\0\0\0\x08${oneEntry}`, (letter) => letter.charCodeAt(0));
}

function plainPng(bytes: Uint8Array) {
  const parts = [bytes.subarray(0, 8)];
  for (let at = 8, name = ''; at + 8 <= bytes.length && name !== 'IEND'; ) {
    const end = at + 12 + viewOf(bytes).getUint32(at);
    name = ascii(bytes, at + 4, 4);
    if (name === 'eXIf' && orientationOf(bytes.subarray(at + 8, end - 4)) > 1) return null;
    if (!['eXIf', 'tEXt', 'zTXt', 'iTXt'].includes(name)) parts.push(bytes.subarray(at, end));
    at = end;
  }
  return joined(parts);
}

function plainWebp(bytes: Uint8Array) {
  const parts = [bytes.subarray(0, 12)];
  for (let at = 12; at + 8 <= bytes.length; ) {
    const length = viewOf(bytes).getUint32(at + 4, true);
    const end = at + 8 + length + (length % 2);
    if (!['EXIF', 'XMP '].includes(ascii(bytes, at, 4))) parts.push(bytes.subarray(at, end));
    at = end;
  }
  const plain = joined(parts);
  viewOf(plain).setUint32(4, plain.length - 8, true);
  // Clears the header's flags for Exif and XMP.
  if (ascii(plain, 12, 4) === 'VP8X') plain[20]! &= ~0b1100;
  return plain;
}
