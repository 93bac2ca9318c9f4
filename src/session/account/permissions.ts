import type { Restrictions } from '../../api/account';
import type { FriendState } from '../../people/search';

export type Permission = { ok: true } | { ok: false; reason: string };

/** What the network's staff no longer let the account send. */
export type AccountRestrictions = Pick<Restrictions, 'media' | 'links' | 'reason'>;

const refuse = (reason: string): Permission => ({ ok: false, reason });

const blocked = (what: string, { reason }: AccountRestrictions): Permission =>
  refuse([`envio de ${what} bloqueado pela equipe`, reason].filter(Boolean).join(': '));

/** Media of every kind: files and recordings too. */
export const canSendMedia = (restrictions: AccountRestrictions | null): Permission =>
  restrictions?.media ? blocked('mídia', restrictions) : { ok: true };

/**
 * The parts of a name have a longest length (63 characters for a DNS label), so that a long text without blanks causes
 * no catastrophic backtracking (ReDoS).
 */
const LINK =
  /\b(?:(?:[a-z][a-z\d+.-]{1,15}:\/\/|mailto:)\S+|www\.[^\s.]+\.\S+|(?:[a-z\d-]{1,63}\.){1,9}(?:com|net|org|io|app|dev|br|gov|edu|me|co|ly|gg|tv|xyz|info|site|online|link|ru|de|uk|pt|ar)(?:\/\S+)?\b)/gi;

/** Dormant: a refusal doesn't name the links that it is about. */
export const extractLinks = (text: string): string[] => text.match(LINK) ?? [];

export const containsLink = (text: string): boolean => text.search(LINK) >= 0;

export const canSendLinks = (restrictions: AccountRestrictions | null, text?: string): Permission =>
  !restrictions?.links || (text !== undefined && !containsLink(text)) ? { ok: true } : blocked('links', restrictions);

/** Only friends talk in private. */
export function canOpenDm({ friend, self }: { friend: FriendState | boolean; self: boolean }): Permission {
  if (self) return refuse('você não pode abrir conversa privada consigo mesmo');
  if (friend === true || friend === 'friends') return { ok: true };
  if (friend === 'outgoing') {
    return refuse('pedido de amizade enviado; aguarde a pessoa aceitar para conversar em privado');
  }
  return refuse(
    friend === 'incoming'
      ? 'aceite o pedido de amizade desta pessoa para conversar em privado'
      : 'envie um pedido de amizade primeiro',
  );
}
