import { list, path, poll, post, query } from './operation';

/** Calls and voice sessions on the media server. */
export const calls = {
  /** `session` names a voice session; without it the token is for the room's call. */
  callToken: (room: string, session?: string) => post<CallAccess>(path`/v1/calls/${room}/token` + query({ session })),
  callSessions: (room: string) => poll(path`/v1/calls/${room}/sessions`, list<VoiceSession>('sessions')),
  callParticipants: (room: string) => poll(path`/v1/calls/${room}`, list<CallPerson>('participants')),
};

export interface CallAccess {
  token: string;
  video_only?: boolean;
  no_video?: boolean;
  no_mic?: boolean;
}

export interface CallPerson {
  id: string;
  name: string;
}

export interface VoiceSession {
  name: string;
  participants: CallPerson[];
  started?: number;
}
