/**
 * One thing for each owner, made when it is first asked for and gone with its owner. What is kept with a session is out
 * of the next account's reach, and so is an answer that comes late; what a server keeps this way is never saved.
 */
export function keptWith<Owner extends object, T>(make: (owner: Owner) => T): (owner: Owner) => T {
  const kept = new WeakMap<Owner, T>();
  return (owner) => {
    if (!kept.has(owner)) kept.set(owner, make(owner));
    return kept.get(owner)!;
  };
}
