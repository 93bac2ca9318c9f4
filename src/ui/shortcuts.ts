// Dormant: keyboard shortcuts that the user can change, which no screen offers yet.

import { record } from '../base/json';

/**
 * The source of the ids, default keys and texts. `as const` keeps the ids literal, so `ShortcutId`
 * follows this list. Each default must be written in canonical form, because it is compared as a
 * plain string with what `comboFromEvent` returns.
 */
export const SHORTCUT_DEFS = [
  {
    id: 'paleta',
    label: 'Ir para (paleta)',
    hint: 'Abre a busca rápida de canais, pessoas e ações',
    default: 'Ctrl+K',
  },
  { id: 'ajuda', label: 'Abrir a ajuda', hint: 'Atalhos, comandos, modos e cores', default: 'Ctrl+H' },
  {
    id: 'configuracoes',
    label: 'Abrir as configurações',
    hint: 'Perfil, aparência, notificações',
    default: 'Ctrl+,',
  },
  {
    id: 'proximaSala',
    label: 'Próxima conversa',
    hint: 'Passa para a conversa de baixo na lista',
    default: 'Alt+ArrowDown',
  },
  {
    id: 'salaAnterior',
    label: 'Conversa anterior',
    hint: 'Volta para a conversa de cima na lista',
    default: 'Alt+ArrowUp',
  },
] as const;

export type ShortcutId = (typeof SHORTCUT_DEFS)[number]['id'];

/** The combinations that differ from the defaults; an empty one switches the shortcut off. */
export type ShortcutOverrides = Partial<Record<ShortcutId, string>>;

