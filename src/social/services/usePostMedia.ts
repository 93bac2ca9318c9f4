import { useMediaSrc } from '../../chat/services/useMediaSrc';
import type { ChatSession } from '../../session/ChatSession';

/** The address of a post's picture for a box of that size, or of the whole file with `full`; null until it has come. */
export const usePostMedia = (
  session: ChatSession,
  media: string | undefined,
  width: number,
  height: number,
  full = false,
): string | null =>
  useMediaSrc(session, media ? { url: media, mimetype: '', duration: 0 } : undefined, width, height, full) ?? null;
