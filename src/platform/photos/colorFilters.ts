import { File } from 'expo-file-system';
import { Bridge, type PageErrors } from '../../base/hiddenPage';
import { ignore } from '../../base/ignore';
import { insist, kept } from '../../base/promises';
import type { ColorEdit } from '../../media/filters';
import { release, saveTemp } from '../files/tempFiles';
import { pageOpener } from '../hiddenPages/HiddenPages';
import PhotoPage from '../hiddenPages/PhotoPage';
import type { PhotoQuestion } from '../hiddenPages/photoWork';

/** Applies colour filters to photos, until it is closed. */
export interface ColorFilters {
  /** Makes a temporary JPEG of the photo at that address, and caches its decoded pixels for the next time. */
  apply(uri: string, edit: ColorEdit, quality: number): Promise<string>;
  /** Releases the photo at that address, with its cached pixels. */
  release(uri: string): void;
  close(): void;
}

class PageLost extends Error {}

const ERRORS: PageErrors = {
  read: (failure) => new Error(String(failure)),
  lost: (reason) => new PageLost(reason),
  silent: (reason) => new Error(reason),
};

const newPage = () => ({
  bridge: new Bridge<PhotoQuestion>(pageOpener(PhotoPage), ERRORS),
  /** The photos that the page has cached. */
  given: new Map<string, Promise<unknown>>(),
});

/**
 * A phone's script engine has no compiler: a photo would take it seconds, in which the app is frozen. So a hidden web
 * view does the work, in the way of a web worker. Files pass as base64, which no script of the app decodes.
 */
export function openColorFilters(): ColorFilters {
  let page = newPage();
  let closed = false;

  async function apply(...wish: Parameters<ColorFilters['apply']>): Promise<string> {
    if (page.bridge.ended && !closed) page = newPage();
    const { bridge, given } = page;
    const [uri] = wish;
    await kept(given, uri, async () => bridge.ask({ keep: [uri, await new File(uri).base64()] }));
    return saveTemp(String(await bridge.ask({ color: wish })));
  }

  return {
    apply: (...wish) => insist(() => apply(...wish), PageLost),
    release(uri) {
      if (page.given.delete(uri)) ignore(page.bridge.ask({ drop: uri }));
      release(uri);
    },
    close() {
      closed = true;
      page.bridge.close();
    },
  };
}
