/*
 * Runs one emoji comparison at a time on state that the methods share through `this`: the request,
 * its verifier, the emoji callbacks and whether the user confirmed. A request enters through
 * `track`, whose listener calls `follow` on each change; `follow` starts the emoji method and
 * hands the verifier to `run`. The `verification` getter computes the screen's view from that
 * state whenever it is read, so the methods call `emit` after changing something. An ended request
 * stays visible until `dismiss` or the next `track` replaces it.
 */
import {
  VerificationPhase as Phase,
  type VerificationRequest,
  VerificationRequestEvent,
  type Verifier,
  VerifierEvent,
} from 'matrix-js-sdk/lib/crypto-api';
import { record, text } from '../base/json';
import type { E2ee } from './e2ee';
import { SAS_EMOJI_PT } from './sasEmoji';

/** Whom to verify: the own account, one device, or a person in their direct conversation. */
export interface VerificationTarget {
  userId: string;
  deviceId?: string;
  /**
   * Needed only for another person when no `deviceId` is given.
   */
  roomId?: string;
}

/** What a screen shows of a verification. */
export interface VerificationView {
  userId: string;
  /** The other side is another device of this account. */
  self: boolean;
  incoming: boolean;
  /** This device is the one to be verified. */
  thisDevice: boolean;
  emojis: { emoji: string; name: string }[];
  /**
   * `pedido` waits for this user's answer, while `esperando` waits for the other side or for the
   * emojis.
   */
  phase: 'pedido' | 'esperando' | 'emojis' | 'confirmando' | 'pronto' | 'cancelado';
  /** Why it was cancelled. */
  reason?: string;
}

const ANSWERED_ELSEWHERE = 'Outro aparelho seu já respondeu.';
const MISMATCH = 'Os emojis não eram iguais. Ninguém foi verificado.';

const CANCEL_REASONS = new Map([
  ['m.mismatched_sas', MISMATCH],
  ['m.key_mismatch', MISMATCH],
  ['m.timeout', 'O tempo acabou. Tente de novo.'],
  ['m.accepted', ANSWERED_ELSEWHERE],
]);

/**
 * The code `m.user` doesn't tell who gave up, so the sender decides the text. A missing or
 * unlisted code gets the general sentence.
 */
function cancelReason({ cancellationCode, cancellingUserId }: VerificationRequest, userId: string): string {
  if (cancellationCode === 'm.user') return cancellingUserId === userId ? 'Você cancelou.' : 'A outra pessoa cancelou.';
  return CANCEL_REASONS.get(cancellationCode ?? '') ?? 'A verificação foi cancelada.';
}

/** What the user reads when a verification can't start. */
export function verifyErrorText(error: unknown): string {
  const reason = text(record(error).message) || String(error ?? '');
  if (/unknown user ?id|no identity|no cross-signing identity|user identity/i.test(reason)) {
    return 'Essa pessoa ainda não ligou a cifra em nenhum aparelho. Não dá para conferir os emojis agora.';
  }
  if (/device.*(?:not found|unknown)|unknown device/i.test(reason)) {
    return 'Esse aparelho não está mais na conta da pessoa.';
  }
  // The error that `verify` throws for a missing room matches here, so the user reads it word for
  // word.
  if (/cifra não carregou|abra a conversa direta|contas de serviço/.test(reason)) return reason;
  return 'Não deu para começar a verificação. Tente de novo daqui a pouco.';
}

