/*
 * Feeds raw message contents to the card parsers and checks what survives. `parseCard` drops or
 * defaults bad fields, `cardButtonState` judges a press against the parsed card, and `withAppBot`
 * joins card and chat line, with a later edit taking precedence. The last tests turn cards of two
 * wire shapes into one and back into message content. `button` and `message` build the smallest
 * valid input, which each test then overrides.
 */
import { expect, it } from 'vitest';
import type { ChatLine } from '../session/records';
import { APP_FIELD, appOfContent, cardButtonState, parseCard, withAppBot } from './botCards';
import { unifiedBotCard, unifiedCardContent, unifiedCardOf, validateUnifiedCard } from './unifiedCards';

/**
 * `more` takes wire names such as `min_role`, which parsing turns into `minRole`.
 */
const button = (id: string, more = {}) => ({ id, label: id.toUpperCase(), ...more });

/**
 * The spread comes last, so a test can replace `buttons` or add `state` while the text stays
 * valid.
 */
const message = (card = {}) => ({
  msgtype: 'net.brevantis.card',
  body: 'Qual sabor?',
  'net.brevantis.card': { text: 'Qual sabor?', buttons: [button('a')], ...card },
});

it('looks at the first five buttons, and keeps one of each id', () => {
  // The cut to five comes before duplicates are removed: a, a, b, c, d leaves four buttons, and
  // `e` doesn't move up. `founder` is not a known role, so the button asks for none.
  const buttons = ['a', 'a', 'b', 'c', 'd', 'e', 'f'].map((id) => button(id, { min_role: 'founder', style: 'danger' }));
  const card = parseCard(message({ buttons }));
  expect(card?.buttons.map(({ id }) => id)).toEqual(['a', 'b', 'c', 'd']);
  expect(card?.buttons[0]).toEqual({ id: 'a', label: 'A', style: 'danger' });
  expect(card).toMatchObject({ app: { id: '', name: 'App' }, once: true, closes: false });
});

it('counts only what was pressed', () => {
  const buttons = ['a', 'b', 'constructor', '__proto__'].map((id) => button(id));
  // 2.7 is rounded down to 2, -1 is dropped, and `z` belongs to no button. The two odd ids find
  // inherited members instead of numbers, which must not count as presses.
  const counts = parseCard(message({ buttons, state: { counts: { a: 2.7, b: -1, z: 3 } } }))!.state.counts;
  expect(Object.entries(counts)).toEqual([['a', 2]]);
  // On an ordinary object this would be the inherited `Object` function; the counts have no
  // prototype.
  expect(counts.constructor).toBeUndefined();
});

it('a button asks for a role until the card closes', () => {
  const card = parseCard(message({ buttons: [button('a', { min_role: 'op' })] }))!;
  const [first] = card.buttons;
  expect(cardButtonState(card, first!, 49)).toEqual({ enabled: false, reason: 'Só operadores (@) ou acima' });
  expect(cardButtonState(card, first!, 50)).toEqual({ enabled: true });
  // Closing is tested before the role, so even level 150 is refused, and with the other reason.
  const closed = { ...card, state: { ...card.state, closed: true } };
  expect(cardButtonState(closed, first!, 150)).toEqual({ enabled: false, reason: 'Encerrado' });
});

it("the bot's edit brings the card up to date, or only the text", () => {
  const line = { kind: 'notice', body: 'Qual sabor?' } as ChatLine;
  const closed = { ...message({ state: { closed: true } }), body: 'Acabou' };
  // The edit is a card itself, so both card and body come from it. The kind turns from notice to
  // text.
  expect(withAppBot(line, message(), closed)).toMatchObject({
    bot: 'bot',
    kind: 'text',
    body: 'Acabou',
    card: { state: { closed: true } },
  });
  // This edit is no card, so the card of the first content stays and only the body changes.
  const corrected = { msgtype: 'm.text', body: 'Corrigido' };
  expect(withAppBot(line, message(), corrected)).toMatchObject({
    body: 'Corrigido',
    card: { state: { closed: false } },
  });
  // With no card at all the line gets just the bot mark and keeps its kind.
  expect(withAppBot(line, corrected)).toEqual({ ...line, bot: 'bot' });
});

it('a card in one shape is the bot card where a message holds both', () => {
  const game = { 'app.quindaro.card': { app: 'quiz', title: 'Capital?', choices: [button('a')] } };
  expect(unifiedCardOf({ ...message(), ...game })).toMatchObject({ by: 'bot', text: 'Qual sabor?' });
  // The game card has no text of its own, so its title becomes the text and its choices become the
  // buttons.
  expect(unifiedCardOf(game)).toMatchObject({ by: 'pessoa', text: 'Capital?', buttons: [button('a')] });
  expect(unifiedBotCard({ body: 'Oi', buttons: [button('a', { min_role: 'op' })], once: false })).toEqual({
    text: 'Oi',
    buttons: [button('a', { min_role: 'op' })],
    once: false,
  });
});

it("checks and sends a card that is written in a bot card's words", () => {
  const card = {
    title: 'Quiz',
    text: 'Qual?',
    buttons: [
      { id: 'a', label: 'Sim' },
      { id: 'b', label: 'Não' },
    ],
  };
  // A valid card gives the empty string, so the result can serve directly as the error message. A
  // title of spaces counts as missing.
  expect([card, { ...card, title: ' ' }, 'x'].map((one) => validateUnifiedCard(one))).toEqual([
    '',
    'o cartão precisa de título',
    'cartão inválido',
  ]);
  // The body spells out the whole card, with the buttons lettered in order.
  expect(unifiedCardContent('quiz', 'Jogos', card).body).toBe('[Jogos] Quiz\nQual?\nA) Sim\nB) Não');
});

it('finds an app in a message only by its id', () => {
  // A missing name falls back to "App", but a missing id means no app, whatever the name says.
  expect([{ id: 'quiz' }, { name: 'Quiz' }, 7].map((app) => appOfContent({ [APP_FIELD]: app }))).toEqual([
    { id: 'quiz', name: 'App' },
    undefined,
    undefined,
  ]);
});
