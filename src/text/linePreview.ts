// Dormant: the last messages of a room as a preview, which no screen shows yet.

import { squeeze } from '../base/strings';
import type { ChatLine } from '../session/records';
import { stripFormat } from './format';

export interface LinePreview {
  sender: string;
  ts: number;
  /** Keeps its format codes. */
  text: string;
}

const shortened = (text: string, max: number): string =>
  text.length > max ? `${text.slice(0, max - 1).replace(/\x03\d{0,2},?\d{0,2}$/, '')}…` : text;

/** The last things that people said, the oldest first. */
export const previewLines = (lines: readonly ChatLine[], max = 3, maxLength = 240): LinePreview[] => {
  const previews: LinePreview[] = [];
  for (let at = lines.length - 1; at >= 0 && previews.length < max; at -= 1) {
    const { kind, removed, undecryptable, body, senderName, ts } = lines[at]!;
    const text = squeeze(body);
    const said = (kind === 'text' || kind === 'emote') && !removed && !undecryptable && stripFormat(text).trim();
    if (said) previews.unshift({ sender: senderName, ts, text: shortened(text, maxLength) });
  }
  return previews;
};
