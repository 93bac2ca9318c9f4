import {
  calculateRetryBackoff,
  type ISendEventResponse,
  type MatrixError,
  type MatrixEvent,
  MatrixScheduler,
  type Room,
} from 'matrix-js-sdk';
import { pause } from '../../base/promises';
import type { ChatSession } from '../ChatSession';
import { CALL_EVENT } from '../eventTypes';
import { readyToSend } from '../rooms/arrival';

type Send = (event: MatrixEvent) => Promise<ISendEventResponse>;

const isCall = (event: MatrixEvent | null) => event?.getType() === CALL_EVENT;

/**
 * Sends each room's messages in their order. The Matrix library's own queue is one for all rooms, fails all that waits
 * in it with the first refusal, and goes on after the client has stopped.
 */
export class Outbox extends MatrixScheduler {
  private send!: Send;
  /** The newest message and the newest word of a call in each room, until it is sent or has failed. */
  private readonly newest = new Map<string, Promise<unknown>>();
  private stopped = false;

  constructor() {
    super(
      // A message that meets no network is sent again by hand; a ring, and its end, have nobody who would.
      (event, attempts, error) => calculateRetryBackoff(error, attempts, isCall(event)),
      (event) => (isCall(event) ? 'calls' : MatrixScheduler.QUEUE_MESSAGES(event)),
    );
  }

  override setProcessFunction(send: Send): void {
    this.send = send;
  }

  override queueEvent(event: MatrixEvent): Promise<ISendEventResponse> | null {
    const kind = this.queueAlgorithm(event);
    if (!kind) return null;
    const line = `${kind} ${event.getRoomId()}`;
    const sent = Promise.resolve(this.newest.get(line)).then(() => this.deliver(event));
    this.newest.set(
      line,
      sent.catch(() => {}),
    );
    return sent;
  }

  /** The library asks only to tell waiting from sending, which lines don't. */
  override getQueueForEvent(): MatrixEvent[] {
    return [];
  }

  stop(): void {
    this.stopped = true;
  }

  private async deliver(event: MatrixEvent, attempt = 1): Promise<ISendEventResponse> {
    if (this.stopped) throw new Error('a sessão terminou');
    try {
      return await this.send(event);
    } catch (error) {
      const wait = this.retryAlgorithm(event, attempt, error as MatrixError);
      if (wait < 0) throw error;
      await pause(wait);
      return this.deliver(event, attempt + 1);
    }
  }
}

/** The library's step between showing an event and sending it; it has no hook there. */
interface Encrypting {
  encryptEventIfNeeded(event: MatrixEvent, room: Room): Promise<void>;
}

/**
 * Lets whatever is sent wait until it is known whether to encrypt it, and for whom. Meanwhile it shows as being sent;
 * when that can't be learned, as failed.
 */
export function guardSending(session: ChatSession): void {
  const client = session.client as unknown as Encrypting;
  const encrypt = client.encryptEventIfNeeded.bind(client);
  client.encryptEventIfNeeded = async (event) => {
    const roomId = event.getRoomId()!;
    await readyToSend(session, roomId);
    const room = session.client.getRoom(roomId)!;
    if (session.partnerLeft(roomId) && session.toLine(room, event)) await session.askBack(roomId);
    await encrypt(event, room);
  };
}
