import { mediaName } from '../media/fileNames';
import type { ChatLine } from '../session/records';
import { stripFormat } from '../text/format';

/** What the composer repeats of the line that is being answered. */
export const answeredText = (line: ChatLine): string => (line.media ? mediaName(line) : stripFormat(line.body));

/** The field once a line came back that did not go out: before all that was written meanwhile. */
export const broughtBack = (line: string, meanwhile: string): string =>
  meanwhile.trim() ? `${line}\n${meanwhile}` : line;

/** The id of the line that a text answers. A command answers nothing. */
export const answeredBy = (text: string, threadOf?: string, reply?: ChatLine | null): string | undefined =>
  text.trim().startsWith('/') ? undefined : (threadOf ?? reply?.id);
