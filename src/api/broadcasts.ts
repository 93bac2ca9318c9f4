/*
 * Describes requests for a source's highlights and a room's radio: what plays, who listens and
 * which songs are asked for.
 */
import { del, get, list, path, post, request } from './operation';

/** A channel's TV and radio. Dormant: no screen plays them yet. */
export const broadcasts = {
  tvHighlights: (source: string) => get(path`/v1/tv/youtube/${source}/highlights`, list<unknown>('highlights')),
  radioNow: (mount: string) => get(path`/v1/radio/now?mount=${mount}`),
  radioState: (room: string) => get(path`/v1/rooms/${room}/radio`),
  // POST marks the user as listening, DELETE ends it, at the same address.
  radioListening: (room: string, on: boolean) =>
    request(on ? 'POST' : 'DELETE', path`/v1/rooms/${room}/radio/listening`),
  radioRequest: (room: string, title: string) => post(path`/v1/rooms/${room}/radio/requests`, { title }),
  radioRequestRemove: (room: string, song: number) => del(path`/v1/rooms/${room}/radio/requests/${song}`),
};
