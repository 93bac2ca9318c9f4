import { DAY, HOUR, MINUTE, timeLeft } from '../base/calendar';
import { parseJson, record } from '../base/json';
import { counted } from '../base/strings';

/** An invite link of a channel as the product API sends it. */
export interface InviteLink {
  code: string;
  /** When absent, `inviteLinkUrl` gives it. */
  url?: string;
  created: number;
  /** Absent when it never expires. */
  expires?: number;
  /** Absent for no limit. */
  max_uses?: number;
  uses: number;
  created_by_name?: string;
}

/** Limits of a new link: its lifetime in seconds and its number of uses, each absent for no limit. */
export interface InviteLinkOptions {
  expires_in?: number;
  max_uses?: number;
}

export type InviteState = 'valid' | 'expired' | 'revoked' | 'used_up' | 'not_found';

/**
 * The reason field of a Matrix invitation that came from an invite link. The link's own sheet accepts such an
 * invitation, so it is not listed as a request to answer.
 */
export const BY_LINK = 'Convite por link';

export const INVITE_CODE_RE = /^[A-Za-z0-9]{6,16}$/;

/** The public site whose "/c/" pages are invites; a browser build is served from it. */
export const INVITE_WEB_BASE: string =
  process.env.EXPO_PUBLIC_SITE || globalThis.location?.origin || 'http://localhost:4100';

export const INVITE_EXPIRY_OPTIONS: readonly { label: string; seconds?: number }[] = [
  { label: '30 minutos', seconds: 1800 },
  { label: '1 hora', seconds: 3600 },
  { label: '6 horas', seconds: 21_600 },
  { label: '12 horas', seconds: 43_200 },
  { label: '1 dia', seconds: 86_400 },
  { label: '7 dias', seconds: 604_800 },
  { label: 'Nunca' },
];

export const INVITE_USES_OPTIONS: readonly { label: string; uses?: number }[] = [
  { label: 'Sem limite' },
  { label: '1 uso', uses: 1 },
  { label: '5 usos', uses: 5 },
  { label: '10 usos', uses: 10 },
  { label: '25 usos', uses: 25 },
  { label: '50 usos', uses: 50 },
  { label: '100 usos', uses: 100 },
];

export const INVITE_DEFAULT: InviteLinkOptions = { expires_in: 604_800 };

export const inviteLinkUrl = (code: string, base = INVITE_WEB_BASE): string => `${base.replace(/\/+$/, '')}/c/${code}`;

/** "/c/code", after any web site or "scheme:/", and before a query or fragment. */
const ADDRESS = /^(?:(?:https?:\/\/)?[a-z0-9.-]+(?::[0-9]+)?|[a-z][a-z0-9+.-]*:\/)?\/c\/([a-z0-9]+)\/?(?:[?#].*)?$/is;

const codeInAddress = (address: string): string | null => {
  const code = ADDRESS.exec(address)?.[1] ?? '';
  return INVITE_CODE_RE.test(code) ? code : null;
};

/** The code in what somebody typed or pasted: the code alone or an invite address. */
export const inviteCodeFrom = (typed: string): string | null => {
  const text = typed.trim();
  return INVITE_CODE_RE.test(text) ? text : codeInAddress(text);
};

/** The code in an address that the app was opened with. */
export const inviteCodeFromUrl = (url: string | null): string | null =>
  url && /\/c\/[A-Za-z0-9]/.test(url) ? inviteCodeFrom(url) : null;

/** The code in "/join" followed by an invite address. Dormant: the command takes no such address yet. */
export const joinInviteCode = (typed: string): string | null => {
  const address = /^\/j(?:oin)?\s+(\S+)$/i.exec(typed.trim())?.[1];
  return address ? codeInAddress(address) : null;
};

export const inviteLinkState = (
  { expires, max_uses, uses }: InviteLink,
  now = Date.now(),
): 'valid' | 'expired' | 'used_up' => {
  if (expires !== undefined && expires <= now) return 'expired';
  return max_uses === undefined || uses < max_uses ? 'valid' : 'used_up';
};

/** Rounds, where `timeLeft` truncates: a link that was just made for 7 days has a few milliseconds less left. */
const lifeLeft = (ms: number): string => timeLeft(ms + (ms < DAY ? MINUTE : HOUR) / 2);

/** "expira em 7 dias · 3 de 10 usos" */
export const describeInviteLink = (link: InviteLink, now = Date.now()): string => {
  const { expires, max_uses, uses } = link;
  const end = expires === undefined ? 'não expira' : `expira em ${lifeLeft(expires - now)}`;
  const used = max_uses === undefined ? counted(uses, 'uso') : `${uses} de ${counted(max_uses, 'uso')}`;
  return `${inviteLinkState(link, now) === 'expired' ? 'expirado' : end} · ${used}`;
};

const STATE_TEXT = new Map<string, string>([
  ['valid', ''],
  ['expired', 'Este convite expirou. Peça um link novo a quem te convidou.'],
  ['revoked', 'Este convite foi desativado por quem cuida do canal.'],
  ['used_up', 'Este convite já foi usado o número máximo de vezes.'],
  ['not_found', 'Convite não encontrado. Confira o link.'],
]);

export const inviteStateText = (state: string): string | undefined => STATE_TEXT.get(state);

/** "#name" of the channel that an invite leads to, as far as its preview tells. */
export const inviteChannelLabel = (preview?: { alias?: string; name?: string }): string => {
  const [name] = (preview?.alias || preview?.name || '').replace(/^#/, '').split(':');
  return name ? `#${name}` : 'o canal';
};

/** Whether the options differ from those that the link was made with. */
export const inviteOptionsDiffer = (link: InviteLink | undefined, { expires_in, max_uses }: InviteLinkOptions) => {
  if (!link || link.max_uses !== max_uses) return true;
  if (link.expires === undefined || expires_in === undefined) return link.expires !== expires_in;
  return Math.abs(link.expires - link.created - expires_in * 1000) >= MINUTE;
};

/** Where a device keeps an invite while its user signs in. */
export const PENDING_INVITE_KEY = 'bv.pendingInvite';
export const PENDING_INVITE_TTL_MS = DAY;

export const encodePendingInvite = (code: string, at = Date.now()): string => JSON.stringify({ code, at });

/** The pending code unless it has expired; allows for a minute of clock skew. */
export const decodePendingInvite = (stored: string | null, now = Date.now()): string | null => {
  const { code, at } = record(parseJson(stored ?? ''));
  if (typeof code !== 'string' || typeof at !== 'number') return null;
  const age = now - at;
  return INVITE_CODE_RE.test(code) && age >= -MINUTE && age <= PENDING_INVITE_TTL_MS ? code : null;
};
