/*
 * Checks by example how MIME types turn into extensions and canonical sound types, and how names
 * are made fit for files.
 */
import { expect, it } from 'vitest';
import type { ChatLine } from '../session/records';
import { extFor, mediaName, safeFileName, tipoDeSom } from './fileNames';

it.each([
  ['Image/JPEG; x=1', 'jpg'],
  ['application/x-7z-compressed', 'x7zcompr'],
  ['text', 'bin'],
  ['audio/é', 'bin'],
])('gives the type %s the extension %s', (type, extension) => {
  expect(extFor(type)).toBe(extension);
});

// Only the stem counts towards the 80 characters, so 78 and `.docx` stay whole; `cópia.tar` keeps
// its own extension although its type is zip.
it.each([
  ['foto.png', 'image/jpeg', 'foto.png'],
  [undefined, 'audio/ogg; codecs=opus', 'midia.ogg'],
  ['Relatório', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document', 'Relatório.docx'],
  ['../a:b\n', 'text/plain', '.._a_b_.txt'],
  ['cópia.tar', 'application/zip', 'cópia.tar'],
  ['x'.repeat(90), 'video/mp4', `${'x'.repeat(80)}.mp4`],
  [`${'x'.repeat(78)}.docx`, 'application/msword', `${'x'.repeat(78)}.docx`],
  [`${'x'.repeat(90)}.pdf`, 'application/pdf', `${'x'.repeat(80)}.pdf`],
])('names a file %s of type %s %s', (name, type, safe) => {
  expect(safeFileName(name, type)).toBe(safe);
});

// U+202E makes the text after it run right to left, so this name would read as `fotoexe.jpg`.
it('shows the end of a name at its end', () => {
  expect(mediaName({ media: { name: 'foto\u202egpj.exe' }, body: '' } as ChatLine)).toBe('fotogpj.exe');
});

it('knows sounds by one name', () => {
  expect(['Audio/X-M4A; a=b', 'audio/flac', undefined].map(tipoDeSom)).toEqual(['audio/mp4', 'audio/flac', '']);
});
