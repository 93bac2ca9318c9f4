import { captionOf, mediaName } from '../../media/fileNames';
import { stripFormat } from '../../text/format';
import type { ChatLine } from '../records';

/** The text by which the composer, the message sheet and reminders quote a line. */
export const answeredText = (line: ChatLine): string => {
  if (line.removed) return 'mensagem apagada';
  return line.media && !captionOf(line) ? mediaName(line) : stripFormat(line.body);
};
