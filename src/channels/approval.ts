import { oneOf, record, text } from '../base/json';
import { cut } from '../base/strings';
import { OPERATOR } from '../text/levels';
import { localpart } from '../text/nick';

/** What an AI agent asks the staff to allow, sent with its message. */
export interface ApprovalRequest {
  id: number;
  action: 'kick' | 'remove' | 'ban';
  /** A user id, a nick or a message. */
  target: string;
}

export const APPROVAL_FIELD = 'net.brevantis.approval';

const TARGET_MAX = 200;

/** Parses the request in a message's content; null when it is missing or malformed. */
export const parseApproval = (content: unknown): ApprovalRequest | null => {
  const approval = record(record(content)[APPROVAL_FIELD]);
  const id = Number.isInteger(approval.id) ? (approval.id as number) : 0;
  const action = oneOf(['kick', 'remove', 'ban'], approval.action, null);
  const target = cut(text(approval.target), TARGET_MAX);
  return id > 0 && action && target ? { id, action, target } : null;
};

/** Dormant, like all that follows: no screen lets the staff answer an agent's request yet. */
export const APPROVAL_STATUS_LABEL = {
  pending: 'Aguardando',
  approved: 'Aprovado',
  denied: 'Recusado',
  expired: 'Expirou',
} as const;

/** "tirar ana do canal" */
export function approvalWhat(action: string, target: string, name?: string): string {
  const person = name || localpart(target);
  if (action === 'kick') return `tirar ${person} do canal`;
  return action === 'ban' ? `bloquear ${person}` : 'apagar uma mensagem';
}

export const canDecideApproval = (level: number): boolean => level >= OPERATOR;