/** Interactive verification by comparing emojis (SAS), one request at a time. Dormant: no screen shows it yet. */
export const verification = {
  async verify(target: VerificationTarget): Promise<void> {
    const { crypto } = this;
    if (!crypto) throw new Error('a cifra não carregou neste aparelho');
    const { userId, deviceId, roomId } = target;
    const ask = async () => {
      // The order matters: the own account with a `deviceId` must fall through to the request for
      // that one device. Only a person without a `deviceId` needs the room.
      if (userId === this.userId && !deviceId) return crypto.requestOwnUserVerification();
      if (deviceId) return crypto.requestDeviceVerification(userId, deviceId);
      if (!roomId) throw new Error('abra a conversa direta para verificar');
      return crypto.requestVerificationDM(userId, roomId);
    };
    try {
      this.track(await ask());
    } catch (error) {
      console.warn('verificação', error);
      throw new Error(verifyErrorText(error));
    }
  },

  /** Takes up a verification request; while another one is open, the new one is refused. */
  track(request: VerificationRequest): void {
    if (this.elsewhere(request)) return;
    // A different request is refused only while the current one is open; one that has ended is
    // simply replaced.
    if (this.request && this.request !== request && this.open(this.request)) {
      request.cancel().catch(() => {});
      return;
    }
    this.request = request;
    // Fixed at the start, so that `thisDevice` in the view keeps its value if `deviceVerified`
    // changes while the request runs.
    this.wasVerified = this.facts.deviceVerified;
    this.verifier = null;
    this.sas = null;
    this.confirmed = false;
    const follow = () => {
      // The listener stays on a request that was replaced, so its late changes must not touch the
      // state of the new one.
      if (this.request === request) this.follow(request);
    };
    request.on(VerificationRequestEvent.Change, follow);
    // The request may already be in a phase that calls for a step, and no change event would
    // announce it.
    follow();
  },

  follow(request: VerificationRequest): void {
    const { phase, verifier } = request;
    // Only the side that made the request starts the emoji method; the other waits for the phase
    // to become `Started`.
    if (phase === Phase.Ready && request.initiatedByMe && !verifier) {
      request.startVerification('m.sas.v1').catch((error) => console.warn('verificação', error));
    }
    // Changes can repeat within this phase. The comparison keeps `run` from starting the same
    // verifier twice.
    if (phase === Phase.Started && verifier && verifier !== this.verifier) this.run(verifier);
    if (phase === Phase.Done) {
      this.trust.delete(request.otherUserId);
      this.refresh();
    }
    this.emit();
  },

  run(verifier: Verifier): void {
    this.verifier = verifier;
    // The emojis may have come before the listener below is attached; otherwise this is null until
    // `ShowSas` fires.
    this.sas = verifier.getShowSasCallbacks();
    verifier.on(VerifierEvent.ShowSas, (sas) => {
      this.sas = sas;
      this.emit();
    });
    verifier.on(VerifierEvent.Cancel, () => this.emit());
    // The promise rejects when the verification is cancelled. That is swallowed because the view
    // takes its outcome from the request's phase, and `emit` runs either way.
    verifier
      .verify()
      .catch(() => {})
      .then(() => this.emit());
  },

  /** Whether another device of the account has answered already. */
  elsewhere(request: VerificationRequest): boolean {
    const { phase, roomId, transactionId } = request;
    // A request that ended is judged by its own phase, so its real outcome is shown.
    if (phase === Phase.Cancelled || phase === Phase.Done) return false;
    if (!request.pending) return true;
    // The timeline is searched only for a request from the other side, made in a room and still
    // unanswered here.
    if (!roomId || request.initiatedByMe || phase !== Phase.Requested || !transactionId) return false;
    const events = this.client?.getRoom(roomId)?.getLiveTimeline().getEvents() ?? [];
    return events.some((event) => {
      const { 'm.relates_to': relation, from_device: device } = event.getContent();
      const type = event.getType();
      if (record(relation).event_id !== transactionId || !type.startsWith('m.key.verification.')) return false;
      const ended = type.endsWith('.done') || type.endsWith('.cancel');
      // An end counts whoever sent it; other steps count only from this account on another device.
      // On device A, a `.ready` of the own account with `from_device` B gives true, and one with A
      // gives false.
      return ended || (event.getSender() === this.userId && !!device && device !== this.client?.getDeviceId());
    });
  },

  open(request: VerificationRequest): boolean {
    return request.pending && !this.elsewhere(request);
  },

  get verification(): VerificationView | null {
    const { request } = this;
    if (!request) return null;
    const self = request.otherUserId === this.userId;
    const view = {
      userId: request.otherUserId,
      self,
      incoming: !request.initiatedByMe,
      thisDevice: self && !this.wasVerified,
      emojis: [],
    };
    // Comes before the phase, which can still say `Requested` when another device has answered.
    if (this.elsewhere(request)) return { ...view, phase: 'cancelado', reason: ANSWERED_ELSEWHERE };
    switch (request.phase) {
      case Phase.Unsent:
      case Phase.Requested:
        return { ...view, phase: request.initiatedByMe ? 'esperando' : 'pedido' };
      case Phase.Ready:
        return { ...view, phase: 'esperando' };
      case Phase.Started: {
        // Empty until the callbacks arrive, which keeps the view at `esperando`. A name without a
        // translation stays as the library gives it.
        const emojis = (this.sas?.sas.emoji ?? []).map(([emoji, name]) => ({
          emoji,
          name: SAS_EMOJI_PT[name] ?? name,
        }));
        const phase = !emojis.length ? 'esperando' : this.confirmed ? 'confirmando' : 'emojis';
        return { ...view, emojis, phase };
      }
      case Phase.Done:
        return { ...view, phase: 'pronto' };
      default:
        return { ...view, phase: 'cancelado', reason: cancelReason(request, this.userId) };
    }
  },

  accept(): void {
    this.request?.accept();
  },

  /** The emojis are the same. */
  confirm(): void {
    if (!this.sas) return;
    // Set and emitted first, so the view turns to `confirmando` without waiting for the other
    // side.
    this.confirmed = true;
    this.emit();
    this.sas.confirm();
  },

  // The library then cancels with `m.mismatched_sas`, which `cancelReason` turns into the text
  // about unequal emojis.
  mismatch(): void {
    this.sas?.mismatch();
    this.emit();
  },

  cancel(): void {
    if (this.request && this.open(this.request)) this.request.cancel().catch(() => {});
    this.emit();
  },

  /** Clears a verification that has ended. */
  dismiss(): void {
    // An open request can't be cleared, only cancelled first. Afterwards the getter returns null.
    if (this.request && this.open(this.request)) return;
    this.request = null;
    this.verifier = null;
    this.sas = null;
    this.confirmed = false;
    this.emit();
  },
} satisfies ThisType<E2ee>;
