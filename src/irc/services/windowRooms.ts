// Translates an IRC window into the chat session's records, memoized by context, so that they keep their identity.

import { keptWith } from '../../base/keptWith';
import type { Shown } from '../../session/lines/lineRoom';
import type { ChatLine, MemberEntry, RoomEntry } from '../../session/records';
import { idSalaExterna, PREFIXO_SALA_EXTERNA } from '../../session/rooms/externalRooms';
import { topicText } from '../../text/chatTexts';
import { HALF_OPERATOR, OPERATOR, OWNER_POWER, VOICE } from '../../text/levels';
import { mentions } from '../../text/names';
import { nickIn, signsIn } from '../client';
import { type IrcWindow, type IrcWindowLine, isSaid, sameName } from '../clientState';
import { textoSemCores } from '../codec';
import { isChannel } from '../partnerNetwork';

export interface WindowContext {
  redeId: string;
  redeNome: string;
  /** The user's current nick on this network. */
  nick: string;
  meuUserId: string;
  /** The ids, in lower case, of the people whose lines the user doesn't want to see. */
  bloqueados?: ReadonlySet<string>;
}

/**
 * Caches in two levels, first by context, then by the source object. Callers must pass the same
 * context object while nothing in it changes, and a changed window or line must be a new object,
 * or the old record comes back.
 */
function once<Key extends object, T>(make: (key: Key, context: WindowContext) => T) {
  const madeFor = keptWith((context: WindowContext) => keptWith((key: Key) => make(key, context)));
  return (key: Key, context: WindowContext): T => madeFor(context)(key);
}

const personId = (nick: string, { redeId }: WindowContext): string => `${PREFIXO_SALA_EXTERNA}${redeId}:${nick}`;

const authorId = ({ minha, de = '' }: IrcWindowLine, context: WindowContext): string =>
  minha ? context.meuUserId : personId(de, context);

/**
 * The set holds whole person ids in lower case, not bare nicks, so the id is built and lowered
 * before the lookup. The same nick on another network is not affected.
 */
export const isBlocked = (nick: string, context: WindowContext): boolean =>
  !!context.bloqueados?.size && context.bloqueados.has(personId(nick, context).toLowerCase());

/**
 * The user's own lines and lines without an author are shown whatever the block list says.
 */
const isShown = ({ de, minha }: IrcWindowLine, context: WindowContext): boolean =>
  !!minha || !de || !isBlocked(de, context);

/**
 * Takes blocked people out of the unread count. With naoLidas at 3, the last three lines that
 * others said are looked at; if one is from a blocked nick, the result is 2. Zero must return
 * early, because slice(-0) would take all the lines.
 */
function unreadIn({ linhas, naoLidas }: IrcWindow, context: WindowContext): number {
  if (!naoLidas || !context.bloqueados?.size) return naoLidas;
  const unread = linhas.filter((line) => isSaid(line) && !line.minha).slice(-naoLidas);
  return unread.filter((line) => isShown(line, context)).length;
}

export const resumoDaJanela = once((window: IrcWindow, context): RoomEntry => {
  const { nome, linhas, topico = '', pessoas = [] } = window;
  const id = idSalaExterna(context.redeId, nome);
  // The preview skips joins, notices and blocked people. If no line is left, lastTs still takes
  // the time of the newest line of any kind, and 0 for an empty window.
  const last = linhas.findLast((line) => isSaid(line) && isShown(line, context));
  return {
    id,
    ...(isChannel(nome)
      ? { kind: 'channel', name: nome.slice(1), alias: nome, topic: topico }
      : { kind: 'dm', name: nome, alias: '', topic: '', dmUserId: idSalaExterna(context.redeId, nome) }),
    unread: unreadIn(window, context),
    highlight: 0,
    lastBody: textoSemCores(last?.texto ?? ''),
    lastSender: last?.de ?? '',
    lastSenderId: last ? authorId(last, context) : '',
    lastTs: (last ?? linhas.at(-1))?.em ?? 0,
    joined: pessoas.length,
    encrypted: false,
    system: false,
    favorite: false,
    live: false,
    registered: true,
    notify: 'all',
    locked: {},
    minAge: 0,
    partner: context.redeNome,
  };
});

