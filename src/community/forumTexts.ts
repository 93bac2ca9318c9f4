/*
 * Words the forum's times, channel names and empty lists in Portuguese. Times of today are worded
 * here, and earlier days are left to shortWhen.
 */
import { daysAhead, MINUTE } from '../base/calendar';
import { hhmm, shortWhen } from '../base/dates';
import type { ChatSession } from '../session/ChatSession';

/** "agora", "há 5 min", "há 3 h", "ontem", "03/11" */
export function agoText(ts: number, now = Date.now()): string {
  // Rounding turns 30 seconds into one minute. A time in the future comes out negative and reads
  // "agora".
  const minutes = Math.round((now - ts) / MINUTE);
  if (minutes < 1) return 'agora';
  if (minutes < 60) return `há ${minutes} min`;
  // The calendar day decides, not 24 hours: at 01:00, a post from 23:00 gets its text from
  // shortWhen. Floor keeps 119 minutes at "há 1 h".
  return daysAhead(ts, now) === 0 ? `há ${Math.floor(minutes / 60)} h` : shortWhen(ts, now);
}

/** "hoje 14:05", "ontem 09:30", "03/11 18:00" */
export const dayTime = (ts: number, now = Date.now()): string =>
  `${daysAhead(ts, now) >= 0 ? 'hoje' : shortWhen(ts, now)} ${hhmm(ts)}`;

/** "#geral"; empty for a room that is not in the list. */
export function channelName(session: Pick<ChatSession, 'room'>, roomId: string): string {
  const room = session.room(roomId);
  return room ? `${room.kind === 'channel' ? '#' : ''}${room.name}` : '';
}

export type ForumViewName = 'recentes' | 'sem-resposta' | 'resolvidos';

export function noTopicsText(view: ForumViewName, hasCategory: boolean, mayPost: boolean): string {
  if (view === 'sem-resposta') return 'Todo tópico já tem resposta.';
  if (view === 'resolvidos') return 'Nenhum tópico resolvido ainda.';
  if (hasCategory) return 'Nenhum tópico nesta categoria.';
  return mayPost ? 'Nenhum tópico ainda. Toque em + para abrir o primeiro.' : 'Nenhum tópico ainda.';
}
