/** Deduplicates events by id: notes it, and tells whether it is new. Only the last `max` are remembered. */
export function isFirstTime(seen: Set<string>, id: string, max = 500): boolean {
  if (seen.has(id)) return false;
  seen.add(id);
  if (seen.size > max) seen.delete(seen.values().next().value!);
  return true;
}
