import { File } from 'expo-file-system';
import { Bridge, type PageErrors } from '../base/hiddenPage';
import { ignore } from '../base/ignore';
import { insist, kept } from '../base/promises';
import type { ColorEdit } from '../media/filters';
import { pageOpener } from './HiddenPages';
import PhotoPage from './PhotoPage';
import type { PhotoQuestion } from './photoWork';
import { release, saveTemp } from './tempFiles';

/** Gives photos other colours, until it is closed. */
export interface Colorist {
  /** Makes a temporary JPEG of the one at that address, and keeps its pixels for the next time. */
  color(uri: string, edit: ColorEdit, quality: number): Promise<string>;
  /** Releases the photo at that address, with its pixels. */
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
  /** The photos that it was given. */
  given: new Map<string, Promise<unknown>>(),
});

/**
 * A phone's script engine has no compiler: it would need seconds for one photo, in which the app takes no touch. A
 * hidden page does here what a browser does itself. The app only hands files over, as texts that no script looks into.
 */
export function openColorist(): Colorist {
  let page = newPage();
  let closed = false;

  async function color(...wish: Parameters<Colorist['color']>): Promise<string> {
    if (page.bridge.ended && !closed) page = newPage();
    const { bridge, given } = page;
    const [uri] = wish;
    await kept(given, uri, async () => bridge.ask({ keep: [uri, await new File(uri).base64()] }));
    return saveTemp(String(await bridge.ask({ color: wish })));
  }

  return {
    color: (...wish) => insist(() => color(...wish), PageLost),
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
