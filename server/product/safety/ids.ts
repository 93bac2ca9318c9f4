import { saved } from '../../saved';
import type { Product } from '../product';

const lastIds = saved('safety.ids', (_: Product) => new Map<string, number>());

/** The next number in the sequence of each kind of record, from 1. */
export function nextId(product: Product, kind: string): number {
  const id = (lastIds(product).get(kind) ?? 0) + 1;
  lastIds(product).set(kind, id);
  return id;
}
