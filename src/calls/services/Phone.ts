import { LIVEKIT_URL } from '../../api/endpoints';
import type { ProductApi } from '../../api/ProductApi';
import type { AppContext } from '../../app/context';
import { cell } from '../../base/cell';
import { refusalOf } from '../../base/failures';
import { addHolder } from '../../base/holders';
import { ignore } from '../../base/ignore';
import { keptWith } from '../../base/keptWith';
import { whatHappened } from '../../chat/leftTexts';
import { startAudio, stopAudio } from '../../platform/calls/callMedia';
import type { ChatSession } from '../../session/ChatSession';
import type { IncomingRing } from '../../session/notify/ringing';
import { autoEndFor, type CallState, isLive, isLiveIn, MOVED_TEXT } from '../callState';
import { keptVolumes } from '../prefs';
import { declinedText } from '../texts';
import { CallController } from './CallController';
import { pluggedIn } from './pluggedIn';
import { saveVolumes, storedVolumes } from './savedPrefs';

/** Ties an account's calls to its conversations: rings the others, cancels the ring, and tells why a call ended. */
export class Phone {
  /** The call goes on while its screen is hidden. */
  readonly isMinimised = cell(false);
  /** Why a call ended, or what else failed with no screen to say so. */
  readonly toast = cell<{ text: string } | null>(null);

  readonly call: CallController;
  private readonly session: ChatSession;
  /** Identifies the call that still waits for the audio session and that the controller doesn't hold yet. */
  private starting?: object;
  /** The ring that the user answered with this call. */
  private answered?: IncomingRing;
  /** The room that this device's call rings in, until somebody joins. */
  private ringingIn?: string;

  constructor(session: ChatSession, api: ProductApi) {
    this.session = session;
    const call = new CallController(api, LIVEKIT_URL);
    this.call = call;
    ignore(storedVolumes().then((stored) => call.updatePrefs({ peopleVolume: keptVolumes(stored) })));
    let {
      status,
      prefs: { peopleVolume },
    } = call.getState();
    call.subscribe(() => {
      const state = call.getState();
      if (state.remote) this.ringingIn = undefined;
      if (state.prefs.peopleVolume !== peopleVolume) saveVolumes(state.prefs.peopleVolume);
      peopleVolume = state.prefs.peopleVolume;
      if (state.status === status) return;
      status = state.status;
      if (!isLive(state)) this.ended(state.endedReason ?? state.error);
    });
    session.subscribe(() => {
      const [state, ring] = [call.getState(), session.ringing()];
      if (ring && session.hasBlocked(ring.from)) session.dismissRing();
      if (!isLive(state)) return;
      if (this.isBlocked(state.roomId)) ignore(call.leave('Chamada encerrada: você bloqueou esta pessoa'));
      // Not left to the media server, which may not notice a kick before the user has rejoined the room.
      const room = state.roomId ? session.room(state.roomId) : undefined;
      if (room?.left) ignore(call.leave(whatHappened(room, room.left)));
    });
    session.onCallDeclined((declined) => {
      const state = call.getState();
      // A partner who is in the call already declines only to silence another of their devices.
      const text = isLive(state) && !state.remote && declinedText(declined, state.roomId);
      if (text) ignore(call.leave(text));
    });
    // Race: the caller gives up in the second in which the user answers. Once they have been in the call, they only
    // failed to come back to it.
    session.onCallCancelled(({ roomId, by, byName, ts }) => {
      const { answered } = this;
      if (roomId !== session.inCall || by !== answered?.from || ts < answered.ts || call.getState().startedAt) return;
      const reason = `${byName || 'A pessoa'} já tinha desligado`;
      if (!this.starting) return ignore(call.leave(reason));
      this.starting = undefined;
      this.ended(reason);
    });
    session.atEnd(addHolder(() => isLive(call.getState())));
    // A call lasts as long as the session, whatever becomes of the screens that show it.
    session.atEnd(() => {
      this.starting = undefined;
      this.ringingIn = undefined;
      ignore(call.leave());
      this.ended(null);
    });
  }

  /** A snapshot; components subscribe with `useCall`. */
  readonly callState = (): CallState => this.call.getState();

  readonly showCall = (): void => this.isMinimised.set(false);

  /** Joins a room's call, or a channel's voice session. Shows the call if the user is in it already. */
  readonly startCall = (roomId: string, video: boolean, sessionName?: string): void => {
    if (this.isBlocked(roomId)) {
      this.tell('Você bloqueou esta pessoa.');
      return;
    }
    const state = this.call.getState();
    pluggedIn(this.session).set(this);
    this.showCall();
    if (isLiveIn(state, roomId) && state.session === sessionName) return;
    ignore(this.start(roomId, video, sessionName));
  };

  /** Answers a ring with a message. The room may not be open, so a toast reports a failed send. */
  async reply(roomId: string, text: string): Promise<void> {
    const { session } = this;
    const ownLast = () => session.timeline(roomId).findLast(({ sender }) => sender === session.userId);
    const before = ownLast()?.id;
    session.dismissRing();
    const { error } = await session
      .submit(roomId, text)
      .catch((failure) => ({ error: refusalOf(failure, 'Não deu para enviar.') }));
    if (error) return this.tell(error);
    const stop = session.subscribe(() => {
      const line = ownLast();
      if (!line || line.id === before || line.pending) return;
      stop();
      if (line.failed) this.tell('Sua mensagem não foi enviada.');
    });
  }

  /** Whether the room is a direct conversation with somebody whom the user has blocked. */
  private isBlocked(roomId: string | null): boolean {
    const partner = roomId && this.session.dmMap().get(roomId);
    return !!partner && this.session.hasBlocked(partner);
  }

  private tell(text: string): void {
    this.toast.set({ text });
  }

  private async start(roomId: string, video: boolean, sessionName?: string): Promise<void> {
    const { session, call } = this;
    const ring = session.ringing();
    this.answered = ring?.roomId === roomId ? ring : undefined;
    const turn = {};
    this.starting = turn;
    session.inCall = roomId;
    session.dismissRing();
    await startAudio().catch(() => {});
    if (this.starting !== turn) return;

    this.stopRinging();
    if (!sessionName && !this.answered) {
      session.announceCall(roomId, video);
      this.ringingIn = roomId;
    }
    ignore(call.join(roomId, { video, autoEnd: autoEndFor(session.room(roomId)?.kind, sessionName) }, sessionName));
    this.starting = undefined;
  }

  private ended(reason: string | null): void {
    // The next call has begun already, and keeps the room and the audio session.
    if (this.starting) return;
    // The call continues on the user's other device, so its ring isn't cancelled.
    if (reason === MOVED_TEXT) this.ringingIn = undefined;
    this.stopRinging();
    this.session.inCall = null;
    ignore(stopAudio());
    if (reason) this.tell(reason);
  }

  private stopRinging(): void {
    if (this.ringingIn) this.session.cancelCall(this.ringingIn);
    this.ringingIn = undefined;
  }
}

const phones = keptWith((session: ChatSession) => keptWith((api: ProductApi) => new Phone(session, api)));

/** The account's one phone. */
export const phoneOf = ({ session, api }: Pick<AppContext, 'session' | 'api'>): Phone => phones(session)(api);
