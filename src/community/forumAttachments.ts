import { isPicture } from '../media/mediaType';
import type { LineMedia } from '../session/records';
import type { ForumAttachment } from './forum';

export const MAX_ANEXOS = 10;

/** What the editor offers to attach. */
export const ANEXOS_FORUM = [
  { kind: 'photo', label: 'Foto', icon: 'image' },
  { kind: 'camera', label: 'Câmera', icon: 'camera' },
  { kind: 'file', label: 'Arquivo', icon: 'paperclip' },
] as const;

/** How many more can be attached. */
export const vagas = (count: number, uploading: number): number => Math.max(0, MAX_ANEXOS - count - uploading);

/** A topic without a title is named after its first attachment. */
export const tituloDoTopico = (title: string, attachments: readonly { name: string }[]): string =>
  title.trim() || (attachments[0]?.name ?? '');

export const isPhoto = ({ mimetype }: ForumAttachment): boolean => isPicture(mimetype);

export const attachmentMedia = ({ url, file, mimetype }: ForumAttachment): LineMedia => ({
  url: url ?? file?.url ?? '',
  file,
  mimetype,
  duration: 0,
});

/** The height of a photo at this width, within limits; it is known before the photo has loaded. */
export const photoHeight = ({ w, h }: Pick<ForumAttachment, 'w' | 'h'>, width: number): number =>
  w && h ? Math.min(320, Math.max(150, Math.round((width * h) / w))) : 150;
