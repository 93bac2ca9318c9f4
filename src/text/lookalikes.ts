const MIXED_WORD = /[a-z\u00c0-\u024f][\u0400-\u052f]|[\u0400-\u052f][a-z\u00c0-\u024f]/i;

/** Detects homographs: a Latin word with Cyrillic letters in it, most of which pass for Latin ones. */
export const mixesAlphabets = (name: string): boolean => MIXED_WORD.test(name);

/** The network's services. They never count as members, founders or contacts. */
export const SERVICE_ACCOUNTS = ['chanserv', 'nickserv', 'botserv', 'operserv'];

/** The names by which the network and its apps speak. */
const NETWORK_NAMES = new Set([...SERVICE_ACCOUNTS, 'servidor', 'vorla', 'zembaroo', 'sorteio']);

export const isOfficial = (name: string): boolean => NETWORK_NAMES.has(name.trim().toLowerCase());

/** Whether a name could be taken for somebody else's. */
export const imitates = (name: string): boolean => mixesAlphabets(name) || isOfficial(name);
