// Dormant: layouts for a window with several panes, which no screen offers yet.

import { isRecord, type Json, oneOf, record } from '../base/json';

const STYLES = ['moderno', 'baloes', 'irc'] as const;
const BARS = ['esquerda', 'direita', 'embaixo'] as const;

/**
 * `nickBracketParts` splits a two-character id into what stands before and after the nick. ":"
 * stands only after it, and the empty id gives two empty parts.
 */
export const NICK_BRACKETS = [
  { id: '<>', label: '<nick>' },
  { id: '[]', label: '[nick]' },
  { id: '{}', label: '{nick}' },
  { id: '()', label: '(nick)' },
  { id: '||', label: '|nick|' },
  { id: ':', label: 'nick:' },
  { id: '', label: 'nick' },
] as const;

export type BarPlace = (typeof BARS)[number];
export type NickBrackets = (typeof NICK_BRACKETS)[number]['id'];

/** How a window with several panes is laid out. */
export interface Layout {
  style: (typeof STYLES)[number];
  /** Avatars beside nicks. */
  avatars: boolean;
  /** Where the numbered windows stand. */
  bar: BarPlace;
  navMini: boolean;
  membersHidden: boolean;
  /** Hides the strip "Agora". */
  hideNow: boolean;
  monoMessages: boolean;
  nickBrackets: NickBrackets;
}

/**
 * Gives the value of every option that a stored layout or a model leaves out, and its keys are the
 * list that `KEYS` walks through.
 */
export const DEFAULT_LAYOUT: Layout = {
  style: 'moderno',
  avatars: false,
  bar: 'esquerda',
  navMini: false,
  membersHidden: false,
  hideNow: false,
  monoMessages: false,
  nickBrackets: '<>',
};

interface LayoutModel {
  id: string;
  name: string;
  description: string;
  /**
   * Holds only what differs from `DEFAULT_LAYOUT`; the rest is filled in when a layout is compared
   * with the model.
   */
  prefs: Partial<Layout>;
}

/**
 * "moderno" has no preferences, so it matches the defaults themselves. Two models with equal
 * preferences could not be told apart: the first would be found for both.
 */
export const LAYOUT_MODELS: readonly LayoutModel[] = [
  { id: 'moderno', name: 'Moderno', description: 'Avatares, nomes em cima e painéis completos', prefs: {} },
  {
    id: 'compacto',
    name: 'Compacto',
    description: 'Mais mensagens na tela, apelidos com avatar',
    prefs: { style: 'irc', avatars: true },
  },
  {
    id: 'irc-raiz',
    name: 'IRC raiz',
    description: 'Letra de código, linhas e janelas numeradas embaixo',
    prefs: { style: 'irc', bar: 'embaixo', monoMessages: true },
  },
  {
    id: 'minimalista',
    name: 'Minimalista',
    description: 'Só a conversa; menus recolhidos e sem a faixa Agora',
    prefs: { navMini: true, membersHidden: true, hideNow: true },
  },
];

/**
 * `Object.keys` is typed as plain strings, hence the cast. It holds as long as the defaults
 * contain nothing but options of `Layout`.
 */
const KEYS = Object.keys(DEFAULT_LAYOUT) as (keyof Layout)[];

/**
 * Builds a complete layout from stored data of unknown shape: each option is checked on its own,
 * so one bad value doesn't discard the others, and unknown keys are left behind. `style` is only a
 * fallback: with "irc" there, a stored "baloes" still wins.
 */
export const parseLayout = (stored: unknown, style?: string): Layout => {
  const base: Layout = { ...DEFAULT_LAYOUT, style: style === 'irc' ? 'irc' : DEFAULT_LAYOUT.style };
  const prefs = record(stored);
  // Picks the on/off options that were really stored as booleans. A stored "true" in quotes is
  // skipped, and the default stays.
  const switches = KEYS.filter((key) => typeof base[key] === 'boolean' && typeof prefs[key] === 'boolean');
  return {
    ...base,
    ...Object.fromEntries(switches.map((key) => [key, prefs[key]])),
    style: oneOf(STYLES, prefs.style, base.style),
    bar: oneOf(BARS, prefs.bar, base.bar),
    nickBrackets: oneOf(
      NICK_BRACKETS.map(({ id }) => id),
      prefs.nickBrackets,
      base.nickBrackets,
    ),
  };
};

/** The model that a layout matches in every option. */
export const layoutModelOf = (layout: Layout): string | undefined =>
  LAYOUT_MODELS.find(({ prefs }) => KEYS.every((key) => layout[key] === { ...DEFAULT_LAYOUT, ...prefs }[key]))?.id;

/**
 * Unlike `parseLayout`, this gives undefined for a missing or unknown place, so a caller can tell
 * that none was chosen.
 */
export const barOf = (prefs: unknown): BarPlace | undefined =>
  isRecord(prefs) ? oneOf(BARS, prefs.bar, undefined) : undefined;

export const barPatch = (bar: BarPlace): Json => ({ bar });

/** The window of a number key: "1" is the first, "0" the tenth. */
export const windowForKey = (key: string, count: number): number | undefined => {
  // The key "1" gives (1 + 9) % 10 = 0 and "0" gives 9. Any other key gives `count` itself, which
  // fails the check below just as a window that doesn't exist does: with 3 windows, "4" gives 3
  // and so undefined.
  const index = /^\d$/.test(key) ? (Number(key) + 9) % 10 : count;
  return index < count ? index : undefined;
};

/** What stands before and after a nick. */
export const nickBracketParts = (id: NickBrackets): [before: string, after: string] =>
  id === ':' ? ['', ':'] : [id.charAt(0), id.charAt(1)];
