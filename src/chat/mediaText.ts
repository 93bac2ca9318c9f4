/*
 * Puts a line's attachment into Portuguese words cut in three, so that only the middle part needs
 * to be pressable.
 */
import { shorten } from '../base/strings';
import { mediaName } from '../media/fileNames';
import { fmtDur, fmtSize } from '../media/sizes';
import type { ChatLine } from '../session/records';
import { mediaNoun } from '../text/chatTexts';

/** A line's attachment in words; pressing the part `link` opens it. */
export interface MediaText {
  lead: string;
  link: string;
  tail: string;
}

export function mediaText(line: ChatLine): MediaText | null {
  const { kind, media, removed } = line;
  if (!media || removed) return null;
  const name = shorten(mediaName(line), 1000);
  if (kind === 'audio') return { lead: 'enviou ', link: 'áudio', tail: ` (${fmtDur(media.duration)})` };
  // A missing or zero size leaves the brackets out.
  if (kind === 'file') return { lead: 'enviou ', link: name, tail: media.size ? ` (${fmtSize(media.size)})` : '' };
  if (kind !== 'image') return null;
  const { article } = mediaNoun(media.mimetype, name, 'image');
  // The name follows only when it adds something: "gato.png" gives "imagem: gato.png", while
  // "imagem" or no name ends at the link.
  return { lead: `enviou ${article} `, link: 'imagem', tail: name && name !== 'imagem' ? `: ${name}` : '' };
}
