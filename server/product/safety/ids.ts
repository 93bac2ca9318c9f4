import { saved } from '../../saved';
import type { Product } from '../product';

const lastIds = saved('safety.ids', (_: Product) => new Map<string, number>());

/** Counts from 1 for each kind of record. */
export function nextId(product: Product, kind: string): number {
  const id = (lastIds(product).get(kind) ?? 0) + 1;
  lastIds(product).set(kind, id);
  return id;
}
