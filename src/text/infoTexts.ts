/*
 * Builds the Portuguese answers to /whois and /info as lists of lines. Both take a plain record
 * and leave out the lines whose data is missing, or put a fallback text in their place. Power
 * levels become symbols through `roleSymbol`, and `channelInfo` takes its expiry line from
 * `expiryText`. The current time can be passed in, which makes the results repeatable.
 */
import { DAY, MINUTE } from '../base/calendar';
import { fullDate, hhmm } from '../base/dates';
import { counted } from '../base/strings';
import { roleSymbol } from './modeTable';

/** Days without activity after which a channel expires, unless the server sets another term. */
export const DEFAULT_EXPIRE_DAYS = 30;
const SHOWN_IPS = 3;

interface Ranked {
  name: string;
  power: number;
}

/** A length of time: "5 min", "2 h" or "3 dias". */
export const agoText = (ms: number): string => {
  // A time slightly in the future, as from clocks that disagree, counts as 0 min.
  const minutes = Math.max(0, Math.round(ms / MINUTE));
  if (minutes < 60) return `${minutes} min`;
  const hours = Math.round(minutes / 60);
  // Days start at 48 hours, so the smallest is "2 dias" and no singular is needed; 47 hours still
  // read "47 h".
  return hours < 48 ? `${hours} h` : `${Math.round(hours / 24)} dias`;
};

export interface WhoisInfo {
  nick: string;
  host: string;
  status: string;
  /** The letters of the person's modes. */
  modes?: string;
  globalOper: boolean;
  /** The channels that both people are in, with the person's power level. */
  channels: readonly Ranked[];
  banReason?: string;
  /**
   * Shown in the order given and cut to the first `SHOWN_IPS`, so the caller must put the most
   * relevant first.
   */
  ips?: readonly { ip: string; lastSeen: number }[];
  now?: number;
}

/** The answer to /whois. */
export const whoisLines = ({
  nick,
  host,
  status,
  modes,
  globalOper,
  channels,
  banReason,
  ips = [],
  now = Date.now(),
}: WhoisInfo): string[] => [
  `Informações de ${nick}`,
  `Host: ${host}`,
  `Status: ${status}`,
  ...(modes ? [`Modos: +${modes}`] : []),
  ...(globalOper ? ['É operador global da rede'] : []),
  `Canais: ${channels.map(({ name, power }) => `${roleSymbol(power)}#${name}`).join(' ') || 'nenhum em comum'}`,
  ...(banReason ? [`Banido da rede: ${banReason}`] : []),
  ...ips.slice(0, SHOWN_IPS).map(({ ip, lastSeen }) => `IP: ${ip} (visto há ${agoText(now - lastSeen)})`),
  'Fim do whois.',
];

export interface ChannelExpiry {
  registered?: boolean;
  registeredAt?: number;
  lastActivity?: number;
  /** Null for "never". */
  expireDays?: number | null;
  /** A channel of the network itself. */
  system?: boolean;
}

/**
 * The order of the checks matters: an unregistered channel has no term, and a system channel never
 * expires, whatever its `expireDays`.
 */
export const expiryText = (info: ChannelExpiry, now: number): string => {
  // The default replaces only undefined, so null still arrives as "never".
  const { registered, registeredAt, lastActivity, expireDays = DEFAULT_EXPIRE_DAYS, system } = info;
  if (!registered) return 'Não registrado: some quando todos saírem';
  if (system) return 'Não expira (canal do sistema)';
  if (expireDays === null) return 'Não expira (definido pela equipe)';
  // Counts from the last activity, else from the registration, else from now; a time of 0 counts
  // as missing. Part days round up: with a term of 30 days and activity 28.5 days ago, 1.5 days
  // remain and 2 are shown.
  const days = Math.ceil(((lastActivity || registeredAt || now) + expireDays * DAY - now) / DAY);
  if (days <= 0) return 'Expira hoje (sem atividade)';
  return `Expira em ${counted(days, 'dia')} sem atividade (prazo: ${counted(expireDays, 'dia')})`;
};

export interface ChannelInfo extends ChannelExpiry {
  /** Without the "#". */
  name: string;
  topic: string;
  created?: number;
  founder?: string;
  members: number;
  online: number;
  staff: readonly Ranked[];
  joinRule: string;
  /** Whether the room directory shows it; missing when that couldn't be asked. */
  listed?: boolean;
  /** Most people online at once. */
  peak?: number;
  timezone?: string;
  language?: string;
  now?: number;
}

/**
 * Any other join rule reads as "só por convite".
 */
const ENTRY = new Map([
  ['public', 'aberta a todos'],
  ['knock', 'pede para entrar'],
]);

const founderText = (founder?: string): string => {
  if (!founder) return 'desconhecido';
  // A founder marked "(sistema)" is shown as is, without the "~" of a person.
  return founder.endsWith('(sistema)') ? founder : `~${founder}`;
};

/** The answer to /info. */
export const channelInfo = (info: ChannelInfo): string[] => {
  const { now = Date.now(), staff, timezone } = info;
  // Gives a list of one line or none, to be spread into the answer; a missing or zero time leaves
  // the line out.
  const dated = (label: string, time?: number) => (time ? [`${label} ${fullDate(time)} às ${hhmm(time)}`] : []);
  // Staff whose power has no symbol are left out, and an empty team gets the fallback text.
  const team = staff.filter(({ power }) => roleSymbol(power)).map(({ name, power }) => roleSymbol(power) + name);
  return [
    `Informações de #${info.name}`,
    ...(info.registered ? dated('Registrado em', info.registeredAt) : []),
    ...dated('Última atividade:', info.lastActivity),
    ...(info.registered === undefined ? [] : [expiryText(info, now)]),
    `Fundador: ${founderText(info.founder)}`,
    ...dated('Criado em', info.created),
    `Tópico: ${info.topic.trim() || '(sem tópico)'}`,
    ...(info.language ? [`Língua oficial: ${info.language}`] : []),
    ...(timezone ? [`Fuso horário: ${timezone.replaceAll('_', ' ')}`] : []),
    `Entrada: ${ENTRY.get(info.joinRule) ?? 'só por convite'}`,
    ...(info.listed === undefined ? [] : [`Aparece em Descobrir: ${info.listed ? 'sim' : 'não'}`]),
    `Pessoas: ${info.members} · ${info.online} online`,
    ...(info.peak ? [`Pico de pessoas online: ${info.peak}`] : []),
    `Equipe: ${team.join(', ') || 'ninguém com cargo'}`,
    'Fim das informações.',
  ];
};
