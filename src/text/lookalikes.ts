/** Detects homographs: most Cyrillic letters pass for Latin ones. */
export const mixesAlphabets = (name: string): boolean =>
  /[a-z\u00c0-\u024f]/i.test(name) && /[\u0400-\u052f]/.test(name);

/** The network's services. They never count as members, founders or contacts. */
export const SERVICE_ACCOUNTS = ['chanserv', 'nickserv', 'botserv', 'operserv'];

/** The names by which the network and its apps speak. */
const NETWORK_NAMES = new Set([...SERVICE_ACCOUNTS, 'servidor', 'vorla', 'zembaroo', 'sorteio']);

export const isOfficial = (name: string): boolean => NETWORK_NAMES.has(name.trim().toLowerCase());

/** Whether a name could be taken for somebody else's. */
export const imitates = (name: string): boolean => mixesAlphabets(name) || isOfficial(name);
