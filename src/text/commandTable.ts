/*
 * Turns the parts of a typed slash command into a plain `ParsedInput` value and carries nothing
 * out itself. The table at the end picks a reader by the command's word; synonyms share one
 * reader, and small factories build readers for families of similar commands. Wrong input isn't
 * thrown but returned as an `error` value holding the usage text. Readers use `rest` where the
 * typed spacing must survive and `words` where single arguments count. The table refers to the
 * readers while the module loads, so they must be declared above it.
 */
import type { PresenceState } from '../session/records';
import { parseClip } from './clips';
import type { CommandWord } from './commandWords';
import { isIPTarget } from './ipBans';
import { aliasKey, aliasNameError, nickError, normalizeChannel, withoutRoleSign } from './nick';
import { questionError } from './questions';

/** What a line from the composer asks for. */
export type ParsedInput =
  | { kind: 'text' | 'emote' | 'question'; body: string }
  | { kind: 'join'; channel: string; key?: string }
  | { kind: 'part' | 'info' | 'clear' | 'nudge' | 'helpChannel' }
  /** Without a topic, the present one is shown. */
  | { kind: 'topic'; topic?: string }
  | { kind: 'nick'; name: string }
  /** Without fields, the present status is shown. */
  | { kind: 'status'; presence?: Exclude<PresenceState, 'offline'>; message?: string }
  | { kind: 'msg'; to: string; body: string }
  | { kind: 'kick' | 'ban'; who: string; reason: string }
  | { kind: 'unban' | 'whois'; who: string }
  /** An empty `spec` asks to show the modes. */
  | { kind: 'mode'; spec: string }
  /** An empty `change` asks to show the own modes. */
  | { kind: 'umode'; change: string; who?: string }
  | { kind: 'watch'; channel: string }
  | { kind: 'oper'; op: 'sajoin' | 'sapart' | 'gban' | 'ungban' | 'vhost' | 'sanick'; who: string; arg: string }
  /** An empty `duration` is a ban without end. */
  | { kind: 'gline'; op: 'add'; target: string; duration: string; reason: string }
  | { kind: 'gline'; op: 'remove'; target: string }
  | { kind: 'gline'; op: 'list' }
  | { kind: 'aliases'; op: 'generator' | 'view' | 'list' }
  | { kind: 'aliases'; op: 'remove'; name: string }
  | { kind: 'aliases'; op: 'add'; name: string; text: string }
  | { kind: 'list'; pattern: string }
  | { kind: 'clip'; title: string; seconds: number }
  /** A refusal; the composer shows the message and keeps the line. */
  | { kind: 'error'; message: string };

/** A command as typed: its word, what follows it, the same in words, and the channel it was typed in. */
interface Typed {
  /**
   * Kept so that a usage text can name the synonym that was typed, such as `/kline` instead of
   * `/gline`.
   */
  word: string;
  rest: string;
  words: string[];
  chan: string;
}

export const STATUS_MAX = 120;

export const refuse = (message: string): ParsedInput => ({ kind: 'error', message });

/**
 * Cuts the first word and the white space after it, but leaves the spacing and line breaks of the
 * remainder, which joining `words` would lose.
 */
const afterFirstWord = (text: string): string => text.replace(/^\S+\s*/, '');

/**
 * Keys are lower case and looked up as they are, so a caller must lower the word first. `offline`
 * is left out by the type: nobody can choose it.
 */
const PRESENCES = new Map<string, Exclude<PresenceState, 'offline'>>([
  ['available', 'online'],
  ['online', 'online'],
  ['disponivel', 'online'],
  ['disponível', 'online'],
  ['away', 'unavailable'],
  ['ausente', 'unavailable'],
  ['busy', 'busy'],
  ['ocupado', 'busy'],
  ['ocupada', 'busy'],
]);

/**
 * Shared by `/status word` and by the commands that are themselves a presence word, such as
 * `/away`.
 */
export const statusCommand = (word: string, message: string): ParsedInput => {
  const presence = PRESENCES.get(word);
  if (!presence) return refuse('uso: /status away|busy|available mensagem');
  // Measured before trimming, so blanks at the ends count towards the limit.
  if (message.length > STATUS_MAX) return refuse(`mensagem de status: até ${STATUS_MAX} letras`);
  return { kind: 'status', presence, message: message.trim() };
};

const join = ({ words: [name = '', key] }: Typed): ParsedInput => {
  const channel = normalizeChannel(name);
  if (!channel) return refuse('uso: /join #canal [senha]');
  // Without a password the field is left out altogether, not set to undefined.
  return key ? { kind: 'join', channel, key } : { kind: 'join', channel };
};

const topic = ({ rest }: Typed): ParsedInput => (rest ? { kind: 'topic', topic: rest } : { kind: 'topic' });

const nick = ({ word, rest }: Typed): ParsedInput => {
  const usage = `uso: /${word} apelido (de 2 a 20 caracteres, sem espaço)`;
  if (!rest) return refuse(usage);
  // The whole rest is checked, not just its first word, so a nick typed with a space isn't
  // silently cut short.
  const error = nickError(rest);
  return error ? refuse(`${error} ${usage}`) : { kind: 'nick', name: rest };
};

