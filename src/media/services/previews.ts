import { cell } from '../../base/cell';
import { FILTERS } from '../filters';
import { defaultPhotoEdit, type PhotoEdit } from '../photoEdit';
import { fotoRender, type PhotoSource } from './fotoRender';

const PREVIEW_SIDE = 900;
const THUMB_SIDE = 96;
const WAIT_MS = 16;

export interface Preview {
  uri: string;
  /** The edit that the picture shows. */
  edit: PhotoEdit;
}

interface Pictures {
  unedited?: Preview;
  /** The newest comes last; the one before it shows until the newest has loaded (double buffering). */
  latest: Preview[];
  /** Addresses by filter. */
  thumbs?: Record<string, string>;
}

/** Renders the editor's pictures of one photo. Throttled: one render runs at a time, and only the newest edit waits. */
export class Previews {
  readonly pictures = cell<Pictures>({ latest: [] });
  private readonly source: PhotoSource;
  private wanted = defaultPhotoEdit();
  private rendered = '';
  private rendering = false;
  private askedForThumbs = false;
  private stopped = false;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(source: PhotoSource) {
    this.source = source;
    this.render();
  }

  show(edit: PhotoEdit): void {
    this.wanted = { ...edit, layers: [], strokes: [] };
    this.timer ??= setTimeout(() => {
      this.timer = undefined;
      this.render();
    }, WAIT_MS);
  }

  /** Renders the filters' thumbnails, unless they are there or on their way. */
  async showThumbs(): Promise<void> {
    if (this.askedForThumbs) return;
    this.askedForThumbs = true;
    const uris = await Promise.all(
      FILTERS.map(({ id }) => fotoRender.renderThumb(this.source, id, THUMB_SIDE).catch(() => '')),
    );
    if (uris.every(Boolean) && !this.stopped) {
      return this.put({ thumbs: Object.fromEntries(FILTERS.map(({ id }, index) => [id, uris[index]!])) });
    }
    this.askedForThumbs = false;
    for (const uri of uris) fotoRender.release(uri);
  }

  /** Releases every picture, also those that are still on their way. */
  stop(): void {
    this.stopped = true;
    const { unedited, latest, thumbs = {} } = this.pictures.get();
    for (const uri of [unedited?.uri, ...latest.map(({ uri }) => uri), ...Object.values(thumbs)])
      fotoRender.release(uri);
  }

  private async render(): Promise<void> {
    const edit = this.wanted;
    const json = JSON.stringify(edit);
    if (this.stopped || this.rendering || json === this.rendered) return;
    this.rendering = true;
    this.rendered = json;
    const isUnedited = json === JSON.stringify(defaultPhotoEdit());
    const known = isUnedited ? this.pictures.get().unedited?.uri : undefined;
    // After a failure the last picture stays.
    const uri = known ?? (await fotoRender.renderPreview(this.source, edit, PREVIEW_SIDE).catch(() => undefined));
    this.rendering = false;
    if (this.stopped) return fotoRender.release(uri);
    if (uri) this.take({ uri, edit }, isUnedited);
    this.show(this.wanted);
  }

  private take(preview: Preview, isUnedited: boolean): void {
    const before = this.pictures.get().latest;
    const latest = isUnedited ? [] : [...before.slice(-1), preview];
    this.put(isUnedited ? { latest, unedited: preview } : { latest });
    for (const gone of before) if (!latest.includes(gone)) fotoRender.release(gone.uri);
  }

  private put(change: Partial<Pictures>): void {
    this.pictures.set({ ...this.pictures.get(), ...change });
  }
}
