import { oneOf, shortText } from '../base/json';
import { clamp } from '../base/numbers';
import { counted } from '../base/strings';
import type { RoomEntry } from '../session/records';

/** A card with the rules to accept, or a message from the channel's bot: one drawn from a list, or always the same. */
export const WELCOME_MODES = ['card', 'random', 'fixed'] as const;
export type WelcomeMode = (typeof WELCOME_MODES)[number];

export const WELCOME_MODE_LABEL: Record<WelcomeMode, string> = {
  card: 'Cartão com regras',
  random: 'Mensagem aleatória',
  fixed: 'Mensagem fixa',
};

export const WELCOME_MODE_HINT: Record<WelcomeMode, string> = {
  card: 'Quem entra vê as regras numeradas e toca em “Li e aceito” (ou “Não aceito, sair”).',
  random: 'O bot manda no canal uma mensagem sorteada da lista cada vez que alguém entra.',
  fixed: 'O bot manda no canal sempre a mesma mensagem quando alguém entra.',
};

export const WELCOME_NICK_HINT = 'Use {nick} para o apelido de quem entrou.';

export const WELCOME_TEXT_MAX = 2000;
export const WELCOME_RULES_MAX = 20;
export const WELCOME_RULE_MAX = 300;
export const WELCOME_MESSAGES_MAX = 20;
export const WELCOME_MESSAGE_MAX = 300;

/** What a newcomer is shown. */
export interface Welcome {
  text: string;
  rules: string[];
}

/** How a channel receives newcomers: the greeting, and in which way it comes. */
export interface WelcomeSettings extends Welcome {
  mode?: WelcomeMode;
  messages?: readonly string[];
}

export const welcomeModeOf = (value: unknown): WelcomeMode => oneOf(WELCOME_MODES, value, 'card');

const cleanTexts = (items: readonly unknown[], count: number, length: number): string[] =>
  items
    .map((item) => shortText(item, length))
    .filter(Boolean)
    .slice(0, count);

export const cleanWelcome = ({ text, rules }: Welcome): Welcome => ({
  text: shortText(text, WELCOME_TEXT_MAX),
  rules: cleanTexts(rules, WELCOME_RULES_MAX, WELCOME_RULE_MAX),
});

export const cleanWelcomeMessages = (messages: readonly unknown[]): string[] =>
  cleanTexts(messages, WELCOME_MESSAGES_MAX, WELCOME_MESSAGE_MAX);

/** Whether members have something new to accept. */
export const welcomeChanged = (before: Welcome, after: Welcome): boolean =>
  JSON.stringify(cleanWelcome(before)) !== JSON.stringify(cleanWelcome(after));

export const welcomeSettingsChanged = (before: WelcomeSettings, after: WelcomeSettings): boolean => {
  const greeting = ({ mode = 'card', messages = [] }: WelcomeSettings) => [mode, ...cleanWelcomeMessages(messages)];
  return welcomeChanged(before, after) || greeting(before).join('\n') !== greeting(after).join('\n');
};

export const fillNick = (message: string, nick: string): string =>
  message.replace(/\{(?:nick|apelido)\}/gi, () => nick);

export const pickWelcome = (messages: readonly unknown[], random = Math.random): string => {
  const clean = cleanWelcomeMessages(messages);
  return clean[clamp(Math.floor(random() * clean.length), 0, clean.length - 1)] ?? '';
};

/** The message that the bot would send to `nick`; the card sends none. */
export const welcomePreview = (
  mode: WelcomeMode,
  text: string,
  messages: readonly string[],
  nick: string,
  random = Math.random,
): string => {
  if (mode === 'random') return fillNick(pickWelcome(messages, random), nick);
  return mode === 'fixed' ? fillNick(text.trim(), nick) : '';
};

/** What saving `after` over `before` does. */
export const welcomeSummary = (before: WelcomeSettings, after: WelcomeSettings): string => {
  if (!welcomeSettingsChanged(before, after)) return 'Nada mudou.';
  const { mode = 'card', messages = [] } = after;
  const { text, rules } = cleanWelcome(after);
  if (rules.length) return `${counted(rules.length, 'regra')} · quem entra aceita antes de falar`;
  if (mode !== 'card') {
    const speaks = mode === 'fixed' ? !!text : cleanWelcomeMessages(messages).length > 0;
    return speaks
      ? 'Só a mensagem do bot: quem entra fala na hora, sem regras a cumprir.'
      : 'Falta a mensagem do bot: quem entra não recebe nada.';
  }
  return text
    ? 'Só a mensagem: quem entra vê o cartão, sem regras a cumprir.'
    : 'Vai tirar a mensagem e as regras do canal.';
};

/** Why the user may not schedule an event in a room; empty when they may. */
export const eventBlockReason = (room: {
  kind: RoomEntry['kind'];
  oper: boolean;
  registered: boolean;
  eventsOn: boolean;
  /** The user's role may schedule events. */
  allowed: boolean;
}): string => {
  if (room.kind !== 'channel') return 'Eventos são marcados em canais.';
  if (room.oper) return '';
  if (!room.registered) return 'Fórum, eventos e sessões de voz só existem em canal registrado.';
  if (!room.eventsOn) return 'Os eventos estão desligados neste canal.';
  return room.allowed ? '' : 'Você não pode marcar eventos neste canal.';
};
