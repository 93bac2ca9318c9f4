/** Letters of other alphabets, each before the Latin one that it is drawn like. */
const TWINS = new Map(
  (
    'аaАAВBсcСCԁdеeЕEһhНHіiІIјjЈJкkКKӏlМMоoОOрpРPԛqѕsЅSтtТTуyУYѵvԝwхxХX' +
    'αaΑAΒBΕEΗHιiΙIκkΚKΜMνvΝNοoΟOρpΡPτtΤTυuΥYΧXΖZ' +
    'օoսuհhոnցgզqɑaɡgⲟo'
  )
    .match(/../gu)!
    .map(([twin, latin]) => [twin!, latin!]),
);

const PLAIN = /^[\x20-\x7e]*$/;

/** What a name looks like: the same for two names that people can't tell apart, in whatever letters. */
export const lookOf = (name: string): string =>
  PLAIN.test(name)
    ? name.toLowerCase()
    : Array.from(name.normalize('NFKC'), (letter) => TWINS.get(letter) ?? letter)
        .join('')
        .toLowerCase();

const NO_LATIN = /[^\P{L}a-z\u00aa-\u024f\u1e00-\u1eff]/u;

/** Whether letters of another alphabet stand among Latin ones so that all of them pass for Latin. */
export const mixesAlphabets = (name: string): boolean =>
  /[a-z]/i.test(name) && lookOf(name) !== name.normalize('NFC').toLowerCase() && !NO_LATIN.test(lookOf(name));

/** The network's services. They never count as members, founders or contacts. */
export const SERVICE_ACCOUNTS = ['chanserv', 'nickserv', 'botserv', 'operserv'];

/** The names by which the network and its apps speak. */
const NETWORK_NAMES = new Set([...SERVICE_ACCOUNTS, 'servidor', 'zembaroo', 'sorteio']);

/** Whether people would take a name for the network's own. */
export function looksOfficial(name: string): boolean {
  const bare = lookOf(name)
    .normalize('NFD')
    .replaceAll('0', 'o')
    .replaceAll('1', 'i')
    .replace(/[^a-z]/g, '');
  return NETWORK_NAMES.has(bare) || bare.includes('vorla');
}

/** Whether a name could be taken for somebody else's. */
export const imitates = (name: string): boolean => mixesAlphabets(name) || looksOfficial(name);
