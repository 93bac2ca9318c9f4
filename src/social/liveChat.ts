import { asText, parseJson, record } from '../base/json';
import { cut } from '../base/strings';

export const LIVE_CHAT_TOPIC = 'vorla.live.chat';

/** One line of a live's chat. Only `from`, which the media server vouches for, tells who wrote it. */
export interface LiveChatMessage {
  id: string;
  from: string;
  name: string;
  text: string;
  at: number;
}

export const liveChatEncode = ({ id, name, text, at }: Omit<LiveChatMessage, 'from'>): Uint8Array<ArrayBuffer> =>
  new TextEncoder().encode(JSON.stringify({ id, name, text, at }));

export function liveChatDecode(from: string, bytes: Uint8Array, now = Date.now()): LiveChatMessage | null {
  const { id, name, text, at } = record(parseJson(new TextDecoder().decode(bytes)));
  if (typeof id !== 'string' || typeof text !== 'string' || !text.trim()) return null;
  return { id, from, name: cut(asText(name ?? from), 64), text: cut(text, 500), at: Number(asText(at)) || now };
}
