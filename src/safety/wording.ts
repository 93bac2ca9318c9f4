import { fullDate } from '../base/dates';

/** Looks keys up in a table of labels; a key that the table lacks stands for itself. */
export const labelsOf =
  (labels: Record<string, string>) =>
  (key: string): string =>
    Object.hasOwn(labels, key) ? labels[key]! : key;

/** " até 03/03/2026", for what has an end. */
export const untilPart = (until?: number): string => (until ? ` até ${fullDate(until)}` : '');
