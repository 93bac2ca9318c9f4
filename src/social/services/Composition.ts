import type { GifItem } from '../../api/notices';
import type { AppContext } from '../../app/context';
import { type Cell, cell } from '../../base/cell';
import { refusalOf } from '../../base/failures';
import { keptWith } from '../../base/keptWith';
import type { CapturaCamera, MidiaEscolhida } from '../../media/galleryItems';
import { fetchGifFile, gifAddress } from '../../media/services/fetchGifFile';
import { lerMidia } from '../../media/services/lerMidia';
import { askBeforeLeaving } from '../../platform/page';
import { type PickedMedia, pickAttachment } from '../../platform/pickAttachment';
import { release as freeFoto } from '../../platform/tempFiles';
import type { ChatSession } from '../../session/ChatSession';
import { type CriarModo, limiteSelecao, modoDeRota } from '../createModes';
import {
  addressesOf,
  type ComposeMedia,
  type Draft,
  draftError,
  newDraft,
  newPost,
  nothingToPublish,
  type Opening,
  uploadsOf,
  withItem,
  withItems,
  withModo,
} from '../draft';
import type { Attachment, PostAudience, SocialPost } from '../posts';
import { reloadFeeds } from './feeds';
import { setNoteLocal } from './useNotes';
import { dropQuickPost } from './usePostDraft';

/** What was neither published nor closed, by the mode that leads back to it. */
const unfinishedOf = keptWith((_: ChatSession) => new Map<CriarModo, Composition>());

const itemOf = (orig: PickedMedia, image = orig.blob.type.startsWith('image/')): ComposeMedia => ({
  id: Math.random().toString(36).slice(2, 9),
  orig,
  blob: orig.blob,
  uri: orig.uri ?? URL.createObjectURL(orig.blob),
  image,
});

/**
 * One publication in the making. It outlives a screen that another one covers, and it owns the files of its media:
 * each is freed once the draft no longer holds it.
 */
export class Composition {
  readonly draft: Cell<Draft>;
  readonly progress = cell<{ busy?: boolean; error?: string; published?: SocialPost }>({});
  /** Its route has shown it before, and comes back from under another screen. */
  wasShown = false;
  private readonly app: Pick<AppContext, 'session' | 'api'>;
  private readonly body?: string;
  private readonly files = new Set<string>();
  private isClosed = false;

  /** Goes on with an unfinished one, unless the route brings another text. */
  static open(app: Pick<AppContext, 'session' | 'api'>, opening: Opening): Composition {
    const unfinished = unfinishedOf(app.session);
    const modo = modoDeRota(opening.mode, opening.video);
    const known = unfinished.get(modo);
    if (known && (!opening.body || opening.body === known.body)) return known;
    known?.close();
    const fresh = new Composition(app, opening);
    unfinished.set(modo, fresh);
    return fresh;
  }

  private constructor(app: Pick<AppContext, 'session' | 'api'>, opening: Opening) {
    this.app = app;
    this.body = opening.body;
    this.draft = cell(newDraft(opening));
  }

  /** While it is being published, the draft stays as it is. */
  change = (next: Partial<Draft> | ((draft: Draft) => Draft)): void => {
    const before = this.draft.get();
    const after = typeof next === 'function' ? next(before) : { ...before, ...next };
    for (const address of addressesOf(after)) this.files.add(address);
    if (!this.progress.get().busy) this.draft.set(after);
    this.freeFiles();
  };

  tell = (error: string): void => this.progress.set({ ...this.progress.get(), error });

  escolheModo = (modo: CriarModo): void => {
    this.tell('');
    this.change((draft) => withModo(draft, modo));
  };

  addPhoto = (): Promise<void> =>
    this.withPick((picked) => {
      this.tell('');
      this.change((draft) => withItem(draft, itemOf(picked)));
    });

  /** The camera's way to the device's photos. */
  pickInstead = (): Promise<void> => this.withPick((picked) => this.takeAll([picked]));

