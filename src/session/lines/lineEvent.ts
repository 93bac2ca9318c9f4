import type { MatrixEvent } from 'matrix-js-sdk';
import { DecryptionFailureCode } from 'matrix-js-sdk/lib/crypto-api';
import { isRecord, type Json } from '../../base/json';

/** An immutable snapshot of a room's event, from which its line is made. When the event changes, it gets a new one. */
export interface LineEvent {
  id: string;
  type: string;
  sender: string;
  /** What the sender was called when the event was loaded, for people whom the room no longer shows. */
  senderName: string;
  stateKey?: string;
  ts: number;
  /** As the sender first wrote it: edits are events of their own. */
  content: Json;
  /** The state that the event replaced. */
  before: Json;
  redacted: boolean;
  encrypted?: boolean;
  status: 'sent' | 'pending' | 'failed';
  /** Why it can't be read: not decrypted yet, without its key, or sent before this device had any. */
  locked?: 'opening' | 'keyless' | 'older';
}

const NOTHING: Json = {};
const contentOf = (value: unknown): Json => (isRecord(value) ? value : NOTHING);

const STATUS = new Map<unknown, LineEvent['status']>([
  ['queued', 'pending'],
  ['encrypting', 'pending'],
  ['sending', 'pending'],
  ['not_sent', 'failed'],
]);

const OLDER = new Set<DecryptionFailureCode | null>([
  DecryptionFailureCode.HISTORICAL_MESSAGE_NO_KEY_BACKUP,
  DecryptionFailureCode.HISTORICAL_MESSAGE_BACKUP_UNCONFIGURED,
  DecryptionFailureCode.HISTORICAL_MESSAGE_WORKING_BACKUP,
]);

function lockOf(event: MatrixEvent): LineEvent['locked'] {
  if (!event.isDecryptionFailure()) return event.getType() === 'm.room.encrypted' ? 'opening' : undefined;
  return OLDER.has(event.decryptionFailureReason) ? 'older' : 'keyless';
}

/** `clockAhead` corrects the time of a local echo, which is the device's own. */
export const readEvent = (event: MatrixEvent, clockAhead = 0): LineEvent => ({
  id: event.getId() ?? event.getTxnId() ?? String(event.getTs()),
  type: event.getType(),
  sender: event.getSender() ?? '',
  senderName: event.sender?.rawDisplayName ?? '',
  stateKey: event.getStateKey(),
  ts: event.getTs() + (event.status ? clockAhead : 0),
  content: contentOf(event.getOriginalContent()),
  before: contentOf(event.getUnsigned().prev_content),
  redacted: event.isRedacted(),
  encrypted: event.isEncrypted(),
  status: STATUS.get(event.status) ?? 'sent',
  locked: lockOf(event),
});
