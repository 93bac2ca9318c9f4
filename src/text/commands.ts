import { type AliasContext, type AliasTable, expandAlias } from './aliasTemplate';
import { type ParsedInput, READERS, refuse } from './commandTable';
import { BUILTIN_COMMANDS, type CommandWord } from './commandWords';

const MAX_ALIAS_DEPTH = 3;
/** No server takes a longer message, and aliases that repeat their arguments could grow without end. */
const LINE_MAX = 65_536;

/**
 * Reads a line from the composer: a message, a command, or an alias, whose text is read again as a line.
 * `depth` counts the aliases that led here.
 */
export const parseInput = (
  line: string,
  aliases: AliasTable = new Map(),
  depth = 0,
  context: AliasContext = {},
): ParsedInput => {
  const text = line.trim();
  if (!text) return refuse('mensagem vazia');
  if (!text.startsWith('/')) return { kind: 'text', body: text };
  if (text.startsWith('//')) return { kind: 'text', body: text.slice(1) };

  const [typed = ''] = text.slice(1).split(' ', 1);
  const word = typed.toLowerCase();
  const rest = text.slice(typed.length + 1).trim();
  if (BUILTIN_COMMANDS.has(word)) {
    const words = rest ? rest.split(/\s+/) : [];
    return READERS[word as CommandWord]({ word, rest, words, chan: context.chan ?? '' });
  }
  const template = aliases.get(word);
  if (template === undefined) return refuse(`comando /${word} não existe · digite // para mandar uma barra`);
  if (depth >= MAX_ALIAS_DEPTH) return refuse(`alias /${word} chama a si mesmo`);
  const expansion = expandAlias(template, rest, context).slice(0, LINE_MAX);
  if (!expansion) return refuse(`o alias /${word} ficou vazio`);
  // Against injection: other people name the room, and that name must not make a command of a text. From the second
  // alias on it may stand among the arguments too, so only the template itself counts.
  const own = depth ? template.trim() : expandAlias(template, rest, { chan: '#', nick: '#' });
  return own.startsWith('/') ? parseInput(expansion, aliases, depth + 1, context) : { kind: 'text', body: expansion };
};

/**
 * Whether a line would ask for something else without the channel's aliases. A command that depends on them is not run:
 * whoever writes those aliases would act with the rights of the person who types one.
 */
export const dependsOnChannel = (
  line: string,
  aliases: AliasTable,
  withoutChannel: AliasTable,
  context: AliasContext,
): boolean => {
  const [all, own] = [aliases, withoutChannel].map((table) =>
    JSON.stringify(parseInput(line, table, 0, { ...context, now: 0 })),
  );
  return all !== own;
};
