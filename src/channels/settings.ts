import { number, record, text, texts } from '../base/json';
import { typedNumber } from '../base/numbers';
import type { ModesState } from '../text/modesState';
import type { ModeChange } from '../text/modeTable';
import { shownArg } from '../text/modeTexts';

export const MIN_AGE_CHOICES = [
  { v: 13, label: 'Livre (13+)' },
  { v: 14, label: '14+' },
  { v: 16, label: '16+' },
  { v: 18, label: '18+' },
];

/** For how long the network staff can close a channel. */
export const SUSPEND_CHOICES = [
  { label: '1 hora', minutes: 60 },
  { label: '6 horas', minutes: 360 },
  { label: '24 horas', minutes: 1440 },
  { label: '3 dias', minutes: 4320 },
  { label: '7 dias', minutes: 10080 },
  { label: '30 dias', minutes: 43200 },
];

export const MASK_LISTS = [
  {
    mode: 'b',
    title: 'Bloqueados',
    hint: 'Uma pessoa (apelido) ou uma máscara com * e ?, ex.: *bot* ou @*:outro.servidor.',
  },
  {
    mode: 'e',
    title: 'Exceções de bloqueio',
    hint: 'Quem bate com estas máscaras entra mesmo se estiver bloqueado.',
  },
  {
    mode: 'I',
    title: 'Exceções de convite',
    hint: 'Quem bate com estas máscaras entra sem convite num canal +i.',
  },
] as const;

/** One row of a ban or exception list; `arg` is what a mode change names it by. */
export interface MaskEntry {
  label: string;
  arg: string;
}

/** The lists as settings show them, banned people before the ban masks. */
export const maskLists = (
  modes: ModesState,
  banned: readonly { id: string; name: string }[],
): Record<(typeof MASK_LISTS)[number]['mode'], MaskEntry[]> => {
  const entries = (stored: unknown) => texts(stored).map((arg) => ({ label: shownArg(arg), arg }));
  return {
    b: [...banned.map(({ id, name }) => ({ label: name, arg: id })), ...entries(modes.bans)],
    e: entries(modes.excepts),
    I: entries(modes.invex),
  };
};

/** Switches calls off or back on. Switching them off also removes the modes about their video. */
export const noCallsChanges = (flags: { N: boolean; C: boolean; V: boolean }): ModeChange[] => {
  if (flags.N) return [{ sign: '-', mode: 'N' }];
  return [
    { sign: '+', mode: 'N' },
    ...(flags.C ? [{ sign: '-', mode: 'C' } as const] : []),
    ...(flags.V ? [{ sign: '+', mode: 'V' } as const] : []),
  ];
};

/** Slow mode as typed, in whole seconds from 1 to 3600; null switches it off. */
export const slowSeconds = (typed: string): number | null => {
  const seconds = typedNumber(typed);
  return seconds > 0 && seconds < Infinity ? Math.min(3600, Math.max(1, Math.round(seconds))) : null;
};

/** The people limit as typed; null switches it off. */
export const limitPeople = (typed: string): number | null => {
  const people = typedNumber(typed);
  return people >= 1 && people < Infinity ? Math.round(people) : null;
};

export const MAX_RULES = 20;

export const cleanRules = (rules: readonly string[]): string[] => rules.map((rule) => rule.trim()).filter(Boolean);

export const rulesChanged = (edited: readonly string[], saved: readonly string[]): boolean => {
  const rules = cleanRules(edited);
  return rules.length !== saved.length || rules.some((rule, index) => rule !== saved[index]);
};

/**
 * Another operator's change from `known` to `saved`, made in the rows that are being edited: what they removed goes, what
 * they added comes last, and what was typed stays.
 */
export function mergeRules<Row extends { rule: string }>(
  rows: readonly Row[],
  known: readonly string[],
  saved: readonly string[],
  newRow: (rule: string) => Row,
): Row[] {
  const typed = rows.map(({ rule }) => rule.trim());
  const removed = known.filter((rule) => !saved.includes(rule));
  const added = saved.filter((rule) => !known.includes(rule) && !typed.includes(rule));
  return [...rows.filter((_, place) => !removed.includes(typed[place]!)), ...added.map((rule) => newRow(rule))];
}

/** The rules that somebody accepts before joining. */
export interface RulesGate {
  items: string[];
  version: number;
  welcome: string;
}

/** `accepted` is the version that the user accepted last; null when there is nothing left to accept. */
export const rulesGateFrom = (preview: unknown, accepted = 0): RulesGate | null => {
  const rules = record(preview);
  const gate = {
    items: cleanRules(texts(rules.items)),
    version: number(rules.version),
    welcome: text(rules.welcome).trim(),
  };
  const open = !rules.show_on_join || !gate.items.length || !gate.version || accepted >= gate.version;
  return open ? null : gate;
};

const USUAL_ZONES = [
  'America/Sao_Paulo',
  'America/Manaus',
  'America/Fortaleza',
  'America/Noronha',
  'Europe/Lisbon',
  'UTC',
];

/** The device's time zones. Hermes, the script engine of phones, can't list them: there it is the usual ones. */
export const timezones = (): string[] => {
  try {
    return Intl.supportedValuesOf('timeZone');
  } catch {
    return [...USUAL_ZONES];
  }
};
