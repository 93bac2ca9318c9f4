import type { WatchReply } from '../api/staff';
import { momentOf } from '../base/calendar';
import { isRecord, type Json, label, list, record, text } from '../base/json';
import { localpart, nickOf } from '../text/nick';

type WatchLine =
  | { kind: 'msg'; who: string; body: string; emote: boolean; edited?: boolean; removed?: boolean }
  | { kind: 'sys'; text: string; reason?: string };

/** An event as the staff read it in a channel that they watch; `edited` is the content of its latest edit. */
export function watchLine(event: unknown, edited?: Json): WatchLine | undefined {
  const { type, sender, state_key, content, unsigned } = record(event);
  const { msgtype, body, membership, topic, reason } = edited ?? record(content);
  const who = localpart(text(sender));
  const sys = (said?: string): WatchLine | undefined =>
    said ? { kind: 'sys', text: said, ...(label(reason) && { reason: label(reason) }) } : undefined;
  if (type === 'm.room.message') {
    const said = { kind: 'msg', who, emote: msgtype === 'm.emote' } as const;
    // Redaction leaves an event without content.
    if (!Object.keys(record(content)).length) return { ...said, body: 'mensagem apagada', removed: true };
    return { ...said, body: shownBody(msgtype, text(body)), ...(edited && { edited: true }) };
  }
  if (type === 'm.room.topic') return sys(`${who} mudou o tópico para: ${label(topic)}`);
  if (type === 'm.room.member') {
    const before = record(record(unsigned).prev_content);
    const name = text(record(content).displayname);
    // A join after a join is a new name or picture.
    if (membership === 'join' && before.membership === 'join')
      return sys(name === text(before.displayname) ? '' : `${who} agora se chama ${nickOf(text(sender), name)}`);
    return sys(memberText(membership, text(state_key) || text(sender), text(sender)));
  }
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

/** The id of the message that an event edits; empty when it is no edit. */
const editedId = (event: Json): string => {
  const { rel_type, event_id } = record(record(event.content)['m.relates_to']);
  return rel_type === 'm.replace' ? text(event_id) : '';
};

/**
 * The rows of a reply's events, the oldest first. Those of `before` that still read the same keep their identity, which
 * spares their redraw.
 */
export function watchRows(events: unknown, before: readonly WatchRow[] = []): WatchRow[] {
  const known = new Map(before.map((row) => [row.id, row]));
  const rows = new Map<string, WatchRow>();
  const all = list(events).map(record).toReversed();
  // The last edit wins, and only the author's own edits count.
  const edits = new Map<string, unknown>();
  const ids = new Set(all.map(({ event_id }) => event_id));
  for (const event of all) {
    const { event_id, sender, content } = event;
    // An edit of a message that is older than the reply stands alone.
    const original = ids.has(editedId(event)) ? editedId(event) : event_id;
    if (editedId(event)) edits.set(`${original} ${sender}`, record(content)['m.new_content']);
  }
  for (const event of all) {
    const { event_id, sender, origin_server_ts } = event;
    const edited = edits.get(`${event_id} ${sender}`);
    const [id, line] = [text(event_id), watchLine(event, isRecord(edited) ? edited : undefined)];
    if (!id || !line || ids.has(editedId(event))) continue;
    const old = known.get(id);
    const isSame = old && JSON.stringify(old.line) === JSON.stringify(line);
    rows.set(id, isSame ? old : { id, ts: momentOf(origin_server_ts) ?? 0, sender: text(sender), line });
  }
  return [...rows.values()];
}
