import type { Json } from '../../base/json';
import { cut, squeeze } from '../../base/strings';
import { isServiceAccount } from '../people/accounts';
import type { ChatLine } from '../records';
import type { LineEvent } from './lineEvent';

/**
 * What a line depends on besides its event. All but `me` are functions with comparable results, so that `remembered`
 * can track which of them a line has used, and keep the line as long as they stay the same.
 */
export interface LineRoom {
  /** The user's id. */
  readonly me: string;
  /** The nick of somebody; `fallback` is the display name for those whom the room doesn't show. */
  nick(userId: string, fallback?: string): string;
  /** The power level that gives somebody a role. */
  level(userId: string): number;
  /** "#sala", empty outside channels. */
  channel(): string;
  isDirect(): boolean;
  isEncrypted(): boolean;
  createdAt(): number;
  showsForum(): boolean;
  isBot(userId: string): boolean;
  isAppBot(userId: string): boolean;
  isInvisible(userId: string): boolean;
  /** Whether the user blocked an account, or somebody of a partner network. */
  hasBlocked(personId: string): boolean;
  /** The nick of the other person in a conversation of two. */
  partner(): string;
  /** An event that is loaded. */
  event(id: string): LineEvent | undefined;
  /** What to call another room. */
  place(roomId: string): string;
  /** When something starts, seen from today. */
  startText(starts: number): string;
}

/** What a line shows; the rest comes from its event. */
export type Shown = Pick<ChatLine, 'kind' | 'body'> & Partial<ChatLine>;

/** Makes the line of an event, or nothing. */
export type LineRule = (event: LineEvent, room: LineRoom) => Shown | null;

export const change = (body: string, more?: Partial<ChatLine>): Shown => ({ kind: 'mode', body, ...more });

const CLIP_MAX = 140;

/** The beginning of a text, on one line. */
export function clipped(text: string): string {
  const line = squeeze(text);
  return line.length > CLIP_MAX ? `${cut(line, CLIP_MAX - 1)}…` : line;
}

export const isEmpty = (content: Json): boolean => Object.keys(content).length === 0;

/** Whether a person changed something in a channel, and not the network's services. */
export const byPeopleInChannel = ({ sender }: LineEvent, room: LineRoom): boolean =>
  !!room.channel() && !isServiceAccount(sender, room.me);
