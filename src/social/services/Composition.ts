import type { GifItem } from '../../api/gifs';
import type { AppContext } from '../../app/context';
import { type Cell, cell } from '../../base/cell';
import { refusalOf } from '../../base/failures';
import { keptWith } from '../../base/keptWith';
import type { CapturaCamera, MidiaEscolhida } from '../../media/galleryItems';
import { isEditable, isPicture, refuseSvg } from '../../media/mediaType';
import { fetchGifFile, gifAddress } from '../../media/services/fetchGifFile';
import { lerMidia, type PickedMedia, pickAttachment } from '../../media/services/pickMedia';
import { askBeforeLeaving } from '../../platform/browser/page';
import { release as freeFoto } from '../../platform/files/tempFiles';
import type { ChatSession } from '../../session/ChatSession';
import { type CriarModo, limiteSelecao, modoDeRota } from '../createModes';
import {
  addressesOf,
  type ComposeMedia,
  type Draft,
  draftError,
  excessOf,
  isBlank,
  newDraft,
  newPost,
  nothingToPublish,
  type Opening,
  uploadsOf,
  withItem,
  withItems,
  withModo,
} from '../draft';
import { PUBLISH_ERROR } from '../postActions';
import type { Attachment, PostAudience, SocialPost } from '../posts';
import { addStoryOverlay } from '../storyOverlays';
import { reloadFeeds } from './feeds';
import { setNoteLocal } from './useNotes';
import { dropQuickPost, quickPostEnd } from './usePostDraft';

type Account = Pick<AppContext, 'session' | 'api'>;

/** The compositions that were neither published nor closed. Opening the publish screen in the same mode resumes one. */
const unfinishedOf = keptWith((session: ChatSession) => {
  const unfinished = new Set<Composition>();
  session.atEnd(askBeforeLeaving(() => [...unfinished].some(({ draft }) => !isBlank(draft.get()))));
  const boxEnd = quickPostEnd(session);
  session.atEnd(
    boxEnd.subscribe(() => {
      for (const one of unfinished) one.partFromBox(boxEnd.get());
    }),
  );
  session.atEnd(() => {
    for (const one of unfinished) one.close();
  });
  return unfinished;
});

function itemOf(orig: PickedMedia): ComposeMedia {
  const { blob, uri } = orig;
  refuseSvg(blob.type);
  const id = Math.random().toString(36).slice(2, 9);
  return { id, orig, blob, uri: uri ?? URL.createObjectURL(blob), image: isEditable(blob.type) };
}

/**
 * One publication in the making. It outlives its screen, and owns the files of its media: each is released once the
 * draft no longer refers to it.
 */
export class Composition {
  readonly draft: Cell<Draft>;
  readonly progress = cell<{ busy?: boolean; error?: string; published?: SocialPost }>({});
  private readonly app: Account;
  /** The text that the quick-post box on the home tab handed over, and still has: it may be corrected there. */
  private body?: string;
  private openedAt = Date.now();
  private readonly files = new Set<string>();
  private readonly coming = new Set<Promise<void>>();

  /**
   * Resumes an unfinished composition of that mode. A text handed over from the home tab goes only into the one that
   * follows that text.
   */
  static open(app: Account, opening: Opening): Composition {
    const { mode, video, then, body } = opening;
    const modo = modoDeRota(mode, video);
    const known = [...unfinishedOf(app.session)].findLast(
      (one) => one.draft.get().modo === modo && (!body || one.body),
    );
    if (!known) return new Composition(app, opening);
    if (then) known.change({ stage: 'compor' });
    if (body && body !== known.body) known.correct(body);
    known.openedAt = Date.now();
    return known;
  }

  private constructor(app: Account, opening: Opening) {
    this.app = app;
    this.body = opening.body;
    this.draft = cell(newDraft(opening));
    unfinishedOf(app.session).add(this);
  }

  /** Ignored while the draft is being published. */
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

  addPhoto = (): Promise<void> => this.withPick((picked) => this.change((draft) => withItem(draft, itemOf(picked))));

  /** Picks from the device's photos, in place of a shot with the camera. */
  pickInstead = (): Promise<void> => this.withPick((picked) => this.takeAll([picked]));

