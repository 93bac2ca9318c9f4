/*
 * Reads and writes three state events of a channel: its TV, its radio and its programme. The
 * readers go through read, which parses the content and memoizes the result, while the setters
 * hand theirs to the session's writeState. The permission questions share canSet. The setters
 * don't ask it themselves, so a caller who wants to know beforehand must.
 */
import type { Json } from '../../base/json';
import { GRADE_EVENT, type GradeProgram, parseGrade } from '../../calls/programme';
import { parseRadioState, RADIO_EVENT, type RadioState } from '../../calls/radio';
import { parseTvState, TV_EVENT, type TvState } from '../../calls/tv';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { aliasOf, stateContent } from '../rooms/roomState';

/** What a channel's TV and radio show, and when. Dormant: no screen shows them; only the timeline tells of changes. */
export const broadcasts = members({
  tvSource(roomId: string): TvState | null {
    return read(this, roomId, TV_EVENT, parseTvState);
  },

  canSetTv(roomId: string): boolean {
    return canSet(this, roomId, TV_EVENT);
  },

  // Null or nothing switches the TV off by writing an empty object, which parseTvState then has to
  // interpret.
  async setTvSource(roomId: string, state?: TvState | null): Promise<void> {
    await this.writeState(roomId, TV_EVENT, state ?? {});
  },

  radioSource(roomId: string): RadioState | null {
    return read(this, roomId, RADIO_EVENT, parseRadioState);
  },

  canSetRadio(roomId: string): boolean {
    return canSet(this, roomId, RADIO_EVENT);
  },

  async setRadioSource(roomId: string, state?: RadioState | null): Promise<void> {
    await this.writeState(roomId, RADIO_EVENT, state ?? {});
  },

  programacao(roomId: string): GradeProgram[] {
    return read(this, roomId, GRADE_EVENT, parseGrade);
  },

  canSetProgramacao(roomId: string): boolean {
    return canSet(this, roomId, GRADE_EVENT);
  },

  async setProgramacao(roomId: string, programs: GradeProgram[]): Promise<void> {
    await this.writeState(roomId, GRADE_EVENT, { programs });
  },
});

/**
 * The event type is part of the key, so the three kinds don't overwrite each other in one room.
 */
const read = <T>(session: ChatSession, roomId: string, type: string, parse: (content: Json) => T): T =>
  session.memo(`${type}:${roomId}`, () => parse(stateContent(session.client.getRoom(roomId), type)), `state:${roomId}`);

/**
 * False for an unknown room or one without an alias, even for an oper. An oper then skips the
 * room's power levels; others need the level for this event type.
 */
function canSet({ client, userId, oper }: ChatSession, roomId: string, type: string): boolean {
  const room = client.getRoom(roomId);
  return !!room && !!aliasOf(room) && (oper || room.currentState.maySendStateEvent(type, userId));
}
