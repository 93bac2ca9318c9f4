import { cut } from '../base/strings';
import type { ChatLine } from '../session/records';
import { mediaType } from './mediaType';

const EXTENSIONS = new Map([
  ['image/jpeg', 'jpg'],
  ['image/png', 'png'],
  ['image/gif', 'gif'],
  ['image/webp', 'webp'],
  ['image/heic', 'heic'],
  ['audio/mp4', 'm4a'],
  ['audio/aac', 'aac'],
  ['audio/mpeg', 'mp3'],
  ['audio/ogg', 'ogg'],
  ['audio/webm', 'webm'],
  ['video/mp4', 'mp4'],
  ['video/webm', 'webm'],
  ['video/quicktime', 'mov'],
  ['application/pdf', 'pdf'],
  ['application/msword', 'doc'],
  ['application/vnd.ms-excel', 'xls'],
  ['application/vnd.ms-powerpoint', 'ppt'],
  ['application/vnd.openxmlformats-officedocument.wordprocessingml.document', 'docx'],
  ['application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', 'xlsx'],
  ['application/vnd.openxmlformats-officedocument.presentationml.presentation', 'pptx'],
  ['application/vnd.oasis.opendocument.text', 'odt'],
  ['application/vnd.oasis.opendocument.spreadsheet', 'ods'],
  ['application/vnd.oasis.opendocument.presentation', 'odp'],
  ['text/plain', 'txt'],
]);

/** Without the dot; "bin" for a type that says nothing. */
export function extFor(type: string): string {
  const plain = mediaType(type);
  const [, subtype = ''] = plain.split('/');
  return EXTENSIONS.get(plain) ?? (subtype.replace(/[^a-z\d]/g, '').slice(0, 8) || 'bin');
}

/** A file name that is safe on every system, with an extension: its own, else that of the type. */
export function safeFileName(name: string | undefined, type: string): string {
  const whole = (name ?? '')
    .normalize('NFC')
    .replace(/[\\/:*?"<>|\0-\x1f]/g, '_')
    .trim();
  const [, stem = whole, extension = extFor(type)] = /^(.*)\.([a-z\d]{1,8})$/is.exec(whole) ?? [];
  return `${cut(stem, 80) || 'midia'}.${extension}`;
}

const withoutTurns = (name: string): string => name.replace(/[\u200e\u200f\u202a-\u202e\u2066-\u2069]/g, '');

/** The name of a line's file, without bidi control characters: they could make a program look like a picture. */
export const mediaName = ({ media, body }: ChatLine): string => withoutTurns(media?.name || body);

/** What somebody wrote under a photo or a file, as other clients allow. Without it, the line's text is the file's name. */
export const captionOf = (line: ChatLine): string =>
  line.media?.name && withoutTurns(line.body) !== mediaName(line) ? line.body : '';

export type NamedBlob = Blob & { name: string };

/** Stands in for a `File`, which a phone doesn't have. */
export const named = (data: Blob, type: string, name: string): NamedBlob =>
  Object.assign(data.slice(0, data.size, type), { name });

const SOUND_ALIASES = new Map([
  ['audio/x-m4a', 'audio/mp4'],
  ['audio/m4a', 'audio/mp4'],
  ['audio/mp3', 'audio/mpeg'],
  ['audio/x-mp3', 'audio/mpeg'],
  ['audio/vnd.wave', 'audio/wav'],
  ['audio/wave', 'audio/wav'],
  ['application/ogg', 'audio/ogg'],
]);

/** The canonical MIME type of a sound. */
export const tipoDeSom = (type?: string): string => {
  const plain = mediaType(type);
  return SOUND_ALIASES.get(plain) ?? plain;
};

const TYPES_BY_NAME = new Map([
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['png', 'image/png'],
  ['gif', 'image/gif'],
  ['webp', 'image/webp'],
  ['heic', 'image/heic'],
  ['heif', 'image/heif'],
  ['mp4', 'video/mp4'],
  ['mov', 'video/quicktime'],
  ['m4v', 'video/mp4'],
  ['webm', 'video/webm'],
  ['3gp', 'video/3gpp'],
  ['mkv', 'video/x-matroska'],
]);

export const tipoDoNome = (nome: string | null | undefined, video: boolean): string =>
  TYPES_BY_NAME.get((nome ?? '').split('.').at(-1)!.toLowerCase()) ?? (video ? 'video/mp4' : 'image/jpeg');

/** "foto-20250131235959", in UTC, for a file that has no name. */
export const stampedName = (video: boolean, now = new Date()): string =>
  `${video ? 'video' : 'foto'}-${now.toISOString().replace(/\D/g, '').slice(0, 14)}`;