  /** From the form of a live, or from the camera before it. */
  pickCover = (): Promise<void> =>
    this.withPick((picked) => {
      if (!isPicture(picked.blob.type)) throw new Error('A capa é uma foto (JPG, PNG ou WebP).');
      this.change({ cover: itemOf(picked), stage: 'compor' });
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

  addGif = (gif: GifItem): Promise<void> =>
    this.withGif(fetchGifFile(gif), (draft, blob) => withItem(draft, itemOf({ blob, uri: gifAddress(gif.url) })));

  addGifSticker = (gif: GifItem): Promise<void> =>
    this.withGif(
      fetchGifFile(gif).then((file) => this.app.session.uploadPostMedia(file)),
      (draft, { mxc }) => ({
        ...draft,
        overlays: addStoryOverlay(draft.overlays, 'gif', { text: gif.title, media: mxc, w: gif.w, h: gif.h }),
      }),
    );

  /** Rejects when a request fails; a draft that breaks the rules is only reported in `progress`. */
  async submit(audience: PostAudience): Promise<void> {
    const { session, api } = this.app;
    const { busy, published } = this.progress.get();
    const written = this.draft.get();
    if (busy || published || nothingToPublish(written) || excessOf(written)) return;
    const error = draftError(written);
    if (error) return this.tell(error);
    this.progress.set({ busy: true });
    const stopAsking = askBeforeLeaving(() => true);
    try {
      await Promise.all(this.coming);
      const draft = this.draft.get();
      const uploaded: Attachment[] = [];
      for (const { blob } of uploadsOf(draft)) {
        const { mxc, type } = await session.uploadPostMedia(blob);
        uploaded.push({ media: mxc, media_type: type });
      }
      const post = await api.createPost(newPost(draft, audience, uploaded));
      if (post.kind === 'note') setNoteLocal(api, session.userId, post);
      dropQuickPost(session, this.body);
      if (this.isClosed()) reloadFeeds(session);
      this.progress.set({ published: post });
      this.close();
    } catch (failure) {
      this.progress.set({ error: refusalOf(failure, PUBLISH_ERROR) });
      unfinishedOf(session).add(this);
      // The box may have dropped its text while this was not among them.
      if (quickPostEnd(session).get() > this.openedAt) this.body = undefined;
      throw failure;
    } finally {
      stopAsking();
    }
  }

  /** Discards the draft. A publish in flight goes on. */
  close(): void {
    unfinishedOf(this.app.session).delete(this);
    this.freeFiles();
  }

  /** Going back is easily done by mistake: a draft with something in it stays. */
  leave(): void {
    if (this.progress.get().busy || isBlank(this.draft.get())) this.close();
  }

  /** What was written since the text came from the box stays. */
  private correct(body: string): void {
    const { text } = this.draft.get();
    const before = this.body!;
    this.change({ text: text.includes(before) ? text.replace(before, () => body) : body });
    this.body = body;
  }

  /**
   * The quick-post box no longer has the text that it handed over. That ends a mere copy of it, unless it was opened
   * again since.
   */
  partFromBox(endedAt: number): void {
    const draft = this.draft.get();
    const isCopy = draft.text === this.body && draft.modo === 'post' && isBlank({ ...draft, text: '' });
    if (isCopy && !this.coming.size && this.openedAt < endedAt) this.close();
    else this.body = undefined;
  }

  private isClosed(): boolean {
    return !unfinishedOf(this.app.session).has(this);
  }

  /** A GIF that is still being fetched belongs to the post: a publish waits for it, and fails with it. */
  private async withGif<T>(work: Promise<T>, take: (draft: Draft, result: T) => Draft): Promise<void> {
    this.tell('');
    const taken = work.then((result) => this.draft.set(take(this.draft.get(), result)));
    this.coming.add(taken);
    await taken.catch((failure) => this.tell(refusalOf(failure, 'Não deu para usar o GIF.')));
    this.coming.delete(taken);
    this.freeFiles();
  }

  private freeFiles(): void {
    if (this.progress.get().busy) return;
    const held = new Set(this.isClosed() ? [] : addressesOf(this.draft.get()));
    for (const address of this.files) if (!held.has(address) && this.files.delete(address)) freeFoto(address);
  }

  private takeAll(read: PickedMedia[]): void {
    this.tell('');
    const items = read.map((picked) => itemOf(picked));
    this.change((draft) => withItems(draft, items));
  }

  private async withPick(take: (picked: PickedMedia) => void): Promise<void> {
    let picked: PickedMedia | null = null;
    try {
      picked = await pickAttachment('photo');
      if (!picked) return;
      this.tell('');
      take(picked);
    } catch (failure) {
      freeFoto(picked?.uri);
      this.tell(refusalOf(failure, 'Não deu para abrir a galeria.'));
    }
  }
}
