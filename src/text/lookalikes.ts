/** Homoglyphs: letters of other alphabets, each before the Latin one that it is drawn like. */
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

/** The skeleton of a name, like that of UTS #39: the same for two names that people can't tell apart. */
export const lookOf = (name: string): string =>
  PLAIN.test(name)
    ? name.toLowerCase()
    : Array.from(name.normalize('NFKC'), (letter) => TWINS.get(letter) ?? letter)
        .join('')
        .toLowerCase();

const LATIN = 'a-zA-Z\\u00c0-\\u024f\\u1e00-\\u1eff';
/** Greek, Cyrillic, Armenian, Cherokee, Canadian, Coptic and Lisu letters, of which many pass for Latin ones. */
const ALIKE = '\\u0370-\\u058f\\u13a0-\\u167f\\u1f00-\\u1fff\\u2c80-\\u2cff\\ua4d0-\\ua4ff\\uab70-\\uabbf';
const MIXED_WORD = new RegExp(`[${LATIN}][${ALIKE}]|[${ALIKE}][${LATIN}]`);
const NO_LATIN = /[^\P{L}a-z\u00aa-\u024f\u1e00-\u1eff]/u;

/** Detects homographs: several alphabets in one word, or letters that pass for Latin ones among those. */
export function mixesAlphabets(name: string): boolean {
  // Signs, and the small letters of "Mª", are no other alphabet.
  const letters = name.normalize('NFC').replace(/\P{L}|[ªº]/gu, '');
  const look = lookOf(letters);
  return MIXED_WORD.test(name) || (/[a-z]/i.test(letters) && look !== letters.toLowerCase() && !NO_LATIN.test(look));
}

/** The network's services. They never count as members, founders or contacts. */
export const SERVICE_ACCOUNTS = ['chanserv', 'nickserv', 'botserv', 'operserv'];

/** A coarser skeleton, for names read at a glance: a small l, a capital i and a one are the same stroke. */
export const glanceOf = (name: string): string => lookOf(name).replace(/[1iı]/g, 'l').replaceAll('0', 'o');

/** The names by which the network and its apps speak. */
const NETWORK_NAMES = new Set([...SERVICE_ACCOUNTS, 'servidor', 'zembaroo', 'sorteio'].map(glanceOf));

/** Whether people would take a name for the network's own, whatever signs, accents and numbers it has besides. */
export function looksOfficial(name: string): boolean {
  const bare = glanceOf(name.replace(/\d+$/, ''))
    .normalize('NFD')
    .replace(/[^a-z]/g, '');
  return NETWORK_NAMES.has(bare) || bare.includes('vorla');
}

/** Whether a name could be taken for somebody else's. */
export const imitates = (name: string): boolean => mixesAlphabets(name) || looksOfficial(name);
