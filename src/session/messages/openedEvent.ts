import { type IEvent, type MatrixClient, MatrixEvent } from 'matrix-js-sdk';
import { isMissing } from '../rooms/joining';

/** An event that was fetched outside the sync, decrypted where this device has its key. */
export async function openedEvent(client: MatrixClient, given: Partial<IEvent>): Promise<MatrixEvent> {
  const event = new MatrixEvent(given);
  await client.decryptEventIfNeeded(event);
  return event;
}

/** One event of a room, decrypted where possible; null when there is none that the user may see. */
export async function fetchEvent(client: MatrixClient, roomId: string, eventId: string): Promise<MatrixEvent | null> {
  const given = await client.fetchRoomEvent(roomId, eventId).catch((error) => {
    if (isMissing(error)) return null;
    throw error;
  });
  return given && openedEvent(client, given);
}
