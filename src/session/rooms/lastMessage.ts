import type { MatrixEvent } from 'matrix-js-sdk';
import { isRecord, type Json, record, text } from '../../base/json';
import { cut, squeeze } from '../../base/strings';
import { editedPoll, POLL_START, parsePoll } from '../../community/polls';
import { NUDGE_EVENT } from '../../notify/nudge';
import { messageBody, stripReplyFallback } from '../../text/conversation';
import { stripFormat } from '../../text/format';
import { mxidsToNames } from '../../text/names';
import { CALL_EVENT, CONTACT_FIELD, callAction } from '../eventTypes';

const PREVIEW_MAX = 120;

export interface LastMessage {
  event: MatrixEvent;
  content: Json;
}

/** Whether people see an event as something said, which makes a conversation move up. */
export const isMessage = (event: MatrixEvent): boolean => {
  const type = event.getType();
  return (
    type === 'm.room.message' ||
    type === 'm.sticker' ||
    // What was deleted can't be decrypted any more.
    (type === 'm.room.encrypted' && event.isRedacted()) ||
    type === NUDGE_EVENT ||
    type === POLL_START ||
    (type === CALL_EVENT && callAction(record(event.getOriginalContent())) === 'start')
  );
};

/**
 * The newest message among those that `shows` lets through, with its author's last edit. An unencrypted edit of an
 * encrypted message doesn't count: the server could have forged it.
 */
export function lastMessage(events: MatrixEvent[], shows: (event: MatrixEvent) => boolean): LastMessage | undefined {
  const edits = new Map<string, Json>();
  const key = (event: MatrixEvent, id: unknown, encrypted: boolean) => `${event.getSender()} ${id} ${encrypted}`;
  for (let index = events.length - 1; index >= 0; index -= 1) {
    const event = events[index]!;
    if (!isMessage(event) || !shows(event)) continue;
    const content = record(event.getOriginalContent());
    if (!event.isRelation('m.replace')) {
      const edit = event.isRedacted() ? undefined : edits.get(key(event, event.getId(), event.isEncrypted()));
      return { event, content: edit ?? content };
    }
    const next = content['m.new_content'];
    for (const encrypted of [false, event.isEncrypted()]) {
      const edited = key(event, event.relationEventId, encrypted);
      if (isRecord(next) && !edits.has(edited)) edits.set(edited, next);
    }
  }
}

/** What the list of rooms shows of a message. */
export function previewText(
  message: LastMessage,
  mine: boolean,
  nameOf: (userId: string) => string | undefined,
): string {
  const written = () => mxidsToNames(stripFormat(stripReplyFallback(messageBody(message.content))), nameOf);
  return cut(label(message, mine) ?? squeeze(written()), PREVIEW_MAX);
}

/** What messages of these types show in place of their text. */
const LABELS = new Map<unknown, string>([
  ['m.audio', 'Mensagem de voz'],
  ['m.image', '📷 Foto'],
  ['m.sticker', '📷 Foto'],
  ['m.location', '📍 Localização'],
  ['m.key.verification.request', '🔑 pediu para conferir os emojis'],
]);

function label({ event, content }: LastMessage, mine: boolean): string | undefined {
  if (event.isRedacted()) return 'mensagem apagada';
  if (event.isDecryptionFailure()) return '🔒 Mensagem cifrada';
  if (event.getType() === NUDGE_EVENT) return mine ? 'Chamou atenção' : 'Chamou sua atenção';
  if (event.getType() === CALL_EVENT) return content.video ? 'Chamada de vídeo' : 'Chamada de voz';
  if (event.getType() === POLL_START) {
    return `📊 ${parsePoll(editedPoll(record(event.getOriginalContent()), content))?.question ?? 'Enquete'}`;
  }
  if (content.msgtype === 'm.file') return `📎 ${text(content.body) || 'Arquivo'}`;
  return LABELS.get(content.msgtype ?? event.getType()) ?? (content[CONTACT_FIELD] ? '👤 Contato' : undefined);
}
