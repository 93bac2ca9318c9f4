import type { IconName } from '../ui/iconPaths';

/** A form with one field, or a plain confirmation, before an action. */
export interface MenuForm {
  title: string;
  text?: string;
  /** The field's label. */
  field?: string;
  /** Only asks, without a field. */
  noField?: boolean;
  required?: boolean;
  danger?: boolean;
  confirm: string;
  initial?: string;
  run(value: string): unknown;
}

export interface MenuRecord {
  label: string;
  icon?: IconName;
  /** A command or a value, at the row's right end. */
  hint?: string;
  /** An explanation beneath the label. */
  text?: string;
  /** On rows that can be switched on and off. */
  checked?: boolean;
  danger?: boolean;
  /** A caption, which cannot be pressed. */
  header?: boolean;
  sub?: MenuItem[];
  ask?: MenuForm;
  /** The menu waits for a promise, shows its failure, and closes when it succeeds. */
  onPress?(): unknown;
}

/** One row of an action menu; "sep" is a gap. A row opens its submenu, else its form, else does its action. */
export type MenuItem = 'sep' | MenuRecord;

/** The rows whose condition holds: `menuOf(isMine && row)`. */
export const menuOf = (...rows: (MenuItem | MenuItem[] | false | '' | null | undefined)[]): MenuItem[] =>
  rows.flat().filter((row) => !!row);

/** The rows under their caption, apart from what stands above; nothing when there are none. */
export const menuSection = (label: string, rows: MenuItem[]): MenuItem[] =>
  rows.length ? ['sep', { label, header: true }, ...rows] : [];
