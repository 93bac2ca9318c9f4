/** State that one concern keeps for each record (an account, a server): made at the first use, gone with the record. */
export function keptFor<K extends WeakKey, T>(make: (key: K) => T): (key: K) => T {
  const kept = new WeakMap<K, T>();
  return (key) => {
    if (!kept.has(key)) kept.set(key, make(key));
    return kept.get(key)!;
  };
}
