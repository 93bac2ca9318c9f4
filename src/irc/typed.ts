/*
 * Turns what was typed into a result for the caller to carry out: nothing, an error text, lines to
 * send or a conversation to open. `interpretaEntrada` separates plain text from commands and looks
 * the latter up in `COMMANDS`, after `SHORT` has resolved an alias. Plain text, `join` and `msg`
 * ask `unlisted` first, whose undefined lets `??` go on. Messages pass through `say`, which splits
 * them; the other commands use `send`, which makes a single line of any length.
 */
import { own } from '../base/json';
import { byteLength } from '../base/strings';
import type { Echo } from './clientState';
import { canalValido, formatIrcLine, nickValido } from './codec';
import { forbidsPrivate, isChannel, isOutside, NO_PRIVATE, notListed, type Restriction } from './partnerNetwork';

export type IrcInputResult =
  | { tipo: 'nada' }
  | { tipo: 'erro'; texto: string }
  | { tipo: 'enviar'; linhas: string[]; eco?: Echo }
  | { tipo: 'abrir'; alvo: string };

export const GOODBYE = 'Até logo';

/** A server truncates lines at 512 bytes, after it has put the sender's address in front. */
const LINE_BYTES = 400;
/** Least room for the text, beside an absurdly long target. */
const LEAST_BYTES = 50;

/** What to do with a line that was typed in the window `alvo`. */
export function interpretaEntrada(texto: string, alvo: string, rede?: Restriction): IrcInputResult {
  const line = texto.replace(/[\r\n]+/g, ' ').trim();
  if (!line) return { tipo: 'nada' };
  // A doubled slash marks plain text and loses one of the two: `//me` is sent as `/me`.
  if (!/^\/(?!\/)/.test(line)) {
    if (!alvo) return refuse('Entre em um canal ou abra uma conversa para escrever. Use /join #canal.');
    return unlisted(alvo, rede) ?? say({ alvo, texto: line.replace(/^\//, '') });
  }
  const [word, argument] = firstWord(line.slice(1));
  const name = word.toLowerCase();
  return (
    own(COMMANDS, own(SHORT, name) ?? name)?.(argument, alvo, rede) ??
    refuse(`Comando /${name} não existe aqui. Use /join, /part, /msg, /me, /nick, /topic, /whois, /names ou /quit.`)
  );
}

const SHORT = { j: 'join', leave: 'part', query: 'msg', q: 'msg', disconnect: 'quit', w: 'whois' };

const COMMANDS: Record<string, (argument: string, alvo: string, rede: Restriction) => IrcInputResult> = {
  join(argument, _, rede) {
    // Words after the key are dropped: `sala chave mais` gives `JOIN #sala chave`.
    const [name = '', key] = argument.split(/\s+/);
    const channel = isChannel(name) ? name : `#${name}`;
    if (!canalValido(channel)) return refuse('Uso: /join #canal [senha]');
    return unlisted(channel, rede) ?? send('JOIN', channel, key);
  },
  part(argument, alvo) {
    // Without a channel in front, the whole argument is the reason for leaving the current window:
    // `/part tchau` in `#sala` gives `PART #sala :tchau`.
    const [channel, reason] = /^[#&][^ ]/.test(argument) ? firstWord(argument) : [alvo, argument];
    return isChannel(channel) ? send('PART', channel, reason) : refuse('Uso: /part [#canal] [motivo]');
  },
  msg(argument, _, rede) {
    const [alvo, texto] = firstWord(argument);
    if (!alvo) return refuse('Uso: /msg apelido texto');
    if (!isChannel(alvo) && forbidsPrivate(rede)) return refuse(NO_PRIVATE);
    return unlisted(alvo, rede) ?? (texto ? say({ alvo, texto }) : { tipo: 'abrir', alvo });
  },
  me: (texto, alvo) => (alvo ? say({ alvo, texto, acao: true }) : refuse('Abra um canal ou conversa para usar /me.')),
  nick: (nick) => (nickValido(nick) ? send('NICK', nick) : refuse('Uso: /nick novoapelido')),
  quit: (reason) => send('QUIT', reason || GOODBYE),
  topic: (topic, alvo) => (isChannel(alvo) ? send('TOPIC', alvo, topic) : refuse('Use /topic dentro de um canal.')),
  whois: (nick) => (nick ? send('WHOIS', nick) : refuse('Uso: /whois apelido')),
  names: (named, alvo) => (isChannel(named || alvo) ? send('NAMES', named || alvo) : refuse('Uso: /names #canal')),
};

function firstWord(text: string): [word: string, rest: string] {
  const [word = ''] = text.split(' ', 1);
  return [word, text.slice(word.length).trim()];
}

const refuse = (texto: string): IrcInputResult => ({ tipo: 'erro', texto });

const unlisted = (name: string, rede: Restriction): IrcInputResult | undefined =>
  isChannel(name) && isOutside(rede, name) ? refuse(notListed(name)) : undefined;

/**
 * An empty `last` is left out, so a bare `/topic` asks for the topic instead of clearing it.
 */
const send = (command: string, first: string, last?: string): IrcInputResult => ({
  tipo: 'enviar',
  linhas: [last ? formatIrcLine(command, first, last) : formatIrcLine(command, first)],
});

function say(eco: Echo): IrcInputResult {
  const line = (text: string) => formatIrcLine('PRIVMSG', eco.alvo, eco.acao ? `\x01ACTION ${text}\x01` : text);
  // The empty line measures the frame: an action to `#sala` takes 24 bytes, which leaves 376 for
  // each piece.
  const room = Math.max(LEAST_BYTES, LINE_BYTES - byteLength(line('')));
  return { tipo: 'enviar', linhas: inPieces(eco.texto, room).map(line), eco };
}

/** Splits a text into pieces of at most `bytes`. Breaks at a blank where that wastes little. */
function inPieces(text: string, bytes: number): string[] {
  const pieces: string[] = [];
  let [piece, used] = ['', 0];
  // Goes by code points, so a surrogate pair stays together.
  for (const character of text) {
    const size = byteLength(character);
    if (used + size > bytes) {
      const wordStart = piece.lastIndexOf(' ') + 1;
      // The blank stays with the piece before it. In 100 units, a last blank at index 79 gives 80,
      // past 75, so the break falls there; with none, or a much earlier one, the word is cut.
      const end = wordStart > piece.length * 0.75 ? wordStart : piece.length;
      pieces.push(piece.slice(0, end));
      piece = piece.slice(end);
      used = byteLength(piece);
    }
    piece += character;
    used += size;
  }
  // An empty text still gives one empty piece, so a bare `/me` sends an action.
  return [...pieces, piece];
}
