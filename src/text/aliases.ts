import { record } from '../base/json';
import { characters, fold } from '../base/strings';
import { type AliasContext, type AliasTable, expandAlias } from './aliasTemplate';
import { colorCode, FMT, inColor } from './format';
import { aliasKey, aliasNameError } from './nick';

export interface AliasStyle {
  bold?: boolean;
  italic?: boolean;
  underline?: boolean;
  /** Takes the place of both colours. */
  rainbow?: boolean;
  fg?: number;
  bg?: number;
}

export const RAINBOW_COLORS: readonly number[] = [4, 7, 8, 9, 11, 12, 6, 13];

/** Gives each character the next colour of the rainbow; white space takes none. */
export const rainbowText = (text: string, bold = false): string => {
  let painted = 0;
  const colored = characters(text).map((character) =>
    /\s/.test(character) ? character : colorCode(RAINBOW_COLORS[painted++ % RAINBOW_COLORS.length]!) + character,
  );
  return (bold ? FMT.bold : '') + colored.join('') + FMT.reset;
};

/** Turns a plain text into the text of an alias. */
export const styleAliasText = (text: string, style: AliasStyle = {}): string => {
  const plain = text.trim();
  if (!plain) return '';
  const { bold, italic, underline, rainbow, fg, bg } = style;
  const slanted = (italic ? FMT.italic : '') + (underline ? FMT.underline : '');
  if (rainbow) return slanted + rainbowText(plain, bold);
  const colored = fg === undefined && bg === undefined ? plain : inColor(plain, fg, bg);
  const styled = (bold ? FMT.bold : '') + slanted + colored;
  return styled === plain ? plain : styled + FMT.reset;
};

/** A name for the alias of this text; may be empty. */
export const suggestAliasName = (text: string): string =>
  fold(text)
    .replace(/[^a-z\d]/g, '')
    .slice(0, 8);

/** The aliases that everybody has from the start. */
export const DEFAULT_ALIASES: ReadonlyMap<string, { text: string; description: string }> = new Map([
  ['hua', { text: rainbowText('HUAHUAHUAHUA', true), description: 'Risada em arco-íris' }],
  ['kkk', { text: styleAliasText('KKKKKKKKKK', { bold: true, fg: 8 }), description: 'Risada amarela' }],
  ['rs', { text: styleAliasText('rsrsrsrs', { fg: 9 }), description: 'Risada discreta' }],
  ['ksks', { text: styleAliasText('ksksksks', { bold: true, fg: 13 }), description: 'Risadinha rosa' }],
  ['haha', { text: styleAliasText('HAHAHAHA', { bold: true, fg: 7 }), description: 'Gargalhada laranja' }],
  ['aff', { text: styleAliasText('aff...', { italic: true, fg: 4 }), description: 'Desânimo vermelho' }],
  ['eita', { text: styleAliasText('EITA!', { bold: true, fg: 12 }), description: 'Surpresa azul' }],
  ['uau', { text: rainbowText('UAU!', true), description: 'Espanto colorido' }],
  ['ok', { text: styleAliasText('beleza!', { bold: true, fg: 3 }), description: 'Tudo certo, em verde' }],
  ['bye', { text: styleAliasText('tchau, até mais!', { italic: true, fg: 6 }), description: 'Despedida roxa' }],
]);

/** Dormant: the session leaves out those that the user took away. */
export const defaultAliasTexts = (): AliasTable =>
  new Map([...DEFAULT_ALIASES].map(([name, { text }]) => [name, text]));

/** Room state with a channel's aliases. */
export const CHANNEL_ALIASES_EVENT = 'net.brevantis.aliases';
export const CHANNEL_ALIASES_MAX = 20;
export const CHANNEL_ALIAS_TEXT_MAX = 400;
export const CHANNEL_ALIAS_MIN_POWER = 50;

export const channelAliasesOf = (content: unknown): AliasTable => {
  const table = new Map<string, string>();
  for (const [name, text] of Object.entries(record(record(content).aliases))) {
    if (table.size === CHANNEL_ALIASES_MAX) break;
    if (typeof text === 'string' && text.trim() && !aliasNameError(name))
      table.set(aliasKey(name), text.slice(0, CHANNEL_ALIAS_TEXT_MAX));
  }
  return table;
};

/** Why a channel with these aliases can't have this one, or null. */
export const channelAliasError = (existing: AliasTable, name: string, text: string): string | null => {
  const error = aliasNameError(name);
  if (error) return error;
  if (!text.trim()) return 'escreva o texto do alias';
  if (text.length > CHANNEL_ALIAS_TEXT_MAX) return `texto do alias: até ${CHANNEL_ALIAS_TEXT_MAX} caracteres`;
  return existing.has(aliasKey(name)) || existing.size < CHANNEL_ALIASES_MAX
    ? null
    : `o canal já tem ${CHANNEL_ALIASES_MAX} aliases`;
};

export const canEditChannelAliases = (level: number): boolean => level >= CHANNEL_ALIAS_MIN_POWER;

export const testAlias = (template: string, args: string, context: AliasContext = {}): string =>
  expandAlias(template, args, context);

/** One table of three; on the same name the later one wins. */
export const mergeAliases = (first: AliasTable, second: AliasTable, third: AliasTable): AliasTable =>
  new Map([...first, ...second, ...third]);
