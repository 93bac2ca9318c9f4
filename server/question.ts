import type { Json } from '../src/base/json';

/**
 * What the homeserver asks the product before a room takes an event that the room's own rules allow: may this account
 * join, invite or write here? Leaving, kicking, banning, deleting and a member's new name or picture are not asked.
 * Free text in any of these, such as a reason, is asked about as writing, and stripped where that is refused.
 */
export interface Question {
  /** "write" is any other event: plain or encrypted, state or not; a delayed one when it is scheduled, and again when its time has come. */
  act: 'join' | 'invite' | 'write';
  userId: string;
  /** The device that sent it; absent for state events and delayed ones. */
  device?: string;
  roomId: string;
  /** Whom an invitation is for. */
  invited?: string;
  /** When the account was invited, where it joins by an invitation. */
  invitedAt?: number;
  event: { type: string; content: Json; state_key?: string };
  /** Who is in the room or invited to it. */
  members(): string[];
  /** The rooms that the account and this other one are both in. */
  roomsWith(other: string): string[];
  /** The content of one of the room's state events; empty where there is none. */
  state(type: string, stateKey?: string): Json;
}

/** The text of the refusal, as the user will read it; undefined allows the event. */
export type Answer = string | undefined;