/**
 * Rewords a window line for the chat. Event texts begin with the nick, which is cut off by its
 * length: with de "bia", "bia foi tirado por op: spam" becomes "foi tirado do canal por op
 * (spam)."
 */
function wording({ tipo, texto, de = '', minha }: IrcWindowLine, context: WindowContext): Shown {
  const afterNick = texto.slice(de.length);
  if (tipo === 'msg' || tipo === 'acao') {
    // Colour codes are removed for the search only; the body keeps them.
    const mention = !minha && mentions(textoSemCores(texto), context.nick);
    return { kind: tipo === 'msg' ? 'text' : 'emote', body: texto, senderName: minha ? context.nick : de, mention };
  }
  if (tipo === 'entrada') return { kind: 'join', body: 'entrou no canal.' };
  if (tipo === 'nick') return { kind: 'join', body: `agora se chama ${afterNick.replace(' agora é ', '')}.` };
  if (tipo === 'saida') {
    const [, by = ''] = afterNick.match(/^ foi tirado por ([^\s:]+)/) ?? [];
    const left = afterNick.startsWith(' saiu da rede') ? 'saiu da rede' : 'saiu do canal';
    const went = by ? `foi tirado do canal por ${by}` : left;
    // The reason is the words of whoever did the removing, so it is left out when that person is
    // blocked.
    const reason = !isBlocked(by, context) && afterNick.match(/: (.+)/s)?.[1];
    return { kind: 'leave', body: `${went}${reason ? ` (${reason})` : ''}.` };
  }
  if (tipo === 'topico' && de) return { kind: 'topic', body: topicText(texto.replace('Tópico:', '')) };
  return { kind: 'service', sender: 'Servidor', senderName: 'Servidor', body: texto };
}

/**
 * The wording is spread last because it overrides the defaults above it: a service line replaces
 * the sender, and a message sets its own mention.
 */
const chatLine = once(
  (line: IrcWindowLine, context): ChatLine => ({
    id: `${PREFIXO_SALA_EXTERNA}${context.redeId}:${line.id}`,
    ts: line.em,
    sender: authorId(line, context),
    senderName: line.de ?? '',
    pending: line.envio === 'saindo',
    failed: line.envio === 'falhou',
    mention: false,
    ...wording(line, context),
  }),
);

/**
 * Cached by the array, and each line by itself: after a new line the list is rebuilt, but the
 * older records stay the same objects.
 */
const chatLines = once((lines: readonly IrcWindowLine[], context) =>
  lines.filter((line) => isShown(line, context)).map((line) => chatLine(line, context)),
);

export const linhasDaJanela = ({ linhas }: IrcWindow, context: WindowContext): ChatLine[] => chatLines(linhas, context);

const POWERS: Record<string, number> = { '~': OWNER_POWER, '&': 100, '@': OPERATOR, '%': HALF_OPERATOR, '+': VOICE };

/**
 * The strongest sign wins, and an entry without signs has power 0. Every sign that signsIn returns
 * must be listed in POWERS, as a missing one would give NaN and upset the sorting of members.
 */
export const poderDoPrefixo = (entry: string): number =>
  [...signsIn(entry)].reduce((power, sign) => Math.max(power, POWERS[sign]!), 0);

const collator = new Intl.Collator('pt-BR');

const member = (entry: string, context: WindowContext): MemberEntry => {
  const name = nickIn(entry);
  // The user's own entry gets the account's id, as their own lines do, so that both point to one
  // person.
  return {
    id: sameName(name, context.nick) ? context.meuUserId : personId(name, context),
    name,
    presence: 'online',
    power: poderDoPrefixo(entry),
    typing: false,
    muted: false,
  };
};

/**
 * Strongest first, then by name in Portuguese order. The map makes a new array, so sorting leaves
 * the window's own list alone.
 */
const memberList = once((people: readonly string[], context) =>
  people.map((entry) => member(entry, context)).sort((a, b) => b.power - a.power || collator.compare(a.name, b.name)),
);

export const membrosDaJanela = ({ pessoas }: IrcWindow, context: WindowContext): MemberEntry[] =>
  pessoas ? memberList(pessoas, context) : [];
