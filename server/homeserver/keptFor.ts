/** What is held in memory for a record and never saved (a cache, a secret): made at the first use, gone with it. */
export function keptFor<K extends WeakKey, T>(make: (key: K) => T): (key: K) => T {
  const kept = new WeakMap<K, T>();
  return (key) => {
    if (!kept.has(key)) kept.set(key, make(key));
    return kept.get(key)!;
  };
}
