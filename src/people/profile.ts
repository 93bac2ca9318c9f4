import { accept, type Checked, refuse } from '../base/checked';
import { record, text } from '../base/json';
import { cut, letters, parseUrl } from '../base/strings';

export type SocialNet = 'youtube' | 'linkedin' | 'instagram' | 'github' | 'behance';

export interface ProfileBio {
  /** How the person describes themselves. */
  vorla: string;
  link: string;
  /** The address of the person's profile on each network. */
  social: Partial<Record<SocialNet, string>>;
}

export const EMPTY_BIO: ProfileBio = { vorla: '', link: '', social: {} };
export const BIO_MAX = 500;
/** Lists show only about as much of a self-description. */
export const BIO_HINT = 160;
export const LINK_MAX = 200;
export const SCRAP_MAX = 280;

interface Network {
  label: string;
  host: string;
  handle: RegExp;
  /** What a profile's address holds before a bare handle. */
  origin: string;
  before: string;
  /** Finds what stands before the handle in a path, and the handle. */
  path: RegExp;
}

const NETWORKS: Record<SocialNet, Network> = {
  youtube: {
    label: 'YouTube',
    host: 'youtube.com',
    handle: /^[\w.-]{3,60}$/,
    origin: 'https://www.youtube.com/',
    before: '@',
    path: /^(@|(?:c|channel|user)\/)([^/]+)/,
  },
  linkedin: {
    label: 'LinkedIn',
    host: 'linkedin.com',
    handle: /^[\w%-]{3,100}$/,
    origin: 'https://www.linkedin.com/',
    before: 'in/',
    path: /^(in\/)([^/]+)/,
  },
  instagram: {
    label: 'Instagram',
    host: 'instagram.com',
    handle: /^[\w.]{1,30}$/,
    origin: 'https://www.instagram.com/',
    before: '',
    path: /^@?()([^/]+)/,
  },
  github: {
    label: 'GitHub',
    host: 'github.com',
    handle: /^[A-Za-z0-9][A-Za-z0-9-]{0,38}$/,
    origin: 'https://github.com/',
    before: '',
    path: /^@?()([^/]+)/,
  },
  behance: {
    label: 'Behance',
    host: 'behance.net',
    handle: /^[\w-]{2,40}$/,
    origin: 'https://www.behance.net/',
    before: '',
    path: /^@?()([^/]+)/,
  },
};

export const SOCIAL_NETS = Object.keys(NETWORKS) as SocialNet[];

export const SOCIAL_LABEL = Object.fromEntries(SOCIAL_NETS.map((net) => [net, NETWORKS[net].label])) as Record<
  SocialNet,
  string
>;

/** Short links don't name a profile, but are no handles either. */
const KNOWN_HOSTS = [...Object.values(NETWORKS).map((network) => network.host), 'youtu.be'];

const hasScheme = (typed: string): boolean => /^[a-z][a-z0-9+.-]*:/i.test(typed);

/**
 * Parses typed text as a URL. One with a user name or password in it counts as none:
 * "https://known.example@other.example" disguises where it leads.
 */
const readAddress = (typed: string): URL | null => {
  const url = parseUrl(hasScheme(typed) ? typed : `https://${typed.replace(/^\/\//, '')}`);
  return url && !url.username && !url.password ? url : null;
};

