/*
 * Runs a raffle in a channel through one card message with buttons: people draw a number, and an
 * operator picks the winner or cancels. A click arrives at the POST route, is checked against the
 * raffle kept for the channel, and goes through press, which returns a new state without touching
 * the kept one. The card in the channel is edited first, and the kept raffle follows. Switching
 * the app on or off first cancels a raffle that is still open.
 */
import { randomInt } from 'node:crypto';
import { Hono } from 'hono';
import { type Json, text } from '../../../src/base/json';
import { CARD_FIELD, CARD_MSGTYPE, cardButtonState, parseCard } from '../../../src/community/botCards';
import { localpart } from '../../../src/text/nick';
import { saved } from '../../saved';
import { peopleIn } from '../channels/channelRooms';
import type { Channel, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { type Bot, type BotApp, botFor } from './appBots';

interface Raffle {
  /** Who takes part, in the order of their numbers. */
  entrants: string[];
  /** How it ended. */
  result?: string;
}

/** A channel's latest raffle, and the message that is its card. */
const latestOf = saved('raffle', (_: Channel): { card?: Raffle & { eventId: string } } => ({}));

const TITLE = 'Sorteio do canal';
const TEXT = 'Toque em Participar para receber o seu número. Quem cuida do canal sorteia.';

/**
 * Builds the whole card from the raffle alone, so posting, editing and checking a click agree.
 * Three entrants without a result give an open card that counts 3; a result closes it.
 */
const cardOf = ({ entrants, result }: Raffle): Json => ({
  msgtype: CARD_MSGTYPE,
  body: `${TITLE}: ${result ?? TEXT}`,
  [CARD_FIELD]: {
    title: TITLE,
    text: TEXT,
    buttons: [
      { id: 'participar', label: 'Participar', style: 'primary' },
      { id: 'sortear', label: 'Sortear', min_role: 'op' },
      { id: 'cancelar', label: 'Cancelar', style: 'danger', min_role: 'op' },
    ],
    once: true,
    state: { closed: !!result, counts: { participar: entrants.length }, result },
  },
});

/** Applies a button: returns the raffle's new state, and the reply that only the person who pressed it sees. */
async function press(bot: Bot, { entrants }: Raffle, button: string, userId: string): Promise<[Raffle, string]> {
  if (button === 'cancelar') return [{ entrants, result: 'Sorteio cancelado.' }, 'Você cancelou o sorteio.'];
  if (button === 'sortear') {
    // Entrants who have left the channel stay in the list but cannot win. If all have left, the
    // refusal is the same as for an empty raffle.
    const people = await peopleIn(bot.product, bot.channel.roomId);
    const present = entrants.filter((id) => people.includes(id));
    if (!present.length) throw new Refusal(409, 'Ninguém está participando ainda.');
    const winner = present[randomInt(present.length)]!;
    // The number comes from entrants, not from present: if the first of three has left and the
    // third wins, the number is 3, although the winner's index in present is 1.
    const result = `Saiu o número ${entrants.indexOf(winner) + 1}: ganhou ${localpart(winner)}!`;
    return [{ entrants, result }, 'Sorteio feito. Para abrir outro, desative e ative o app.'];
  }
  const own = entrants.indexOf(userId);
  if (own >= 0) throw new Refusal(409, `você já respondeu: o seu número é o ${own + 1}`);
  return [{ entrants: [...entrants, userId] }, `O seu número é o ${entrants.length + 1}. Boa sorte!`];
}

/** Presses a button of the channel's card for somebody of that level. */
export const clickRaffle = (bot: Bot, eventId: string, buttonId: string, userId: string, level: number) =>
  bot.inTurn(async () => {
    // Lookup, edit and assignment belong in one turn: two interleaved clicks could read the same
    // entrants and hand out the same number twice.
    const kept = latestOf(bot.channel).card;
    if (kept?.eventId !== eventId) throw new Refusal(404, 'Este cartão não aceita respostas.');
    const card = parseCard(cardOf(kept))!;
    const button = card.buttons.find(({ id }) => id === buttonId);
    if (!button) throw new Refusal(400, 'botão desconhecido');
    const { reason } = cardButtonState(card, button, level);
    if (reason) throw new Refusal(card.state.closed ? 409 : 403, reason);
    const [next, answer] = await press(bot, kept, buttonId, userId);
    await bot.edit(eventId, cardOf(next));
    // Comes after the edit, so a failed edit leaves the raffle as it was. Assigning into the kept
    // object preserves its eventId, which next lacks.
    Object.assign(kept, next);
    return answer;
  });

async function cancel(bot: Bot): Promise<void> {
  const latest = latestOf(bot.channel);
  const { card } = latest;
  latest.card = undefined;
  // A raffle that already has a result keeps it on its card.
  if (card && !card.result) await bot.edit(card.eventId, cardOf({ ...card, result: 'Sorteio cancelado.' }));
}

/** The app Sorteio: each switching on opens a raffle, in the place of the one before. */
export const raffleApp: BotApp = {
  async begin(bot) {
    await cancel(bot);
    const raffle = { entrants: [] };
    latestOf(bot.channel).card = { ...raffle, eventId: await bot.say(cardOf(raffle)) };
  },
  end: cancel,
};

export const raffleOf = (channel: Channel) => latestOf(channel).card;

export const cardClicks = (product: Product): Hono<Env> =>
  new Hono<Env>().post('/v1/cards/click', async (c) => {
    const { room_id, event_id, button } = await body(c);
    const { bot, level } = await botFor(product, c, 'sorteio', text(room_id));
    return c.json({ private: await clickRaffle(bot, text(event_id), text(button), c.var.me.userId, level) });
  });
