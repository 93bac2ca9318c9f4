// Data messages between the participants of a call: raised hands and reactions.

import { oneOf, parseJson, record } from '../base/json';

export const CALL_SIGNAL_TOPIC = 'net.brevantis.call';
export const CALL_REACTIONS = ['👍', '👏', '😂', '❤️', '🎉', '😮', '🔥'];
export const REACTION_MS = 4000;
export const REACTION_MAX = 12;
/** Rate limit for each sender. */
export const REACTION_RATE = { max: 4, windowMs: 2000 };
/**
 * Counted in bytes of the encoded message, where an emoji takes several.
 */
export const SIGNAL_MAX_BYTES = 256;

export type CallSignal = { t: 'hand'; up: boolean } | { t: 'react'; e: string };

export interface CallReaction {
  id: number;
  from: string;
  emoji: string;
  at: number;
}

export interface SignalState {
  /** When each raised hand went up, by participant. */
  hands: Record<string, number>;
  reactions: CallReaction[];
}

export const NO_SIGNALS: SignalState = { hands: {}, reactions: [] };

/**
 * Builds the object anew from the known fields, so other properties of the object passed in aren't
 * sent.
 */
export const encodeSignal = (signal: CallSignal) =>
  new TextEncoder().encode(
    JSON.stringify(signal.t === 'hand' ? { t: 'hand', up: signal.up } : { t: 'react', e: signal.e }),
  );

export function decodeSignal(payload: Uint8Array): CallSignal | null {
  // Checked first, so an oversized payload is neither decoded nor parsed.
  if (payload.length > SIGNAL_MAX_BYTES) return null;
  const json = new TextDecoder().decode(payload);
  // Detects invalid UTF-8 by the replacement character: not every phone's decoder has the option `fatal`.
  if (json.includes('\ufffd')) return null;
  const { t, up, e } = record(parseJson(json));
  // The type must match exactly: `up: 1` is refused. Fields not named here are dropped.
  if (t === 'hand' && typeof up === 'boolean') return { t, up };
  // Only the listed reactions pass, so a sender can't put other text on the screen.
  const emoji = oneOf(CALL_REACTIONS, e, null);
  return t === 'react' && emoji ? { t, e: emoji } : null;
}

/**
 * Returns the same array when nothing has expired, so a caller can tell by identity whether to
 * update. A reaction exactly 4000 ms old is expired.
 */
export const pruneReactions = (reactions: CallReaction[], now: number): CallReaction[] => {
  const live = reactions.filter(({ at }) => now - at < REACTION_MS);
  return live.length < reactions.length ? live : reactions;
};

/**
 * Looks at own keys only; with `in`, a participant called `constructor` would seem to have a hand
 * up.
 */
export const hasHandUp = ({ hands }: SignalState, identity: string): boolean => Object.hasOwn(hands, identity);

export function dropPerson(state: SignalState, identity: string): SignalState {
  if (!hasHandUp(state, identity)) return state;
  // Copies the other hands instead of deleting from the old state. The person's reactions stay
  // until they expire.
  const { [identity]: _, ...hands } = state.hands;
  return { ...state, hands };
}

/**
 * Shared by all states of the module, so two reactions with the same emoji and time still differ
 * by id.
 */
let lastReactionId = 0;

/** Returns the same state when the signal changes nothing or exceeds the rate limit. */
export function applySignal(state: SignalState, from: string, signal: CallSignal, at: number): SignalState {
  if (signal.t === 'hand') {
    if (!signal.up) return dropPerson(state, from);
    // Raising a hand again keeps the first time, and with it the place in the order.
    return hasHandUp(state, from) ? state : { ...state, hands: { ...state.hands, [from]: at } };
  }
  const live = pruneReactions(state.reactions, at);
  // Counts this sender alone. With reactions at 0, 1, 2 and 3, a fifth is refused at 1999 and
  // accepted at 2000, when the first leaves the window.
  const recent = live.filter((reaction) => reaction.from === from && at - reaction.at < REACTION_RATE.windowMs);
  // Returns the state as it came, without the pruning done above, so that its identity tells that
  // nothing changed.
  if (recent.length >= REACTION_RATE.max) return state;
  const reaction = { id: ++lastReactionId, from, emoji: signal.e, at };
  // New reactions go to the end, so the cut drops the oldest when there are more than twelve.
  return { ...state, reactions: [...live, reaction].slice(-REACTION_MAX) };
}

/**
 * Equal times give a difference of 0, and the names decide, so the order doesn't depend on which
 * signal was applied first.
 */
export const handOrder = (hands: SignalState['hands']): string[] =>
  Object.keys(hands).sort((a, b) => hands[a]! - hands[b]! || a.localeCompare(b));
