/**
 * Memoizes one value per owner: made on first use, garbage-collected with the owner. State kept with a session can't
 * leak into the next account, not even through a late response. State that a server keeps this way is never saved.
 */
export function keptWith<Owner extends object, T>(make: (owner: Owner) => T): (owner: Owner) => T {
  const kept = new WeakMap<Owner, T>();
  return (owner) => {
    if (!kept.has(owner)) kept.set(owner, make(owner));
    return kept.get(owner)!;
  };
}
