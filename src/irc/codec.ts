import { toBase64 } from '../base/bytes';
import { cutBytes } from '../base/strings';

export interface IrcMessage {
  tags: Map<string, string>;
  /** "nick!user@host" or a server name; empty when the line has none. */
  prefix: string;
  command: string;
  params: string[];
}

/** The protocol's longest line, in bytes without CR LF (RFC 1459, 2.3). */
const LINE_MAX = 510;
const IRC_NICK_MAX = 30;

const TAG_ESCAPES = new Map([
  [':', ';'],
  ['s', ' '],
  ['\\', '\\'],
  ['r', '\r'],
  ['n', '\n'],
]);

const parseTag = (tag: string): [string, string] => {
  const [key = ''] = tag.split('=', 1);
  return [key, tag.slice(key.length + 1).replace(/\\([:s\\rn])/g, (_, code: string) => TAG_ESCAPES.get(code)!)];
};

/** The text up to the first space and what follows the blanks after it. */
const splitWord = (text: string): [word: string, rest: string] => {
  const space = text.indexOf(' ');
  return space < 0 ? [text, ''] : [text.slice(0, space), text.slice(space).trimStart()];
};

/** Reads one received line, with its IRCv3 tags; null when it is empty or malformed. */
export const parseIrcLine = (line: string): IrcMessage | null => {
  let rest = line.replace(/(?<![\r\n])[\r\n]+$/, '');
  const takeSection = (mark: string): string => {
    if (!rest.startsWith(mark)) return '';
    const [word, after] = splitWord(rest);
    rest = after;
    return word.slice(1);
  };
  const tags = takeSection('@');
  const prefix = takeSection(':');
  const [command, args] = splitWord(rest);
  if (!command) return null;

  const params: string[] = [];
  for (rest = args; rest; ) {
    if (rest.startsWith(':')) {
      params.push(rest.slice(1));
      break;
    }
    const [param, after] = splitWord(rest);
    params.push(param);
    rest = after;
  }
  return { tags: new Map(tags ? tags.split(';').map(parseTag) : []), prefix, command: command.toUpperCase(), params };
};

const TEXT_COMMANDS = new Set(['PRIVMSG', 'NOTICE', 'PART', 'QUIT', 'TOPIC', 'USER']);

/** Only the last parameter may hold spaces. */
export const formatIrcLine = (command: string, ...params: string[]): string => {
  const word = command.toUpperCase();
  const written = params.map((param, index) => {
    const clean = param.replace(/[\r\n\0]/g, '');
    const isText = TEXT_COMMANDS.has(word) && (index > 0 || word === 'QUIT');
    const needsColon = clean === '' || clean.includes(' ') || clean.startsWith(':') || isText;
    return index === params.length - 1 && needsColon ? `:${clean}` : clean;
  });
  return cutBytes([word, ...written].join(' '), LINE_MAX);
};

export const nickValido = (text: string): boolean =>
  /^[A-Za-z[\]\\`_^{|}][A-Za-z0-9\-[\]\\`_^{|}]*$/.test(text) && text.length <= IRC_NICK_MAX;

export const canalValido = (text: string): boolean => /^[#&][^\s,\x07]{1,49}$/.test(text);

/** The nick to try when `base` is taken, for the n-th time. */
export const nickAlternativo = (base: string, n: number): string => {
  const suffix = `_${n}`;
  return base.slice(0, IRC_NICK_MAX - suffix.length) + suffix;
};

export const nickDoPrefixo = (prefix: string): string => prefix.split('!', 1)[0]!;

export const normalizaHost = (host: string): string => host.trim().toLowerCase().replace(/\.$/, '');

export const textoSemCores = (text: string): string =>
  text.replace(/\x03(?:\d{1,2}(?:,\d{1,2})?)?|[\x02\x0f\x11\x16\x1d\x1e\x1f]/g, '');

/** Hex colours (`\x04`) and control characters without a meaning here. What remains are CTCP's \x01 and the formats. */
const UNPRINTABLE = /\x04(?:[\da-f]{6}(?:,[\da-f]{6})?)?|[\x05-\x08\x0b\x0c\x0e\x10\x12-\x15\x17-\x1c\x7f]/gi;

export const withoutUnprintable = (text: string): string => text.replace(UNPRINTABLE, '');

/** The PLAIN message of RFC 4616, in base64. */
export const saslPlain = (user: string, password: string): string =>
  toBase64(new TextEncoder().encode(`\0${user}\0${password}`));
