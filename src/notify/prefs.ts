import { dayAt, daysAhead, HOUR } from '../base/calendar';
import { hhmm } from '../base/dates';
import { number, oneOf, record } from '../base/json';
import type { NotifyLevel } from '../session/records';

/** The account data that holds `NotifyPrefs`. */
export const NOTIFY_EVENT = 'app.vorla.notify';

/** Value of `dndUntil` while do-not-disturb lasts until the user switches it off. */
export const DND_FOREVER = -1;

/** The title of a notification that may say nothing else. */
export const NOTIFY_APP_NAME = 'Vorla';

/** Kinds of notifications. "dm" covers groups too. */
export type NotifyKind = 'mention' | 'dm' | 'message' | 'contact' | 'friend' | 'invite' | 'event' | 'app';

export const NOTIFY_KINDS: { k: NotifyKind; label: string; text: string }[] = [
  { k: 'mention', label: 'Menções', text: 'Quando alguém escreve @seu-apelido num canal.' },
  { k: 'dm', label: 'Conversas diretas', text: 'Mensagens novas nas suas conversas diretas e grupos.' },
  {
    k: 'message',
    label: 'Todas as mensagens dos canais',
    text: 'Só nos canais com "Todas as mensagens" no menu do canal.',
  },
  { k: 'contact', label: 'Pedidos de contato', text: 'Alguém que não é seu amigo quer falar com você.' },
  { k: 'friend', label: 'Pedidos de amizade', text: 'Alguém quer ser seu amigo.' },
  { k: 'invite', label: 'Convites', text: 'Você foi convidado para um canal.' },
  { k: 'event', label: 'Eventos', text: 'Um evento dos seus canais está começando.' },
  { k: 'app', label: 'Avisos de apps', text: 'Lembretes e avisos que os apps mandam para a Caixa de entrada.' },
];

/** Kinds to which a room's notify level doesn't apply. */
const ROOMLESS: NotifyKind[] = ['contact', 'friend', 'app'];

export interface QuietHours {
  on: boolean;
  /** Minutes of the day. */
  from: number;
  to: number;
}

export interface NotifyPrefs {
  kinds: Record<NotifyKind, boolean>;
  /** Who and text, who only, or neither. */
  preview: 'full' | 'name' | 'none';
  sound: boolean;
  /** End of do-not-disturb: a time, `DND_FOREVER`, or 0 when it is off. */
  dndUntil: number;
  quiet: QuietHours;
}

export const DEFAULT_NOTIFY: NotifyPrefs = {
  kinds: { mention: true, dm: true, message: false, contact: true, friend: true, invite: true, event: true, app: true },
  preview: 'full',
  sound: true,
  dndUntil: 0,
  quiet: { on: false, from: 22 * 60, to: 7 * 60 },
};

const flag = (value: unknown, usual: boolean): boolean => (typeof value === 'boolean' ? value : usual);

/** Normalizes the stored preferences, whatever they hold. */
export function notifyPrefs(stored: unknown): NotifyPrefs {
  const prefs = record(stored);
  const kinds = record(prefs.kinds);
  const quiet = record(prefs.quiet);
  const dndUntil = number(prefs.dndUntil);
  const minute = (value: unknown, usual: number) =>
    Number.isInteger(value) && number(value) >= 0 && number(value) < 24 * 60 ? number(value) : usual;
  const usual = DEFAULT_NOTIFY;
  return {
    kinds: Object.fromEntries(NOTIFY_KINDS.map(({ k }) => [k, flag(kinds[k], usual.kinds[k])])) as NotifyPrefs['kinds'],
    preview: oneOf(['name', 'none'], prefs.preview, 'full'),
    sound: flag(prefs.sound, usual.sound),
    dndUntil: dndUntil >= 0 || dndUntil === DND_FOREVER ? dndUntil : 0,
    quiet: {
      on: flag(quiet.on, usual.quiet.on),
      from: minute(quiet.from, usual.quiet.from),
      to: minute(quiet.to, usual.quiet.to),
    },
  };
}

export const minuteOfDay = (date: Date): number => date.getHours() * 60 + date.getMinutes();

/** From `from` until before `to`, across midnight when `to` is the earlier one. */
export function inQuietHours({ on, from, to }: QuietHours, minute: number): boolean {
  if (!on) return false;
  return from <= to ? from <= minute && minute < to : minute >= from || minute < to;
}

export const dndHolds = ({ dndUntil }: NotifyPrefs, now: Date): boolean =>
  dndUntil === DND_FOREVER || dndUntil > now.getTime();

/** Do-not-disturb or quiet hours are in force. */
export const inDnd = (prefs: NotifyPrefs, now: Date): boolean =>
  dndHolds(prefs, now) || inQuietHours(prefs.quiet, minuteOfDay(now));

export const dndOptions = (now: Date): { label: string; until: number }[] => [
  { label: 'Por 1 hora', until: now.getTime() + HOUR },
  { label: 'Por 8 horas', until: now.getTime() + 8 * HOUR },
  { label: 'Até amanhã às 8h', until: dayAt(now.getTime(), 1, 8) },
  { label: 'Até eu desligar', until: DND_FOREVER },
];

/** Why notifications are silent now; empty when they aren't. */
export function dndLabel(prefs: NotifyPrefs, now: Date): string {
  const { dndUntil, quiet } = prefs;
  if (dndUntil === DND_FOREVER) return 'Não perturbe até você desligar';
  if (!dndHolds(prefs, now)) return inQuietHours(quiet, minuteOfDay(now)) ? 'Horário de silêncio' : '';
  const day = daysAhead(dndUntil, now.getTime()) ? 'amanhã às ' : '';
  return `Não perturbe até ${day}${hhmm(dndUntil)}`;
}

export interface NotifyQuestion {
  kind: NotifyKind;
  /** The message mentions the user, also in a direct conversation. */
  mention?: boolean;
  prefs: NotifyPrefs;
  now: Date;
  /** The room's level. */
  level?: NotifyLevel;
  /** The event is the user's own. */
  mine?: boolean;
  /** The app is in front, with this room open. */
  focused?: boolean;
  activeRoomId?: string;
  roomId?: string;
}

export function shouldNotify(question: NotifyQuestion): boolean {
  const { kind, mention = kind === 'mention', prefs, now, level, mine, focused, activeRoomId, roomId } = question;
  const silentRoom = level === 'mute' || (level === 'mentions' && !mention);
  const onScreen = focused && roomId && roomId === activeRoomId;
  return (
    !mine && !inDnd(prefs, now) && prefs.kinds[kind] === true && (ROOMLESS.includes(kind) || !silentRoom) && !onScreen
  );
}
