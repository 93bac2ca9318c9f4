// Dormant: what a mini-app's frame may tell the app around it. No screen runs mini-apps yet.

import { isRecord, type Json, number, oneOf, record, shortText, text } from '../../base/json';
import { cut } from '../../base/strings';
import { APP_CALLS, APP_FREE_CALLS } from '../appPermissions';

export const APP_FRAME_MIN_HEIGHT = 120;
export const APP_FRAME_MAX_HEIGHT = 2400;

const LEVELS = ['log', 'info', 'warn', 'error'] as const;

/** The messages that a mini-app may post from its frame to the host. */
export type AppMessage =
  | { type: 'chat.hello' | 'chat.close' }
  | { type: 'chat.replyPrivate' | 'chat.compose' | 'chat.notify'; text: string }
  | { type: 'chat.resize'; height: number }
  | { type: 'chat.call'; id: number; method: string; args: Json | unknown[] }
  | { type: 'chat.console'; level: (typeof LEVELS)[number]; text: string };

/** Validates a frame's message and truncates its texts; undefined for a message that is refused. */
export function parseAppMessage(value: unknown): AppMessage | undefined {
  const sent = record(value);
  const { type, id, args } = sent;
  const words = text(sent.text);
  switch (type) {
    case 'chat.hello':
    case 'chat.close':
      return { type };
    case 'chat.replyPrivate':
      return words.trim() ? { type, text: shortText(words, 1000) } : undefined;
    case 'chat.compose':
    case 'chat.notify':
      return words.trim() ? { type, text: cut(words, type === 'chat.compose' ? 4000 : 300) } : undefined;
    case 'chat.resize': {
      const height = Math.round(Math.min(Math.max(number(sent.height), APP_FRAME_MIN_HEIGHT), APP_FRAME_MAX_HEIGHT));
      return number(sent.height) > 0 ? { type, height } : undefined;
    }
    case 'chat.call': {
      const method = text(sent.method);
      if (typeof id !== 'number' || !(Object.hasOwn(APP_CALLS, method) || APP_FREE_CALLS.includes(method))) return;
      return { type, id, method, args: isRecord(args) || Array.isArray(args) ? args : {} };
    }
    case 'chat.console':
      if (typeof sent.text === 'string')
        return { type, level: oneOf(LEVELS, sent.level, 'log'), text: cut(words, 2000) };
  }
}