  pickCover = (): Promise<void> =>
    this.withPick((picked) => {
      if (!/^image\/(?!svg\+xml)/.test(picked.blob.type)) {
        freeFoto(picked.uri);
        return this.tell('A capa é uma foto (JPG, PNG ou WebP).');
      }
      this.tell('');
      this.change({ cover: itemOf(picked) });
    });

  addMidia = async (chosen: MidiaEscolhida[]): Promise<void> => {
    this.tell('');
    const read: PickedMedia[] = [];
    try {
      for (const midia of chosen.slice(0, limiteSelecao(this.draft.get().modo))) read.push(await lerMidia(midia));
      if (read.length) this.takeAll(read);
    } catch (failure) {
      for (const { uri } of read) freeFoto(uri);
      this.tell(refusalOf(failure, 'Não deu para abrir a mídia.'));
    }
  };

  capturou = (captura: CapturaCamera): Promise<void> => this.addMidia([{ ...captura, nome: 'captura' }]);

  addGif = async (gif: GifItem): Promise<void> => {
    this.tell('');
    try {
      const item = itemOf({ blob: await fetchGifFile(gif), uri: gifAddress(gif.url) }, false);
      this.change((draft) => withItem(draft, item));
    } catch (failure) {
      this.tell(refusalOf(failure, 'Não deu para usar o GIF.'));
    }
  };

  /** Rejects with what went wrong on the way; what the rules refuse is only told. */
  async submit(audience: PostAudience): Promise<void> {
    const { session, api } = this.app;
    const draft = this.draft.get();
    const { busy, published } = this.progress.get();
    if (busy || published || nothingToPublish(draft)) return;
    const error = draftError(draft);
    if (error) return this.tell(error);
    this.progress.set({ busy: true });
    const stopAsking = askBeforeLeaving(() => true);
    try {
      const uploaded: Attachment[] = [];
      for (const { blob } of uploadsOf(draft)) {
        const { mxc, type } = await session.uploadPostMedia(blob);
        uploaded.push({ media: mxc, media_type: type });
      }
      const post = await api.createPost(newPost(draft, audience, uploaded));
      if (post.kind === 'note') setNoteLocal(api, session.userId, post);
      dropQuickPost(session, this.body);
      if (this.isClosed) reloadFeeds(session);
      this.progress.set({ published: post });
      this.close();
    } catch (failure) {
      this.progress.set({ error: refusalOf(failure, 'Não deu para publicar.') });
      if (this.isClosed) this.keepForLater();
      throw failure;
    } finally {
      stopAsking();
    }
  }

  /** Drops the draft. A publish under way goes on. */
  close(): void {
    this.isClosed = true;
    this.unlist();
    this.freeFiles();
  }

  /** Going back is easily done by mistake: a form with something in it stays. */
  leave(): void {
    const draft = this.draft.get();
    if (this.progress.get().busy || draft.stage !== 'compor' || nothingToPublish(draft)) this.close();
    else this.keepForLater();
  }

  /** It waits for the next opening of its mode, unless another one does. */
  private keepForLater(): void {
    this.unlist();
    const unfinished = unfinishedOf(this.app.session);
    const { modo } = this.draft.get();
    this.wasShown = false;
    this.isClosed = unfinished.has(modo);
    if (this.isClosed) this.freeFiles();
    else unfinished.set(modo, this);
  }

  private unlist(): void {
    const unfinished = unfinishedOf(this.app.session);
    for (const [modo, known] of unfinished) if (known === this) unfinished.delete(modo);
  }

  private freeFiles(): void {
    if (this.progress.get().busy) return;
    const held = new Set(this.isClosed ? [] : addressesOf(this.draft.get()));
    for (const address of this.files) if (!held.has(address) && this.files.delete(address)) freeFoto(address);
  }

  private takeAll(read: PickedMedia[]): void {
    this.tell('');
    const items = read.map((picked) => itemOf(picked));
    this.change((draft) => withItems(draft, items));
  }

  private async withPick(take: (picked: PickedMedia) => void): Promise<void> {
    try {
      const picked = await pickAttachment('photo');
      if (picked) take(picked);
    } catch (failure) {
      this.tell(refusalOf(failure, 'Não deu para abrir a galeria.'));
    }
  }
}
