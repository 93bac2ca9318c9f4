import type { WatchReply } from '../api/staff';
import { momentOf } from '../base/calendar';
import { list, record, text } from '../base/json';
import { localpart } from '../text/nick';

type WatchLine =
  { kind: 'msg'; who: string; body: string; emote: boolean } | { kind: 'sys'; text: string; reason?: string };

/** What the staff read of an event in a channel that they watch. */
export function watchLine(event: unknown): WatchLine | undefined {
  const { type, sender, state_key, content } = record(event);
  const { msgtype, body, membership, topic, reason } = record(content);
  const who = localpart(text(sender));
  const sys = (said?: string): WatchLine | undefined =>
    said ? { kind: 'sys', text: said, ...(text(reason) && { reason: text(reason) }) } : undefined;
  if (type === 'm.room.message')
    return { kind: 'msg', who, body: shownBody(msgtype, text(body)), emote: msgtype === 'm.emote' };
  if (type === 'm.room.topic') return sys(`${who} mudou o tópico para: ${text(topic)}`);
  if (type === 'm.room.member') return sys(memberText(membership, text(state_key) || text(sender), text(sender)));
}

function shownBody(msgtype: unknown, body: string): string {
  if (msgtype === 'm.audio') return '🎤 mensagem de voz';
  if (msgtype === 'm.image') return `📷 ${body || 'foto'}`;
  return msgtype === 'm.file' ? `📎 ${body || 'arquivo'}` : body;
}

function memberText(membership: unknown, subject: string, sender: string): string | undefined {
  const [member, who] = [localpart(subject), localpart(sender)];
  if (membership === 'join') return `${member} entrou`;
  if (membership === 'leave') return subject === sender ? `${member} saiu` : `${member} foi tirado por ${who}`;
  if (membership === 'ban') return `${member} foi bloqueado por ${who}`;
  if (membership === 'invite') return `${member} foi convidado por ${who}`;
}

export const watchRoomName = (room: WatchReply['room'] | undefined, fallback: string): string => {
  const alias = text(room?.canonical_alias);
  return alias ? `#${alias.replace(/^#/, '').split(':')[0]}` : fallback;
};

export interface WatchRow {
  id: string;
  ts: number;
  sender: string;
  line: WatchLine;
}

/** The rows of a reply's events, the oldest first. Those of `before` that still read the same keep their identity. */
export function watchRows(events: unknown, before: readonly WatchRow[] = []): WatchRow[] {
  const known = new Map(before.map((row) => [row.id, row]));
  const rows = new Map<string, WatchRow>();
  for (const event of list(events).toReversed()) {
    const { event_id, sender, origin_server_ts } = record(event);
    const [id, line] = [text(event_id), watchLine(event)];
    if (!id || !line) continue;
    const old = known.get(id);
    const isSame = old && JSON.stringify(old.line) === JSON.stringify(line);
    rows.set(id, isSame ? old : { id, ts: momentOf(origin_server_ts) ?? 0, sender: text(sender), line });
  }
  return [...rows.values()];
}
