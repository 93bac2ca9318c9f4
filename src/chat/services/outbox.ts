import { type Cell, cell } from '../../base/cell';
import { refusalOf } from '../../base/failures';
import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';
import type { PickedFile } from '../../session/messages/media';
import type { IconName } from '../../ui/iconPaths';

/** An upload: something picked or recorded that becomes a line of the room once it is sent. */
export interface Parcel {
  send(): Promise<unknown>;
  /** Shown during the upload. */
  note: string;
  /** The error text for a failure that brings none of its own. */
  otherwise: string;
  /** The row shown after a failure, and the label of the button that discards the parcel. */
  unsent: { icon: IconName; text: string; drop: string };
  /** Called after a failure, in place of showing `unsent`: whoever made the parcel takes it back. */
  takeBack?(error: string): void;
  /** Set when the server refuses it for its size: a retry can't help. */
  isTooLarge?: boolean;
}

interface State {
  /** Uploads in progress, the newest last. */
  sending: readonly Parcel[];
  unsent: readonly Parcel[];
  /** The error of the last failure. */
  error: string;
}

/** A composer's uploads: they run in parallel, and failed ones are kept for a retry. The outbox outlives the screen. */
export class Outbox {
  readonly state = cell<State>({ sending: [], unsent: [], error: '' });
  /** Unsent things that are kept elsewhere, such as photos in their preview. */
  readonly waiting: Cell<readonly unknown[]>[] = [];
  readonly session: ChatSession;
  readonly roomId: string;

  constructor(session: ChatSession, roomId: string) {
    this.session = session;
    this.roomId = roomId;
  }

  get isEmpty(): boolean {
    const { sending, unsent } = this.state.get();
    return [sending, unsent, ...this.waiting.map((things) => things.get())].every(({ length }) => !length);
  }

  setError(error: string): void {
    if (error !== this.state.get().error) this.change(() => ({ error }));
  }

  /** Resolves to false when `work` failed; the error then shows. */
  async run(work: () => Promise<unknown>, otherwise: string): Promise<boolean> {
    this.setError('');
    try {
      await work();
      return true;
    } catch (failure) {
      this.setError(refusalOf(failure, otherwise));
      return false;
    }
  }

  /** Ignores a second tap. A parcel that fails waits in `unsent`, until it is sent again or dropped. */
  async send(parcel: Parcel): Promise<void> {
    if (this.state.get().sending.includes(parcel)) return;
    this.change(({ sending, unsent }) => ({ sending: [...sending, parcel], unsent: without(unsent, parcel) }));
    const work = () =>
      parcel.send().catch((failure) => {
        parcel.isTooLarge = failure?.httpStatus === 413;
        throw failure;
      });
    const sent = await this.run(work, parcel.otherwise);
    this.change(({ sending }) => ({ sending: without(sending, parcel) }));
    if (sent) return;
    if (parcel.takeBack) parcel.takeBack(this.state.get().error);
    else this.keep(parcel);
  }

  keep(parcel: Parcel): void {
    this.change(({ unsent }) => ({ unsent: [...unsent, parcel] }));
  }

  drop(parcel: Parcel): void {
    this.change(({ unsent }) => ({ unsent: without(unsent, parcel), error: '' }));
  }

  private change(next: (state: State) => Partial<State>): void {
    const state = this.state.get();
    this.state.set({ ...state, ...next(state) });
  }
}

const without = (parcels: readonly Parcel[], parcel: Parcel) => parcels.filter((one) => one !== parcel);

const outboxesOf = keptWith((_: ChatSession) => new Map<string, Outbox>());

/** The outbox of a room or a thread, whichever `place` names. */
export function outboxOf(session: ChatSession, roomId: string, place: string): Outbox {
  const outboxes = outboxesOf(session);
  if (!outboxes.has(place)) outboxes.set(place, new Outbox(session, roomId));
  return outboxes.get(place)!;
}

/** Whether any upload of the account is in progress, or has failed. In a room that is gone it can't be found again. */
export const holdsParcels = (session: ChatSession): boolean =>
  [...outboxesOf(session).values()].some((outbox) => !outbox.isEmpty && session.room(outbox.roomId));

export const FILE_FAILED = 'Não deu para enviar o arquivo.';

/** A file for a room; with `dims`, its size in pixels, it is sent as a photo. */
export const fileParcel = (
  session: ChatSession,
  roomId: string,
  file: PickedFile,
  dims?: { w: number; h: number },
): Parcel => ({
  send: () => session.sendFile(roomId, file, dims),
  note: `Enviando ${file.name}…`,
  otherwise: dims ? 'Não deu para enviar a foto.' : FILE_FAILED,
  unsent: dims
    ? { icon: 'image', text: `Foto não enviada · ${file.name}`, drop: 'Descartar a foto' }
    : { icon: 'file', text: `Arquivo não enviado · ${file.name}`, drop: 'Descartar o arquivo' },
});