/** What counts here of a browser's `KeyboardEvent`. */
export interface KeyPress {
  key: string;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

/**
 * This order is the canonical one: both readers filter this list, so "shift+ctrl+k" becomes
 * `Ctrl+Shift+K`. The `held` array in `comboFromEvent` relies on the same positions.
 */
const MODIFIERS = ['Ctrl', 'Alt', 'Shift'];
/** The only keys that serve without a modifier. */
const FUNCTION_KEYS = Array.from({ length: 11 }, (_, index) => `F${index + 2}`);
/**
 * Keys with longer names that a typed combination may use, in the spelling of `KeyboardEvent.key`.
 */
const NAMED_KEYS = [
  ...['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'PageUp', 'PageDown', 'Home', 'End', 'Insert'],
  ...FUNCTION_KEYS,
];
const RESERVED_KEYS = ['Control', 'Alt', 'Shift', 'Meta', 'Escape', 'Enter', 'Tab', 'Backspace', 'Delete', 'F1'];

/**
 * Joins the parts, or returns null for a key without a modifier, unless it is F2 to F12: `F5`
 * passes alone, `K` does not.
 */
const combo = (modifiers: string[], key: string): string | null =>
  modifiers.length || FUNCTION_KEYS.includes(key) ? [...modifiers, key].join('+') : null;

/** The pressed combination; the Mac's command key counts as Ctrl. */
export const comboFromEvent = ({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyPress): string | null => {
  // Pressing a modifier fires an event of its own. Without this check, holding Ctrl alone would
  // already read as `Ctrl+Control`.
  if (!key || RESERVED_KEYS.includes(key)) return null;
  // Must stay in the order of `MODIFIERS`, as the filter below looks up each one by its index.
  const held = [ctrlKey || metaKey, altKey, shiftKey];
  // Single characters go to upper case, so `k` and `K` give the same combination; Shift is told
  // only by its own flag.
  return combo(
    MODIFIERS.filter((_, index) => held[index]),
    key.length === 1 ? key.toUpperCase() : key,
  );
};

/**
 * Ignores case but returns the listed spelling: "arrowdown" gives `ArrowDown`, an unknown name
 * undefined.
 */
const named = (names: readonly string[], typed: string): string | undefined =>
  names.find((name) => name.toLowerCase() === typed.toLowerCase());

/** A typed combination in its canonical form, such as "Ctrl+Shift+K", or null when it can't be a shortcut. */
export const normalizeCombo = (text: unknown): string | null => {
  if (typeof text !== 'string') return null;
  // The last part is the key and all before it are modifiers. "Ctrl++" leaves an empty key, which
  // is refused below.
  const parts = text.split('+').map((part) => part.trim());
  const typed = parts.pop() ?? '';
  const held = parts.map((part) => named(MODIFIERS, part));
  const key = typed.length === 1 ? typed.toUpperCase() : named(NAMED_KEYS, typed);
  // Refuses an unknown key, an unknown modifier (undefined in `held`) and a repeated one: Ctrl
  // twice makes a set of 1 from 2 entries.
  if (!key || held.includes(undefined) || new Set(held).size < held.length) return null;
  return combo(
    MODIFIERS.filter((modifier) => held.includes(modifier)),
    key,
  );
};

/**
 * Reads stored overrides leniently: it walks the known ids, so foreign keys are ignored, and a
 * combination that can't serve is dropped, which brings back that action's default. An empty
 * string is kept, because it means that the shortcut was removed.
 */
export const parseShortcuts = (stored: unknown): ShortcutOverrides => {
  const content = record(stored);
  const read = SHORTCUT_DEFS.filter(({ id }) => Object.hasOwn(content, id)).map(({ id }) => [
    id,
    content[id] === '' ? '' : normalizeCombo(content[id]),
  ]);
  return Object.fromEntries(read.filter(([, value]) => value !== null));
};

const defOf = (id: ShortcutId) => SHORTCUT_DEFS.find((def) => def.id === id)!;

/**
 * `??` rather than `||` matters here: an empty override must stay empty and not fall back to the
 * default.
 */
export const shortcutFor = (overrides: ShortcutOverrides, id: ShortcutId): string => overrides[id] ?? defOf(id).default;

export const effectiveShortcuts = (overrides: ShortcutOverrides): Record<ShortcutId, string> =>
  Object.fromEntries(SHORTCUT_DEFS.map(({ id }) => [id, shortcutFor(overrides, id)])) as Record<ShortcutId, string>;

/**
 * A press that is no combination gives null, which equals no string, so a removed shortcut (an
 * empty string) never matches.
 */
export const matchShortcut = (press: KeyPress, overrides: ShortcutOverrides, id: ShortcutId): boolean =>
  comboFromEvent(press) === shortcutFor(overrides, id);

/** The other action that already has the combination. */
export const shortcutConflict = (overrides: ShortcutOverrides, id: ShortcutId, value: string): ShortcutId | null =>
  SHORTCUT_DEFS.find((def) => def.id !== id && shortcutFor(overrides, def.id) === value)?.id ?? null;

type ShortcutResult = { ok: true; value: ShortcutOverrides } | { ok: false; error: string };

/** Assigns a combination to an action. Null restores the default, an empty text removes the shortcut. */
export const setShortcut = (overrides: ShortcutOverrides, id: ShortcutId, value: string | null): ShortcutResult => {
  // Copies the overrides without this action's entry; the object passed in is not changed. Every
  // successful result builds on this copy.
  const { [id]: _, ...others } = overrides;
  if (value === null) return { ok: true, value: others };
  if (value === '') return { ok: true, value: { ...others, [id]: '' } };
  const wanted = normalizeCombo(value);
  if (!wanted) return { ok: false, error: 'essa combinação não serve: use Ctrl, Alt ou Shift com outra tecla' };
  // Checked against the shortcuts in effect, so another action's untouched default blocks the
  // combination as well.
  const holder = shortcutConflict(overrides, id, wanted);
  if (holder) return { ok: false, error: `${wanted} já é o atalho de "${defOf(holder).label}"` };
  // A choice equal to the default is stored as no override: `Ctrl+K` for `paleta` just returns the
  // others.
  return { ok: true, value: wanted === defOf(id).default ? others : { ...others, [id]: wanted } };
};

const ARROWS = { ArrowDown: '↓', ArrowUp: '↑', ArrowLeft: '←', ArrowRight: '→' };

/**
 * Swaps an arrow's key name for its sign, so `Alt+ArrowDown` shows as "Alt+↓". Replacing the first
 * match is enough, as a combination holds one key.
 */
export const shortcutLabel = (value?: string): string =>
  value ? value.replace(/Arrow(?:Down|Up|Left|Right)/, (arrow) => ARROWS[arrow as keyof typeof ARROWS]) : 'Sem atalho';
