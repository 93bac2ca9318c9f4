import type { AppContext, NavActions } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import { productWith } from '../../session/testing';
import type { MenuItem, MenuRecord } from '../menuItem';

/** A stub of the app context for menus; its product API has only these operations. */
export const appOf = (session: ChatSession, operations: object = {}, nav: Partial<NavActions> = {}): AppContext =>
  ({ session, api: productWith(operations), nav }) as AppContext;

const named = (items: MenuItem[], start: string): MenuRecord => {
  const found = items.find((item) => item !== 'sep' && item.label.startsWith(start));
  if (!found || found === 'sep') throw new Error(`no "${start}" in ${shown(items).join(', ')}`);
  return found;
};

/** The submenu at the end of a path of labels; the beginning of each label is enough. */
export const inside = (items: MenuItem[], ...way: string[]): MenuItem[] =>
  way.reduce((list, start) => named(list, start).sub ?? [], items);

/** Presses the row at the end of a path; a form is filled in with `typed`. */
export async function choose(items: MenuItem[], way: string[], typed = ''): Promise<void> {
  const { ask, onPress } = named(inside(items, ...way.slice(0, -1)), way.at(-1)!);
  await (ask ? ask.run(typed) : onPress?.());
}

/** A menu as people read it: "[x] label (hint or text)". */
export const shown = (items: MenuItem[]): string[] =>
  items.map((item) => {
    if (item === 'sep') return '—';
    const { label, text, hint = text, checked } = item;
    return `${checked ? '[x] ' : ''}${label}${hint ? ` (${hint})` : ''}`;
  });
