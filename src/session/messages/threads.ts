// Dormant but for `threadRootOf`: threads by event relation (`m.thread`), as other clients send them. The chat's own
// threads are chains of replies.

import { MINUTE } from '../../base/calendar';
import { type Json, record, text } from '../../base/json';
import { counted } from '../../base/strings';

export interface ThreadSummary {
  /** The id of the message that the thread answers. */
  root: string;
  count: number;
  /** When the newest reply was sent. */
  lastTs: number;
}

export function summarizeThreads(
  lines: readonly { id: string; ts: number; threadRoot?: string }[],
): Map<string, ThreadSummary> {
  const threads = new Map<string, ThreadSummary>();
  const seen = new Set<string>();
  for (const { id, ts, threadRoot: root } of lines) {
    if (!root || seen.has(id)) continue;
    seen.add(id);
    const { count, lastTs } = threads.get(root) ?? { count: 0, lastTs: 0 };
    threads.set(root, { root, count: count + 1, lastTs: Math.max(lastTs, ts) });
  }
  return threads;
}

export function threadAgoText(time: number, now: number): string {
  const minutes = Math.max(0, Math.floor((now - time) / MINUTE));
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return 'agora';
  if (hours < 1) return `há ${minutes} min`;
  if (days < 1) return `há ${hours} h`;
  return `há ${counted(days, 'dia')}`;
}

export const threadSummaryText = ({ count, lastTs }: Pick<ThreadSummary, 'count' | 'lastTs'>, now: number): string =>
  `${counted(count, 'resposta')} no fio · última ${threadAgoText(lastTs, now)}`;

const answering = (eventId: string) => ({ 'm.in_reply_to': { event_id: eventId } });

/** A reply in a thread; clients that know no threads show it as an answer to `replied`. */
export const threadReplyContent = (root: string, body: string, replied = root): Json => ({
  msgtype: 'm.text',
  body,
  'm.relates_to': { rel_type: 'm.thread', event_id: root, is_falling_back: true, ...answering(replied) },
});

/** What to send for a reply in a thread, which may show among the other messages as well. */
export function threadSendPlan(root: string, typed: string, alsoInMain: boolean, replied?: string): Json[] {
  const body = typed.trim();
  if (!body) return [];
  const copy = { msgtype: 'm.text', body, 'm.relates_to': answering(root) };
  return [threadReplyContent(root, body, replied), ...(alsoInMain ? [copy] : [])];
}

export function threadRootOf(content: unknown): string | undefined {
  const { rel_type, event_id } = record(record(content)['m.relates_to']);
  return (rel_type === 'm.thread' && text(event_id)) || undefined;
}
