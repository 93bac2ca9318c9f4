import type { ChatLine } from '../session/records';
import { isSys } from './timelineRows';

/** What people do with one line, in the order of its sheet. */
const ACTIONS = ['reply', 'copy', 'remind', 'thread', 'person', 'report', 'block', 'resend', 'remove'] as const;

export type LineAction = (typeof ACTIONS)[number];

/**
 * Whether the homeserver has the line, so that other events can refer to it: not a local echo, nor the app's own
 * notices.
 */
export const isSent = ({ id, pending }: ChatLine): boolean => !pending && !/^(local:|~)/.test(id);

interface Circumstances {
  isOwn: boolean;
  /** The user blocked the author. */
  isBlocked: boolean;
  canRemove: boolean;
}

export function lineActions(line: ChatLine, { isOwn, isBlocked, canRemove }: Circumstances): LineAction[] {
  const sent = isSent(line);
  const isThere = sent && !line.removed;
  const offered: Record<LineAction, boolean> = {
    reply: isThere,
    copy: !line.removed && !line.media && !!line.body,
    remind: isThere,
    thread: sent,
    person: !isOwn,
    report: sent && !isOwn && !isSys(line),
    block: sent && !isOwn && !isBlocked,
    resend: line.failed,
    remove: canRemove,
  };
  return ACTIONS.filter((action) => offered[action]);
}
