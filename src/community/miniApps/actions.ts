// Dormant: what mini-apps add to the menu of a message. No screen runs mini-apps yet.

import { type Json, list, record, text } from '../../base/json';
import { letters } from '../../base/strings';
import type { AppAction, AppEntry } from '../apps';
import { isAppEmoji, isAppIcon, SHORT_ID } from './names';

export const APP_MAX_ACTIONS = 5;
const MAX_ITEMS = 8;
/** On the quick bar, and in a message's menu before they are grouped. */
const SHOWN = 3;

/**
 * Names an entry in an error by its label, or by its id when the label is empty.
 */
const nameOf = ({ id, label }: Json) => `"${text(label) || text(id)}"`;

/**
 * Used for actions and submenu items alike. `earlier` holds just the entries before this one, so
 * of two equal ids the second is reported.
 */
function namingError({ id, label }: Json, earlier: Json[]): string | undefined {
  if (!SHORT_ID.test(text(id))) return 'id com minúsculas, números, _ ou - (até 20)';
  if (earlier.some((other) => other.id === id)) return 'id repetido';
  const length = letters(text(label).trim());
  if (!length || length > 30) return 'nome de 1 a 30 letras';
}

/**
 * An icon is optional here; appActionsError demands one only for the quick bar.
 */
function iconError({ icon }: Json): string | undefined {
  if (icon && !isAppIcon(text(icon)) && !isAppEmoji(text(icon))) return 'ícone deve ser um nome da lista ou um emoji';
}

function submenuError(items: Json[], action: string): string | undefined {
  if (!items.length || items.length > MAX_ITEMS) return `${action}: submenu com 1 a ${MAX_ITEMS} itens`;
  for (const [index, item] of items.entries()) {
    // The key alone counts, so an empty `items` or a false `hover` is refused too.
    const nested = 'items' in item || 'hover' in item ? 'submenu tem um nível só' : undefined;
    const error = namingError(item, items.slice(0, index)) ?? nested ?? iconError(item);
    if (error) return `item ${nameOf(item)} de ${action}: ${error}`;
  }
}

/** The first validation error of an app's message actions. */
export function appActionsError(given: unknown): string | undefined {
  const actions = list(given).map(record);
  if (actions.length > APP_MAX_ACTIONS) return `no máximo ${APP_MAX_ACTIONS} ações por app`;
  for (const [index, action] of actions.entries()) {
    const name = `ação ${nameOf(action)}`;
    const earlier = actions.slice(0, index);
    const own = namingError(action, earlier) ?? iconError(action);
    if (own) return `${name}: ${own}`;
    // messageAppEntries skips a hover action without an icon, so it would never show on the quick
    // bar.
    if (action.hover && !action.icon) return `${name}: para ir no hover precisa de ícone`;
    if (action.hover && earlier.some(({ hover }) => hover)) return 'no máximo 1 ação no hover por app';
    // An empty list is truthy, so it reaches submenuError and fails there, while an action without
    // `items` is a plain one.
    const inner = action.items ? submenuError(list(action.items).map(record), name) : undefined;
    if (inner) return inner;
  }
}

interface Entry {
  /**
   * The id of the app that the action came from, which the flattened menu would otherwise lose.
   */
  app: string;
  action: AppAction;
}

/** What the apps add to a message's menu and to its quick bar. */
export function messageAppEntries(apps: readonly Pick<AppEntry, 'id' | 'actions'>[]) {
  const byApp = apps.map(({ id, actions = [] }) => actions.map((action): Entry => ({ app: id, action })));
  const menu = byApp.flat();
  // Takes the first fitting action of each app, so one app can't fill the bar. The empty list
  // makes flatMap leave out an app that has none.
  const hover = byApp.flatMap((entries) => entries.find(({ action }) => action.hover && action.icon) ?? []);
  // Three entries stay ungrouped; the fourth turns grouping on. The menu itself is returned whole,
  // while the quick bar is cut.
  return { menu, group: menu.length > SHOWN, hover: hover.slice(0, SHOWN) };
}
