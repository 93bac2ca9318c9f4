/*
 * Answers the app's questions with one `photoColors` instance, which they all share: `keep` brings
 * a photo's bytes under an address, and `color` and `drop` then name it by that address alone.
 */
import { fromBase64 } from '../../base/bytes';
import type { PageWork } from '../../base/hiddenPage';
import type { ColorEdit } from '../../media/filters';
import { photoColors } from '../photos/photoColors.web';

/** Files pass as base64. */
export type PhotoQuestion =
  { keep: [uri: string, file: string] } | { color: [uri: string, edit: ColorEdit, quality: number] } | { drop: string };

/** The work of a phone's hidden page: colour filters for photos. */
export function photoWork(): PageWork {
  const { keep, color, drop } = photoColors();
  return {
    started: Promise.resolve(),
    async run(question: PhotoQuestion): Promise<unknown> {
      if ('color' in question) return color(...question.color);
      if ('drop' in question) return drop(question.drop);
      const [uri, file] = question.keep;
      // The base64 is decoded only if `keep` calls this function.
      await keep(uri, async () => new Blob([fromBase64(file)]));
    },
    write: String,
  };
}
