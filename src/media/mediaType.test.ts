/*
 * Checks that the MIME type settles a file's kind and that the extension counts only when the type
 * names no known kind.
 */
import { expect, it } from 'vitest';
import { attachmentKind } from './mediaType';

// `foto.constructor` would find an inherited member if the extensions were looked up in a plain
// object.
it.each([
  ['Image/PNG; x=1', 'nota.mp3', 'photo'],
  ['video/mp4', '', 'video'],
  ['application/octet-stream', 'foto.HEIC', 'photo'],
  ['application/octet-stream', 'som.final.opus', 'audio'],
  ['', 'filme.mkv', 'video'],
  ['', 'mp3', 'document'],
  ['image/svg+xml', 'desenho.svg', 'document'],
  ['application/pdf', 'foto.constructor', 'document'],
])('calls %s named "%s" a %s', (type, name, kind) => {
  expect(attachmentKind(type, name)).toBe(kind);
});
