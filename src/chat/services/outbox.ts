import { type Cell, cell } from '../../base/cell';
import { refusalOf } from '../../base/failures';
import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';
import type { PickedFile } from '../../session/messages/media';
import type { IconName } from '../../ui/Icon';

/** Something picked or recorded that has to be uploaded before it is a line of the room. */
export interface Parcel {
  send(): Promise<unknown>;
  /** Shows while it is on its way. */
  note: string;
  /** For a failure that brings no words of its own. */
  otherwise: string;
  /** What stands for it when it did not go out, and the label of the button that drops it. */
  unsent: { icon: IconName; text: string; drop: string };
  /** Takes it back when it did not go out, in place of `unsent`. */
  takeBack?(error: string): void;
}

interface State {
  /** What is on its way, the newest last. */
  sending: readonly Parcel[];
  unsent: readonly Parcel[];
  /** Why the last thing failed. */
  error: string;
}

/** What one composer sends, several things at a time, and what became of them. It outlives the screen. */
export class Outbox {
  readonly state = cell<State>({ sending: [], unsent: [], error: '' });
  /** What waits outside it, such as photos in their preview. */
  readonly waiting: Cell<readonly unknown[]>[] = [];
  readonly session: ChatSession;

  constructor(session: ChatSession) {
    this.session = session;
  }

  get isEmpty(): boolean {
    const { sending, unsent } = this.state.get();
    return [sending, unsent, ...this.waiting.map((things) => things.get())].every(({ length }) => !length);
  }

  setError(error: string): void {
    if (error !== this.state.get().error) this.change(() => ({ error }));
  }

  /** False when `work` failed, which shows. */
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

  /** A parcel that does not go out waits in `unsent`, until it is sent again or dropped. */
  async send(parcel: Parcel): Promise<void> {
    if (this.state.get().sending.includes(parcel)) return;
    this.change(({ sending, unsent }) => ({ sending: [...sending, parcel], unsent: without(unsent, parcel) }));
    const sent = await this.run(parcel.send, parcel.otherwise);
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

/** The outbox of a room, a thread or whatever else `place` names. */
export function outboxOf(session: ChatSession, place: string): Outbox {
  const outboxes = outboxesOf(session);
  if (!outboxes.has(place)) outboxes.set(place, new Outbox(session));
  return outboxes.get(place)!;
}

/** Whether anything of the account is on its way, or did not go out. */
export const holdsParcels = (session: ChatSession): boolean =>
  [...outboxesOf(session).values()].some((outbox) => !outbox.isEmpty);

export const FILE_FAILED = 'Não deu para enviar o arquivo.';

/** A file for a room; with its size it is a photo. */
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