/**
 * `back` is no key of `PRESENCES`, hence the translation. A bare `/away` sets the presence with an
 * empty message, unlike a bare `/status`, which asks for the present one.
 */
const presence = ({ word, rest }: Typed): ParsedInput => statusCommand(word === 'back' ? 'available' : word, rest);

const msg = ({ rest, words }: Typed): ParsedInput =>
  words.length < 2 ? refuse('uso: /msg pessoa texto') : { kind: 'msg', to: words[0]!, body: afterFirstWord(rest) };

/**
 * Makes the readers of `/kick` and `/ban`. The reason may be empty; only the person is required.
 */
const remove =
  (kind: 'kick' | 'ban') =>
  ({ rest, words }: Typed): ParsedInput =>
    rest
      ? { kind, who: withoutRoleSign(words[0]), reason: afterFirstWord(rest) }
      : refuse(`uso: /${kind} pessoa motivo`);

/** "/mode #canal +m" counts only in that channel. */
const mode = ({ rest, words: [first = ''], chan }: Typed): ParsedInput => {
  const spec = afterFirstWord(rest);
  // Without a channel in front the whole rest is the spec: `/mode +m` gives `+m`. A lone `#`
  // doesn't count as a channel, and a spec with a line break is passed on with the channel's name
  // still in it.
  if (!/^#./.test(first) || /[\n\r\u2028\u2029]/.test(spec)) return { kind: 'mode', spec: rest };
  return chan && first.toLowerCase() !== chan.toLowerCase()
    ? refuse(`abra ${first} para mudar os modos dele (aqui é ${chan})`)
    : { kind: 'mode', spec };
};

/**
 * Writes a role command as a mode change with one letter for each person: `/op ana bia` becomes
 * `+oo ana bia`.
 */
const role =
  (sign: '+' | '-', letter: 'o' | 'v') =>
  ({ word, words }: Typed): ParsedInput =>
    words.length > 0
      ? { kind: 'mode', spec: `${sign}${letter.repeat(words.length)} ${words.join(' ')}` }
      : refuse(`uso: /${word} pessoa`);

const umode = ({ words: [first = '', change] }: Typed): ParsedInput => {
  // A sign in front marks a change of the user's own modes; an empty line falls here too and asks
  // to show them.
  if (!first || /^[+-]/.test(first)) return { kind: 'umode', change: first };
  // The first word is a person here, so a change must follow; only the second word is read as the
  // change.
  return change ? { kind: 'umode', who: withoutRoleSign(first), change } : refuse('uso: /umode +R ou /umode pessoa +B');
};

const whois = ({ words }: Typed): ParsedInput => {
  // Tests the name after the role sign is taken off, so input with nothing left gets the usage
  // text.
  const who = withoutRoleSign(words[0]);
  return who ? { kind: 'whois', who } : refuse('uso: /whois pessoa');
};

/**
 * The type of `op` is drawn from `ParsedInput`, so a new operation has to be added to that union
 * first.
 */
const oper =
  (op: Extract<ParsedInput, { kind: 'oper' }>['op'], hint: string) =>
  ({ rest, words }: Typed): ParsedInput => {
    // The trim removes the blank that an empty hint, as for `ungban`, would leave at the end.
    if (!rest) return refuse(`uso: /${op} pessoa ${hint}`.trim());
    const arg = afterFirstWord(rest);
    // Only `sanick` has its argument checked; for the other operations this is false and the
    // argument is passed on, even when empty.
    const error = op === 'sanick' && (arg ? nickError(arg) : 'Falta o novo apelido.');
    return error
      ? refuse(`${error} uso: /sanick pessoa novo-apelido (de 2 a 20 caracteres, sem espaço)`)
      : { kind: 'oper', op, who: withoutRoleSign(words[0]), arg };
  };

const banAddress = ({ word, words: [target = '', ...others] }: Typed): ParsedInput => {
  // Takes the term out of `others` if it has the right form, so this must run before the reason is
  // joined. `1H spam` gives the term `1h` and the reason `spam`; with `spam 1h` the term is empty
  // and everything is the reason. A term alone leaves no reason and is refused.
  const duration = /^\d+[mhd]$/i.test(others[0] ?? '') ? others.shift()!.toLowerCase() : '';
  const reason = others.join(' ');
  return isIPTarget(target) && reason
    ? { kind: 'gline', op: 'add', target, duration, reason }
    : refuse(`uso: /${word} ip|faixa [prazo] motivo (prazo: 30m, 1h, 7d…; sem prazo, vale até tirar)`);
};

const unbanAddress = ({ word, words: [target = ''] }: Typed): ParsedInput =>
  isIPTarget(target) ? { kind: 'gline', op: 'remove', target } : refuse(`uso: /${word} ip|faixa`);

/**
 * Fixed verbs are tried first, and whatever matches none is read as a new alias. An alias called
 * `list` can therefore be made only with `add` in front.
 */
const aliases = ({ words }: Typed): ParsedInput => {
  const [first = '', second = ''] = words;
  const verb = first.toLowerCase();
  if (!verb) return { kind: 'aliases', op: 'generator' };
  if (verb === 'view' || verb === 'ver') return { kind: 'aliases', op: 'view' };
  if (verb === 'list' || verb === 'lista') return { kind: 'aliases', op: 'list' };
  if (verb === 'del' || verb === 'rm' || verb === 'remove') {
    const name = aliasKey(second);
    return name ? { kind: 'aliases', op: 'remove', name } : refuse('uso: /aliases del comando (ex.: /aliases del hua)');
  }
  // Short form of `del`: `/aliases -hua` removes `hua`.
  if (verb.startsWith('-')) return { kind: 'aliases', op: 'remove', name: aliasKey(first.slice(1)) };

  // `add` is optional: `/aliases hua HUA` and `/aliases add hua HUA` give the same result.
  const [typed = '', ...others] = verb === 'add' ? words.slice(1) : words;
  const name = aliasKey(typed);
  // Joined from words, so line breaks or runs of blanks between them become single blanks.
  const text = others.join(' ');
  // An empty name skips the check and ends in the usage text below, which helps more than an error
  // about the name.
  const error = name && aliasNameError(name);
  if (error) return refuse(error);
  return name && text
    ? { kind: 'aliases', op: 'add', name, text }
    : refuse('uso: /aliases add comando texto (ex.: /aliases add hua HUAHUAHUA)');
};

const question = ({ rest }: Typed): ParsedInput => {
  const error = questionError(rest);
  return error ? refuse(error) : { kind: 'question', body: rest };
};

const clip = ({ rest }: Typed): ParsedInput => {
  const parsed = parseClip(rest);
  // The parser reports failure by an `error` field; its presence tells the two results apart,
  // after which title and seconds can be spread.
  return 'error' in parsed ? refuse(parsed.error) : { kind: 'clip', ...parsed };
};

const watch = ({ words }: Typed): ParsedInput => {
  const channel = normalizeChannel(words[0] ?? '');
  return channel ? { kind: 'watch', channel } : refuse('uso: /watch #canal (só operador global)');
};

/**
 * For commands that ignore what follows them. Each call returns the very same object, so whoever
 * receives it must not change it.
 */
const always = (input: ParsedInput) => () => input;

/** The parser of each command, by the word after the slash. The session carries out what it returns. */
export const READERS: Record<CommandWord, (typed: Typed) => ParsedInput> = {
  // The `Record` over `CommandWord` makes a command word without a reader a type error.
  me: ({ rest }) => (rest ? { kind: 'emote', body: rest } : refuse('uso: /me ação')),
  join,
  j: join,
  part: always({ kind: 'part' }),
  leave: always({ kind: 'part' }),
  topic,
  t: topic,
  nick,
  nickname: nick,
  away: presence,
  busy: presence,
  available: presence,
  back: presence,
  // Lowers the presence word, so `/status Away` works. The message is joined from words, so its
  // inner spacing shrinks to single blanks, whereas `/away` hands over the rest as typed.
  status: ({ words: [word = '', ...message] }) =>
    word ? statusCommand(word.toLowerCase(), message.join(' ')) : { kind: 'status' },
  msg,
  query: msg,
  info: always({ kind: 'info' }),
  kick: remove('kick'),
  ban: remove('ban'),
  unban: ({ rest, words }) => (rest ? { kind: 'unban', who: withoutRoleSign(words[0]) } : refuse('uso: /unban pessoa')),
  mode,
  op: role('+', 'o'),
  deop: role('-', 'o'),
  voice: role('+', 'v'),
  devoice: role('-', 'v'),
  clear: always({ kind: 'clear' }),
  limpar: always({ kind: 'clear' }),
  whois,
  wi: whois,
  umode,
  watch,
  sajoin: oper('sajoin', '#canal'),
  sapart: oper('sapart', '#canal motivo'),
  gban: oper('gban', 'motivo'),
  ungban: oper('ungban', ''),
  vhost: oper('vhost', 'host'),
  sanick: oper('sanick', 'novo-apelido'),
  gline: banAddress,
  kline: banAddress,
  ungline: unbanAddress,
  unkline: unbanAddress,
  glines: always({ kind: 'gline', op: 'list' }),
  klines: always({ kind: 'gline', op: 'list' }),
  help: always({ kind: 'helpChannel' }),
  ajuda: always({ kind: 'helpChannel' }),
  aliases,
  alias: aliases,
  atencao: always({ kind: 'nudge' }),
  atenção: always({ kind: 'nudge' }),
  nudge: always({ kind: 'nudge' }),
  // Never refuses; without a pattern an empty one is passed on.
  list: ({ rest }) => ({ kind: 'list', pattern: rest }),
  pergunta: question,
  clip,
};
