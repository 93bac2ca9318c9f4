import { handleOf } from './nick';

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

/**
 * The skeleton of a name, like that of UTS #39: the same for two names that people can't tell apart at a glance. A small
 * l, a capital i and a one are the same stroke.
 */
const glanceOf = (name: string): string =>
  (PLAIN.test(name) ? name : Array.from(name.normalize('NFKC'), (letter) => TWINS.get(letter) ?? letter).join(''))
    .toLowerCase()
    .replace(/[1iı]/g, 'l')
    .replaceAll('0', 'o');

interface Named {
  id: string;
  name: string;
  /** Whose name it is, where the entry is a conversation. */
  dmUserId?: string;
}

/** Disambiguates the people of a list whose names look the same: their accounts, by user id, are shown too. */
export function namesakes(list: readonly Named[], me: string): ReadonlyMap<string | undefined, string> {
  const first = new Map<string, string>();
  const accounts = new Map<string, string>();
  for (const { id, name, dmUserId: userId = id } of list) {
    // Neither channels nor the people of partner networks have an account.
    if (!userId.startsWith('@')) continue;
    const look = glanceOf(name);
    const other = first.get(look) ?? userId;
    first.set(look, other);
    if (other !== userId) for (const one of [other, userId]) accounts.set(one, handleOf(one, me));
  }
  return accounts;
}
