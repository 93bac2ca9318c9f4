import { type Json, list, number, oneOf, record, text } from '../base/json';
import { cut } from '../base/strings';
import type { ChatLine } from '../session/records';

/** The message type of a card, and the field that holds it. */
export const CARD_MSGTYPE = 'net.brevantis.card';
export const CARD_FIELD = 'net.brevantis.card';
/** The field that names the app behind a message. */
export const APP_FIELD = 'net.brevantis.app';

const MAX_BUTTONS = 5;

/** The roles that a button can ask for, by their power level. */
export const CARD_ROLE_LEVEL = { voice: 10, halfop: 25, op: 50, admin: 100, owner: 150 };

type CardRole = keyof typeof CARD_ROLE_LEVEL;

export const CARD_ROLE_LABEL: Record<CardRole, string> = {
  voice: 'quem tem voz (+)',
  halfop: 'meio-operadores (%)',
  op: 'operadores (@)',
  admin: 'administradores (&)',
  owner: 'o Founder (~)',
};

const ROLES = Object.keys(CARD_ROLE_LEVEL) as CardRole[];

export interface CardApp {
  id: string;
  name: string;
}

export interface CardButton {
  id: string;
  label: string;
  style?: 'primary' | 'danger';
  minRole?: CardRole;
}

/** A message of an app's bot with buttons; the bot keeps its state up to date by editing the message. */
export interface BotCard {
  app: CardApp;
  title?: string;
  text: string;
  buttons: CardButton[];
  /** Each person presses once. */
  once: boolean;
  /** The first press closes the card. */
  closes: boolean;
  state: {
    closed: boolean;
    /** Presses by button id. */
    counts: Record<string, number>;
    result?: string;
  };
}

const short = (value: unknown, max: number) => cut(text(value), max).trim();

function appOf(content: Json): CardApp {
  const { id, name } = record(content[APP_FIELD]);
  return { id: cut(text(id), 40), name: cut(text(name), 40) || 'App' };
}

function buttonsOf(entries: unknown): CardButton[] {
  const buttons = new Map<string, CardButton>();
  for (const entry of list(entries).slice(0, MAX_BUTTONS).map(record)) {
    const id = cut(text(entry.id), 20);
    const label = short(entry.label, 30);
    if (!id || !label || buttons.has(id)) continue;
    const style = oneOf(['primary', 'danger'], entry.style, undefined);
    const minRole = oneOf(ROLES, entry.min_role, undefined);
    buttons.set(id, { id, label, ...(style && { style }), ...(minRole && { minRole }) });
  }
  return [...buttons.values()];
}

/** An object without a prototype, since a bot may well call its button "constructor". */
function countsOf(buttons: CardButton[], counts: Json): Record<string, number> {
  const pressed = buttons
    .map(({ id }) => [id, Math.floor(number(counts[id]))] as const)
    .filter(([, count]) => count > 0);
  return Object.assign(Object.create(null), Object.fromEntries(pressed));
}

/** The card of a message, from its latest edit when that is a card too. */
export function parseCard(content: Json, edited?: Json): BotCard | undefined {
  const latest = edited?.msgtype === CARD_MSGTYPE ? edited : content;
  const card = record(latest[CARD_FIELD]);
  const words = short(card.text, 2000);
  const buttons = buttonsOf(card.buttons);
  if (latest.msgtype !== CARD_MSGTYPE || !words || !buttons.length) return;
  const state = record(card.state);
  const title = short(card.title, 80);
  const result = short(state.result, 200);
  return {
    app: appOf(latest),
    ...(title && { title }),
    text: words,
    buttons,
    once: card.once !== false,
    closes: card.closes === true,
    state: {
      closed: state.closed === true,
      counts: countsOf(buttons, record(state.counts)),
      ...(result && { result }),
    },
  };
}

/** Whether somebody of that power level may press a button, else why not. */
export function cardButtonState(
  card: BotCard,
  { minRole }: CardButton,
  power: number,
): { enabled: boolean; reason?: string } {
  if (card.state.closed) return { enabled: false, reason: 'Encerrado' };
  if (!minRole || power >= CARD_ROLE_LEVEL[minRole]) return { enabled: true };
  return { enabled: false, reason: `Só ${CARD_ROLE_LABEL[minRole]} ou acima` };
}

/** "Pizza: Qual sabor? · Queijo / Calabresa". Dormant, like `appOfContent`: no list shows a card in one line. */
export function cardSummary({ title, text: words, buttons }: BotCard): string {
  const [first = ''] = (title ? `${title}: ${words}` : words).split('\n');
  return `${cut(first, 120)} · ${buttons.map(({ label }) => label).join(' / ')}`;
}

export function appOfContent(content: Json): CardApp | undefined {
  const app = appOf(content);
  return app.id ? app : undefined;
}

/** Marks a line as an app bot's, and gives it the card that its message holds. */
export function withAppBot(line: ChatLine, content: Json, edited?: Json): ChatLine {
  const card = parseCard(content, edited);
  if (!card) return { ...line, bot: 'bot' };
  return { ...line, bot: 'bot', kind: 'text', card, body: text(edited?.body) || line.body };
}
