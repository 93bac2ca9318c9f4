import { letters } from '../base/strings';
import { BUILTIN_COMMANDS } from './commandWords';
import { imitates, isOfficial, mixesAlphabets } from './lookalikes';

export const NICK_MIN = 2;
export const NICK_MAX = 20;
/**
 * Letters and numbers of any script and some signs. No number, "-", "|", "^" or "/" at the head, and no Hangul filler,
 * which is a letter that shows as a blank.
 */
export const NICK_RE = /^(?![\p{N}\-|^/])(?!.*[\u115f\u1160\u3164\uffa0])[\p{L}\p{N}_\-|^()[\]{}/\\]{2,20}$/u;
const NICK_CHARACTERS = /^(?!.*[\u115f\u1160\u3164\uffa0])[\p{L}\p{N}_\-|^()[\]{}/\\]+$/u;

/** Width of a column of nicks, in characters. */
export const NICK_COL_EXTRA = 3;
export const NICK_COL_MIN = 5;
export const NICK_COL_MAX = 48;

export const isValidNick = (text: string): boolean => NICK_RE.test(text);

/** Why somebody can't take a nick. */
export const nickError = (text: string): string | null => {
  if (/\s/.test(text)) return 'O apelido não pode ter espaço.';
  if (letters(text) < NICK_MIN) return `O apelido precisa de pelo menos ${NICK_MIN} caracteres.`;
  if (letters(text) > NICK_MAX) return `O apelido pode ter até ${NICK_MAX} caracteres.`;
  if (mixesAlphabets(text)) return 'Use letras de um alfabeto só: misturadas, elas imitam outro apelido.';
  if (isOfficial(text)) return 'Esse apelido parece ser da própria rede. Escolha outro.';
  if (isValidNick(text)) return null;
  return NICK_CHARACTERS.test(text)
    ? 'O apelido não pode começar com número, - | ^ ou /.'
    : 'Use letras, números ou _ - | ^ ( ) { } [ ] / \\ (sem número no começo).';
};

/** The "gato" of "@gato:servidor"; any other text as it is. */
export const localpart = (text: string): string => /^@([^:]+)/.exec(text)?.[1] ?? text;

/**
 * Tells an account from all others, whatever name it shows: "@gato", or the whole id if its server isn't that of `me`.
 */
export const handleOf = (userId: string, me: string): string =>
  userId.endsWith(me.slice(me.indexOf(':'))) ? localpart(userId).replace(/^@?/, '@') : userId;

/** The account to show beside a name that isn't its own: anybody can take any nick. */
export function accountBeside(name: string, userId: string, me: string): string {
  const handle = handleOf(userId, me);
  return handle === `@${name}` ? '' : handle;
}

/** A name that somebody typed with the sign of its role, such as "@lontra". */
export const withoutRoleSign = (typed = ''): string => typed.replace(/^[~&@%+]/, '');

/**
 * The nick to show for a user: the display name where it is a valid nick that imitates no other, else what the user id
 * begins with. In a single room anybody can take any name.
 */
export const nickOf = (userId: string, displayName = ''): string => {
  const name = displayName.trim();
  const isTheirs = isValidNick(name) && (!imitates(name) || isOfficial(localpart(userId)));
  return isTheirs ? name : localpart(userId);
};

/** The nick of a user id; with their network for people of partner networks, whose ids are "irc:network:nick". */
export const personLabel = (id: string): string => localpart(id).replace(/^irc:([^:]+):(.+)/, '$2 ($1)');

/** The name of the channel that somebody typed, without "#" and server; empty when it can't be one. */
export const normalizeChannel = (input: string): string => {
  const name = input.trim().replace(/^#/, '').split(':', 1)[0]!.toLowerCase();
  return /^[a-z\d][a-z\d-]{1,38}[a-z\d]$/.test(name) ? name : '';
};

/** An alias name in its normalized form: lower case, without the slash. */
export const aliasKey = (name: string): string => name.replace(/^\//, '').toLowerCase();

export const takenName = (key: string): string => `/${key} já é um comando do app; escolha outro nome`;

export const aliasNameError = (name: string): string | null => {
  const key = aliasKey(name);
  if (!/^[a-z\d_-]{1,20}$/.test(key)) return 'nome do alias: 1 a 20 letras sem acento, números, _ ou -';
  return BUILTIN_COMMANDS.has(key) ? takenName(key) : null;
};

const columnWidth = (characters: number): number =>
  Math.round(Math.min(NICK_COL_MAX, Math.max(NICK_COL_MIN, characters)));

/** The width that a column needs for these nicks. Dormant, like `nickColumnWidth`: no look has such a column yet. */
export const nickColumnFit = (nicks: readonly string[]): number =>
  columnWidth(nicks.reduce((widest, nick) => Math.max(widest, letters(nick)), 0) + NICK_COL_EXTRA);

/** The stored width of the column, a number or its text, but no less than the minimum. */
export const nickColumnWidth = (value: unknown, minimum = NICK_COL_MIN): number => {
  const stored = typeof value === 'string' && value.trim() ? Number(value) : value;
  return Math.max(columnWidth(minimum), Number.isFinite(stored) ? columnWidth(stored as number) : 0);
};
