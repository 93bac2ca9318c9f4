const names = new Set<string>();

/**
 * State that an area declares in its own file, for a server or for one of its records (an account, a channel). It is
 * made at the first use and saved with its owner under `name`, so it must be plain data: objects, arrays, maps, sets,
 * and byte arrays that don't change.
 */
export function saved<Owner extends object, T>(name: string, make: (owner: Owner) => T): (owner: Owner) => T {
  if (names.has(name)) throw new Error(`Two kinds of state are called "${name}".`);
  names.add(name);
  const key = `saved:${name}`;
  return (owner) => {
    const fields = owner as Record<string, T>;
    fields[key] ??= make(owner);
    return fields[key];
  };
}