export const normalizeLink = (typed: string): Checked<string> => {
  const tooLong = refuse(`O link passa de ${LINK_MAX} caracteres.`);
  const link = typed.trim();
  if (!link) return accept('');
  if (link.length > LINK_MAX) return tooLong;
  if (hasScheme(link) && !/^https:\/\//i.test(link)) return refuse('O link precisa ser https://.');
  const url = readAddress(link);
  if (!url) return refuse('Link inválido.');
  if (!/^[a-z0-9-]+(?:\.[a-z0-9-]+)+$/i.test(url.hostname))
    return refuse('Link inválido: use um endereço com domínio.');
  const value = url.href.replace(/\/$/, '');
  return value.length > LINK_MAX ? tooLong : accept(value);
};

const isBareHandle = (typed: string): boolean => {
  const start = typed.toLowerCase().replace(/^@/, '');
  const known = KNOWN_HOSTS.some((host) => start.replace(/^www\./, '').startsWith(host));
  return !typed.includes('/') && !/^www\./i.test(typed) && !known;
};

/** Reads a handle or an address of the network as the address of a profile. */
const profileAddress = (network: Network, typed: string): string | null => {
  if (hasScheme(typed) && !/^https?:\/\//i.test(typed)) return null;
  if (isBareHandle(typed)) {
    const handle = typed.replace(/^@/, '');
    return network.handle.test(handle) ? network.origin + network.before + handle : null;
  }
  const url = readAddress(typed);
  if (url?.hostname.replace(/^(?:www|m|br|pt)\./, '') !== network.host) return null;
  const path = url.pathname.split('/').filter(Boolean).join('/');
  const [, before = '', handle = ''] = network.path.exec(path) ?? [];
  return network.handle.test(handle) ? network.origin + before + handle : null;
};

export const normalizeSocial = (net: SocialNet, typed: string): Checked<string> => {
  const network = NETWORKS[net];
  const value = typed.trim() && profileAddress(network, typed.trim());
  return value === null
    ? refuse(`${network.label}: use @usuario ou o link do seu perfil no ${network.label}.`)
    : accept(value);
};

export const checkBio = (input: Partial<ProfileBio>): Checked<ProfileBio> => {
  const vorla = (input.vorla ?? '').trim();
  if (letters(vorla) > BIO_MAX) return refuse(`O "sobre" passa de ${BIO_MAX} caracteres.`);
  const link = normalizeLink(input.link ?? '');
  if (!link.ok) return link;
  const social: ProfileBio['social'] = {};
  for (const net of SOCIAL_NETS) {
    const address = normalizeSocial(net, input.social?.[net] ?? '');
    if (!address.ok) return address;
    if (address.value) social[net] = address.value;
  }
  return accept({ vorla, link: link.value, social });
};

/** A stored bio that fails any check counts as none. */
export const parseBio = (reply: unknown): ProfileBio => {
  const stored = record(reply);
  const social = record(stored.social);
  const bio = checkBio({
    vorla: cut(text(stored.vorla), 2 * BIO_MAX),
    link: text(stored.link),
    social: Object.fromEntries(SOCIAL_NETS.map((net) => [net, text(social[net])])),
  });
  return bio.ok ? bio.value : EMPTY_BIO;
};

/** A link as people read it. */
export const linkLabel = (link: string): string => link.replace(/^https:\/\/(?:www\.)?/, '').replace(/\/$/, '');

const COMMON_NAMED = 3;

export function commonChannelsText(channels: string[]): string {
  const named = channels.slice(0, COMMON_NAMED).map((name) => `#${name}`);
  const more = channels.length - named.length;
  return `canais em comum: ${named.join(', ')}${more ? ` e mais ${more}` : ''}`;
}

export const SCRAP_WHO = [
  { id: 'friends', label: 'Só amigos', hint: 'apenas quem é seu amigo deixa recado' },
  { id: 'friends_followers', label: 'Amigos e seguidores', hint: 'amigos e quem segue você' },
  { id: 'everyone', label: 'Qualquer pessoa', hint: 'qualquer pessoa logada' },
  { id: 'nobody', label: 'Ninguém', hint: 'o mural fica fechado para novos recados' },
] as const;

/** Who leaves scraps on the user's wall, and whether those of friends need no approval. */
export interface ScrapSettings {
  who: (typeof SCRAP_WHO)[number]['id'];
  auto_friends: boolean;
}

export const DEFAULT_SCRAP_SETTINGS: ScrapSettings = { who: 'friends', auto_friends: false };

export const checkScrap = (typed: string): Checked<string> => {
  const scrap = typed
    .replace(/\r\n?/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
  if (!scrap) return refuse('Escreva o recado.');
  return letters(scrap) > SCRAP_MAX ? refuse(`O recado passa de ${SCRAP_MAX} caracteres.`) : accept(scrap);
};
