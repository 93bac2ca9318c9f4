import { oneOf, record, text } from '../base/json';
import { cut } from '../base/strings';

/** What an AI agent asks the staff to allow, sent with its message. */
export interface ApprovalRequest {
  id: number;
  action: 'kick' | 'remove' | 'ban';
  /** A user id, a nick or a message. */
  target: string;
}

export const APPROVAL_FIELD = 'net.brevantis.approval';

const TARGET_MAX = 200;

/** Reads the request in a message content; null when it holds no whole one. */
export const parseApproval = (content: unknown): ApprovalRequest | null => {
  const approval = record(record(content)[APPROVAL_FIELD]);
  const id = Number.isInteger(approval.id) ? (approval.id as number) : 0;
  const action = oneOf(['kick', 'remove', 'ban'], approval.action, null);
  const target = cut(text(approval.target), TARGET_MAX);
  return id > 0 && action && target ? { id, action, target } : null;
};
