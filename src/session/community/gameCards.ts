import type { MatrixEvent, Room } from 'matrix-js-sdk';
import type { RoundResult } from '../../api/apps';
import { addListener } from '../../base/listeners';
import {
  CARD_MIN_INTERVAL_MS,
  cardContent,
  type GameCard,
  type GameCardInput,
  parseGameCard,
  validateCard,
} from '../../community/gameCards';
import { members } from '../members';
import { lineOf } from '../messages/messageActions';
import { memberNick } from '../rooms/names';
import { isFirstTime } from '../seen';
import { sendCommunity } from './communityEvents';

const CARDS_SEEN = 200;

export interface IncomingCard {
  roomId: string;
  lineId: string;
  card: GameCard;
  sender: string;
  senderName: string;
  ts: number;
}

export interface CardAnswer {
  card: GameCard;
  choice: string;
  /** What the product API says to an answer in a round. */
  answered?: unknown;
}

export const gameCardsState = () => ({
  /** What the user chose on game cards, by the line's id. */
  cardChoices: new Map<string, string>(),
  /** When this device last sent a card, by the app. */
  lastCardAt: new Map<string, number>(),
  /** Rounds that are over, by their id. */
  roundsDone: new Map<string, RoundResult>(),
  cardListeners: new Set<(card: IncomingCard) => void>(),
  cardsSeen: new Set<string>(),
});

export const gameCards = members({
  /** Dormant, like `onCard`: only mini-apps would send cards and follow them. */
  async sendAppCard(roomId: string, app: string, appName: string, card: GameCardInput): Promise<string> {
    const now = Date.now();
    const error = validateCard(card, now);
    if (error) throw new Error(error);
    if (now - (this.lastCardAt.get(app) ?? 0) < CARD_MIN_INTERVAL_MS) {
      throw new Error('espere um pouco: no máximo 1 cartão a cada 2 segundos');
    }
    this.lastCardAt.set(app, now);
    return sendCommunity(this, roomId, 'm.room.message', cardContent(app, appName, card));
  },

  /**
   * Chooses on a card. Only a card of a round sends the choice to the product API, which takes the first one.
   * Optimistic update: the choice shows at once, and is rolled back when the request fails.
   */
  async answerCard(roomId: string, lineId: string, choice: string): Promise<CardAnswer> {
    const line = lineOf(this, roomId, lineId);
    const card = line?.gameCard;
    if (!card) throw new Error('cartão não encontrado');
    const { app, choices, round, ends } = card;
    if (choices && !choices.some(({ id }) => id === choice)) throw new Error('opção desconhecida');
    if (!round) return { card, choice };
    if (line.cardChoice) throw new Error('você já respondeu');
    if (ends !== undefined && ends <= this.serverNow()) throw new Error('a rodada já acabou');
    if (!this.product) throw new Error('sem conexão com a API');
    this.setCardChoice(lineId, choice);
    try {
      return { card, choice, answered: await this.product.answerRound(app, roomId, round, choice) };
    } catch (error) {
      if (!(error as Error).message.includes('já respondeu')) this.setCardChoice(lineId, null);
      throw error;
    }
  },

  /** Shows a choice on a card, or none. All timelines are redrawn, since any of them may hold the card. */
  setCardChoice(lineId: string, choice: string | null): void {
    if (choice === null) this.cardChoices.delete(lineId);
    else this.cardChoices.set(lineId, choice);
    this.emit();
  },

  /** How the round of a card stands; it also brings back what the user answered before the app started. */
  async cardRound(roomId: string, lineId: string): Promise<RoundResult | null> {
    const { app = '', round } = lineOf(this, roomId, lineId)?.gameCard ?? {};
    if (!round || !this.product) return null;
    const done = this.roundsDone.get(round);
    if (done) return done;
    const state = await this.product.round(app, roomId, round);
    const isOver = state.ends_at !== undefined && state.ends_at <= this.serverNow();
    if (state.closed || (isOver && state.answer)) this.roundsDone.set(round, state);
    const value = state.mine?.value;
    if (value && value !== this.cardChoices.get(lineId)) this.setCardChoice(lineId, value);
    return state;
  },

  onCard(listener: (card: IncomingCard) => void): () => void {
    return addListener(this.cardListeners, listener);
  },

  async maybeCard(event: MatrixEvent, room: Room): Promise<void> {
    if (!this.cardListeners.size) return;
    await this.client.decryptEventIfNeeded(event);
    const { id, type, sender, senderName, ts, content, redacted } = this.lineEvent(event);
    const card = type === 'm.room.message' && !redacted && parseGameCard(content);
    if (!card || !isFirstTime(this.cardsSeen, id, CARDS_SEEN)) return;
    const { roomId } = room;
    const incoming = { roomId, lineId: id, card, sender, senderName: memberNick(room, sender, senderName), ts };
    for (const listener of this.cardListeners) listener(incoming);
  },
});
