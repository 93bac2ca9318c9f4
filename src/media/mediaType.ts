import { text } from '../base/json';

/** A MIME type without its parameters: "audio/ogg" for "Audio/OGG; codecs=opus". */
export const mediaType = (value: unknown): string => text(value).split(';')[0]!.trim().toLowerCase();

/** Whether it is shown as a photo. An SVG is not, since it can run scripts. */
export const isPicture = (type: string): boolean => /^image\/(?!svg)/.test(mediaType(type));

/** Throws the refusal for an SVG, where it would have to be seen. */
export function refuseSvg(type: string): void {
  if (mediaType(type).startsWith('image/svg')) throw new Error('um SVG não aparece como foto; escolha um JPG ou PNG');
}

/** Whether the photo editor takes it: of a GIF, it would make a still picture. */
export const isEditable = (type: string): boolean => isPicture(type) && mediaType(type) !== 'image/gif';

export type AttachmentKind = 'photo' | 'audio' | 'video' | 'document';

const KIND_OF_TYPE = new Map<string, AttachmentKind>([
  ['image', 'photo'],
  ['audio', 'audio'],
  ['video', 'video'],
]);

const EXTENSIONS: [AttachmentKind, string][] = [
  ['photo', 'jpg jpeg png gif webp avif heic heif bmp'],
  ['audio', 'mp3 wav ogg oga opus m4a aac flac weba'],
  ['video', 'mp4 webm mov mkv avi m4v 3gp ogv'],
];
const KIND_OF_EXTENSION = new Map(
  EXTENSIONS.flatMap(([kind, extensions]) => extensions.split(' ').map((extension) => [extension, kind] as const)),
);

/** The kind of a file, by its MIME type or else its extension. An SVG is a document, since it is not shown. */
export const attachmentKind = (type: string, name = ''): AttachmentKind =>
  KIND_OF_TYPE.get(/^([a-z]+)\/(?!svg)/.exec(mediaType(type))?.[1] ?? '') ??
  KIND_OF_EXTENSION.get(/\.([a-z\d]+)$/i.exec(name)?.[1]?.toLowerCase() ?? '') ??
  'document';
