import { asText, parseJson, record } from '../base/json';
import { cut, tooLong, units } from '../base/strings';

export const LIVE_CHAT_TOPIC = 'vorla.live.chat';

const TEXT_MAX = 500;

/** One line of a live's chat. Only `from` tells who wrote it: the media server authenticates it, unlike `name`. */
export interface LiveChatMessage {
  id: string;
  from: string;
  name: string;
  text: string;
  at: number;
}

/** Says by how much a line is too long: the receivers would truncate it. */
export const liveChatExcess = (text: string): string => tooLong(text, TEXT_MAX, units);

export const liveChatEncode = ({ id, name, text, at }: Omit<LiveChatMessage, 'from'>): Uint8Array<ArrayBuffer> =>
  new TextEncoder().encode(JSON.stringify({ id, name, text, at }));

export function liveChatDecode(from: string, bytes: Uint8Array, now = Date.now()): LiveChatMessage | null {
  const { id, name, text, at } = record(parseJson(new TextDecoder().decode(bytes)));
  if (typeof id !== 'string' || typeof text !== 'string' || !text.trim()) return null;
  return { id, from, name: cut(asText(name ?? from), 64), text: cut(text, TEXT_MAX), at: Number(asText(at)) || now };
}
