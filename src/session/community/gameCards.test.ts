/*
 * Checks game cards from sending to answering, between sessions on a test server. Cards reach
 * listeners through the sync, while answers in a round go to the product API, which is replaced
 * here by an object whose refusals the test sets. The choice shown on the line has to follow what
 * that API says.
 */
import { expect, it } from 'vitest';
import { channel, friendsTalk, productWith, signInAll, until } from '../testing';
import type { IncomingCard } from './gameCards';

const choices = [
  { id: 'a', label: 'Lima' },
  { id: 'b', label: 'Quito' },
];

it('hands a new card on once, also an encrypted one', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const [talk, open] = [await friendsTalk(ana, bia), await channel(ana, [bia])];
  expect(bia.isEncrypted(talk)).toBe(true);
  const cards: IncomingCard[] = [];
  const stop = bia.onCard((card) => cards.push(card));
  // Not awaited yet: the time of sending is noted before the request goes out, so the second card
  // is refused while the first is still under way.
  const sending = ana.sendAppCard(talk, 'quiz', 'Quiz', { title: 'Capital do Peru?', choices });
  await expect(ana.sendAppCard(talk, 'quiz', 'Quiz', { title: 'Outra?' })).rejects.toThrow(
    'espere um pouco: no máximo 1 cartão a cada 2 segundos',
  );
  const id = await sending;
  // The interval is kept for each app, so another app may send at once.
  await ana.sendAppCard(open, 'forca', 'Forca', { title: 'Vale' });
  await until(() => cards.length === 2);
  expect(cards.find(({ roomId }) => roomId === talk)).toMatchObject({
    lineId: id,
    sender: ana.userId,
    senderName: ana.myName(),
    card: { app: 'quiz', app_name: 'Quiz', title: 'Capital do Peru?', choices },
  });
  stop();
  // This card has no round, so the choice is just checked against the card and no product API is
  // needed.
  expect(await bia.answerCard(talk, id, 'a')).toMatchObject({ choice: 'a', card: { app: 'quiz' } });
  await expect(bia.answerCard(talk, id, 'c')).rejects.toThrow('opção desconhecida');
  await expect(bia.answerCard(talk, '$x', 'a')).rejects.toThrow('cartão não encontrado');
});

it("takes a question's answer for no mention of whoever has that nick", async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  const named = [...choices, { id: 'c', label: bia.myName() }];
  const id = await ana.sendAppCard(roomId, 'quiz', 'Quiz', { title: 'Quem canta?', choices: named, round: 'r1' });
  const line = () => bia.timeline(roomId).find((one) => one.id === id);
  await until(line);
  // The answers are part of the line's text, so bia's nick does stand in it, yet it must not count
  // as a mention.
  expect(line()).toMatchObject({ body: expect.stringContaining(bia.myName()), mention: false });
});

it('shows the choice in a round unless the answer fails', async () => {
  const [ana] = await signInAll('ana');
  const roomId = await channel(ana, []);
  const id = await ana.sendAppCard(roomId, 'quiz', 'Quiz', { title: 'Capital do Peru?', choices, round: 'r1' });
  const line = () => ana.timeline(roomId).find((one) => one.id === id);
  await until(line);
  // Without a product API the answer fails before any choice is shown.
  await expect(ana.answerCard(roomId, id, 'a')).rejects.toThrow('sem conexão com a API');

  const answers: string[] = [];
  let refusal = 'servidor ocupado';
  const answerRound = async (...answer: string[]) => {
    answers.push(answer.join(' '));
    if (refusal) throw new Error(refusal);
    return { ok: true };
  };
  const round = async () => ({ closed: true, mine: { value: 'b' } });
  ana.product = productWith({ answerRound, round });
  await expect(ana.answerCard(roomId, id, 'a')).rejects.toThrow(refusal);
  // An ordinary failure rolls the choice back.
  expect(line()).not.toHaveProperty('cardChoice');
  // This refusal says that an answer already counts, so the choice stays visible and blocks the
  // next attempt on the device.
  refusal = 'você já respondeu esta rodada';
  await expect(ana.answerCard(roomId, id, 'a')).rejects.toThrow(refusal);
  expect(line()?.cardChoice).toBe('a');
  await expect(ana.answerCard(roomId, id, 'b')).rejects.toThrow('você já respondeu');

  expect(await ana.cardRound(roomId, id)).toMatchObject({ closed: true });
  // The answer that the API holds replaces the one shown here, `a` by `b`.
  expect(line()?.cardChoice).toBe('b');
  ana.setCardChoice(id, null);
  refusal = '';
  expect(await ana.answerCard(roomId, id, 'a')).toMatchObject({ answered: { ok: true } });
  // Three answers reached the API: two refused and one accepted. The attempt with `b` was stopped
  // before it.
  expect(answers).toEqual(Array(3).fill(`quiz ${roomId} r1 a`));
});
