/*
 * Prepares what is sent with a report, above all the lines around a message from an encrypted
 * room. `reportContextLines` keeps what may go, `contextAround` cuts the window and numbers it
 * from the reported line, and `chosenContext` applies the reporter's choice. `buildReport` takes
 * the resulting lines, has them signed and puts the request together; it adds no context for
 * channels, users or rooms that aren't encrypted.
 */
import type { ContextLine, ReportRequest, SignedContext } from '../api/safety';
import { parseJson, record, text } from '../base/json';
import { cut } from '../base/strings';
import type { ChatSession } from '../session/ChatSession';
import type { ChatLine } from '../session/records';
import type { ReportTarget } from './reports';

/** How many lines on each side of a reported message go with it. */
export const REPORT_CONTEXT = 10;
export const REPORT_BODY_MAX = 2000;

export type ReportLine = Pick<ChatLine, 'id' | 'sender' | 'ts' | 'body'>;

const SAID = ['text', 'emote', 'notice', 'image', 'file', 'audio'];

/** The lines that may go with a report: said by people, delivered (no local echo) and readable on this device. */
export const reportContextLines = (lines: readonly ChatLine[]): ReportLine[] =>
  lines
    .filter(({ kind, id }) => SAID.includes(kind) && !/^(~|local:)/.test(id))
    .filter(({ removed, undecryptable, pending, failed }) => !(removed || undecryptable || pending || failed))
    .map(({ id, sender, ts, kind, body }) => ({
      id,
      sender,
      ts,
      body: kind === 'audio' ? '🎤 mensagem de voz' : body,
    }));

export function contextAround(lines: readonly ReportLine[], eventId: string, n = REPORT_CONTEXT): ContextLine[] {
  // Empties go first, so that the window and the offsets count only lines that can be sent.
  const usable = lines.filter(({ id, body }) => id && body);
  const reported = usable.findIndex(({ id }) => id === eventId);
  // A reported line that was filtered out or isn't loaded gives no context at all, not a window
  // around a guess.
  if (reported < 0) return [];
  // Near the start the window is just shorter: with the reported line at index 3 and `n` 10, the
  // offsets run from -3 up to 10.
  const first = Math.max(0, reported - n);
  return usable.slice(first, reported + n + 1).map(({ id, sender, ts, body }, index) => ({
    event_id: id,
    sender,
    ts,
    body: cut(body, REPORT_BODY_MAX),
    offset: first + index - reported,
  }));
}

export const decryptedContext = (session: ChatSession, roomId: string, eventId: string): ContextLine[] =>
  contextAround(reportContextLines(session.timeline(roomId)), eventId);

/** The lines without those that the reporter left out; the reported line always goes. */
export const chosenContext = (lines: readonly ContextLine[], excluded: ReadonlySet<string>): ContextLine[] =>
  lines.filter(({ offset, event_id }) => offset === 0 || !excluded.has(event_id));

/**
 * Lists the fields one by one, so that extra ones never slip into the signed text. Room, event and
 * reporter are part of it, which ties the signature to this one report. The string itself is sent
 * as `signed`: building it again could give another `at` and no longer match.
 */
export const signedContextPayload = (
  roomId: string,
  eventId: string,
  reporter: string,
  lines: readonly ContextLine[],
  at = Date.now(),
): string =>
  JSON.stringify({
    room_id: roomId,
    event_id: eventId,
    reporter,
    lines: lines.map(({ event_id, sender, ts, body, offset }) => ({ event_id, sender, ts, body, offset })),
    at,
  });

/** Signs the payload with this device's Ed25519 key; null where the encryption engine can't sign. */
export async function signContext(
  { client, e2ee, userId }: ChatSession,
  payload: string,
): Promise<SignedContext | null> {
  const deviceId = client.getDeviceId() ?? '';
  // A failed signing turns into an empty text instead of an error, so that the report can still go
  // out without a signature.
  const signatures = record(parseJson(await e2ee.sign(payload).catch(() => '')));
  // Signatures are nested by user and then by key name, as in { userId: { "ed25519:DEVICE": "…" }
  // }.
  const signature = text(record(signatures[userId])[`ed25519:${deviceId}`]);
  return signature ? { device_id: deviceId, signed: payload, signature } : null;
}

export async function buildReport(
  session: ChatSession,
  target: ReportTarget,
  reason: string,
  details: string,
  context: ContextLine[],
): Promise<ReportRequest> {
  // Empty details are left out of the request altogether.
  const why = { reason, ...(details && { details }) };
  if (target.kind === 'channel') return { ...why, kind: 'channel', room_id: target.roomId };
  if (target.kind === 'user')
    return { ...why, kind: 'user', user_id: target.userId, ...(target.roomId && { room_id: target.roomId }) };
  const { roomId, eventId, userId } = target;
  const report: ReportRequest = { ...why, kind: 'message', room_id: roomId, event_id: eventId, user_id: userId };
  // A room the session doesn't know counts as not encrypted, so its report goes without context.
  if (!session.room(roomId)?.encrypted || !context.length) return report;
  const signed = await signContext(session, signedContextPayload(roomId, eventId, session.userId, context));
  // `context` must be the same lines that were signed above. Without a signature they are still
  // sent, only without `signed_context`.
  return { ...report, context, ...(signed && { signed_context: signed }) };
}
