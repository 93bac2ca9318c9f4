import {
  ClientEvent,
  calculateRetryBackoff,
  type ISendEventResponse,
  type MatrixClient,
  type MatrixError,
  MatrixEvent,
  MatrixScheduler,
  SyncState,
} from 'matrix-js-sdk';
import { pause, within } from '../../base/promises';
import type { ChatSession } from '../ChatSession';
import { CALL_EVENT } from '../eventTypes';
import { askForDevices, beforeEncryption, engineOf } from '../matrixInternals';
import { readyToSend } from '../rooms/arrival';

type Send = (event: MatrixEvent) => Promise<ISendEventResponse>;

const isCall = (event: MatrixEvent | null) => event?.getType() === CALL_EVENT;

/**
 * A send queue for each room, which keeps its messages in order. The Matrix library's own scheduler has one queue for
 * all rooms, fails everything in it with the first refusal, and goes on after the client has stopped.
 */
export class SendQueue extends MatrixScheduler {
  private send!: Send;
  /** The tail of each queue, for which the next event waits. A room has one queue for messages and one for calls. */
  private readonly newest = new Map<string, Promise<unknown>>();
  private readonly session: ChatSession;
  private stopped = false;

  constructor(session: ChatSession) {
    super(
      // Without a network, messages are not retried by themselves, since people do it by hand. Nobody would for a
      // call's ring and its end.
      (event, attempts, error) => calculateRetryBackoff(error, attempts, isCall(event)),
      (event) => (isCall(event) ? 'calls' : MatrixScheduler.QUEUE_MESSAGES(event)),
    );
    this.session = session;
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

  /** The library asks only to tell queued events from those being sent, and lines show no difference. */
  override getQueueForEvent(): MatrixEvent[] {
    return [];
  }

  stop(): void {
    this.stopped = true;
  }

  private async deliver(event: MatrixEvent, attempt = 1): Promise<ISendEventResponse> {
    if (event.error && event.isEncrypted()) await encryptAnew(this.session, event);
    if (this.stopped) throw new Error('a sessão terminou');
    // Only the answer was lost: the sync has brought the event, which the library refuses to send a second time.
    if (!event.status) return { event_id: event.getId()! };
    try {
      return await this.send(event);
    } catch (error) {
      const wait = this.retryAlgorithm(event, attempt, error as MatrixError);
      if (wait < 0 && event.status) throw error;
      if (wait > 0) await pause(wait);
      return this.deliver(event, attempt + 1);
    }
  }
}

/**
 * Holds every event back until it is known whether to encrypt it, and for whom: plain text must not leak into an
 * encrypted room. Meanwhile it shows as being sent; when that can't be learned, as failed.
 */
export function guardSending(session: ChatSession): void {
  beforeEncryption(session.client, async (event) => {
    await readyToSend(session, event.getRoomId()!);
    await askPartnerBack(session, event);
  });
}

/** Invites a partner who has left the conversation before anything is encrypted that shows there. */
async function askPartnerBack(session: ChatSession, event: MatrixEvent): Promise<void> {
  const room = session.client.getRoom(event.getRoomId())!;
  if (session.partnerLeft(room.roomId) && session.toLine(room, event)) await session.askBack(room.roomId);
}

/**
 * Encrypts what is sent again for those who are there now. The library would send what it encrypted for the first attempt,
 * of which nobody got the key who has joined since, or has a new device.
 */
async function encryptAnew(session: ChatSession, event: MatrixEvent): Promise<void> {
  const { client } = session;
  const room = client.getRoom(event.getRoomId())!;
  const isDirect = () => session.dmMap().has(room.roomId);
  const wasDirect = isDirect();
  await catchUp(client);
  if (event.status) await askPartnerBack(session, event);
  // Whoever pressed saw a conversation of two, in which a third person reads along by now.
  if (event.status && wasDirect && !isDirect()) throw event.error;
  const copy = new MatrixEvent({ type: event.getType(), room_id: room.roomId, content: event.getOriginalContent() });
  await engineOf(client)!.encryptEvent(copy, room);
  // Race: the sync may have brought the event meanwhile.
  if (event.status) event.event.content = copy.getWireContent();
}

/** The Matrix library goes on asking for about a minute where the network is gone and the sync hasn't noticed. */
const DEVICES_MS = 5000;

/** Learns who came during an absence, and with which devices. Without a network it soon gives up. */
async function catchUp(client: MatrixClient): Promise<void> {
  const nextSync = () => new Promise<SyncState>((resolve) => client.once(ClientEvent.Sync, resolve));
  if (client.getSyncState() !== SyncState.Syncing) {
    client.retryImmediately();
    if ((await nextSync()) === SyncState.Catchup) await nextSync();
  }
  if (client.getSyncState() === SyncState.Syncing) await within(DEVICES_MS, askForDevices(engineOf(client)!));
}
