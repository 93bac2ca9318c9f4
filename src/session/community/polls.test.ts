/*
 * Follows polls through several sessions, from sending to voting and ending, in clear and
 * encrypted rooms. Each session counts the votes from its own timeline, so the tests wait until
 * every one shows the same result. The last test makes a vote fail on its way, to see that the
 * local count goes back.
 */
import { expect, it } from 'vitest';
import type { ChatSession } from '../ChatSession';
import { channel, intercept, signInAll, until } from '../testing';

const question = { question: 'Pizza ou sushi?', answers: ['Pizza', 'Sushi'], multiple: false, anonymous: false };

const pollOf = (session: ChatSession, roomId: string, id: string) =>
  session.timeline(roomId).find((line) => line.id === id)?.poll;

it.each([false, true])('counts votes until the poll ends (encrypted: %s)', async (encrypted) => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const roomId = await channel(ana, [bia, caio]);
  if (encrypted) await ana.enableEncryption(roomId);
  const everybody = [ana, bia, caio];
  // Every session must know whether the room is encrypted before the poll is sent.
  await until(() => everybody.every((session) => session.isEncrypted(roomId) === encrypted));
  await expect(bia.sendPoll(roomId, { ...question, answers: ['Pizza'] })).rejects.toThrow(
    'a enquete precisa de pelo menos 2 opções',
  );
  const id = await bia.sendPoll(roomId, question);
  await until(() => everybody.every((session) => pollOf(session, roomId, id)));
  expect(ana.room(roomId)).toMatchObject({ unread: 0, lastBody: '📊 Pizza ou sushi?' });

  const votes = () =>
    everybody.map((session) =>
      pollOf(session, roomId, id)!
        .answers.map((one) => one.votes)
        .join(),
    );
  // The unknown `outra` is skipped, and as the poll takes a single answer just the first valid one
  // counts, `op2`. With ana's `op1` that makes `1,1`.
  await caio.votePoll(roomId, id, ['outra', 'op2', 'op2', 'op1']);
  await ana.votePoll(roomId, id, ['op1']);
  await until(() => votes().every((counted) => counted === '1,1'));
  // An empty vote withdraws the earlier one.
  await ana.votePoll(roomId, id, []);
  await until(() => votes().every((counted) => counted === '0,1'));

  await expect(caio.endPoll(roomId, id)).rejects.toThrow(
    'só quem criou a enquete (ou a equipe do canal) pode encerrar',
  );
  // Ana didn't create the poll but may end it as staff; caio is neither. Ending it once more is no
  // error.
  await ana.endPoll(roomId, id);
  await until(() => everybody.every((session) => pollOf(session, roomId, id)!.closed));
  await bia.endPoll(roomId, id);
  await expect(caio.votePoll(roomId, id, ['op1'])).rejects.toThrow('esta enquete já foi encerrada');
});

it('takes back a vote that did not go out', async () => {
  const [ana] = await signInAll('ana');
  const roomId = await channel(ana, []);
  const id = await ana.sendPoll(roomId, { question: 'Hoje?', answers: ['a', 'b'], multiple: false, anonymous: false });
  const line = () => ana.timeline(roomId).find(({ poll }) => poll)!;
  // A status of null means that the poll is no longer a local echo, so the vote can refer to its
  // final id.
  await until(() => ana.client.getRoom(roomId)!.findEventById(id)?.status === null);
  intercept(ana, async (address, send) => {
    if (!address.includes('/send/')) return send();
    // Fails the request once the vote is visible, so that there is something to take back.
    await until(() => line().poll!.total);
    throw new TypeError('fetch failed');
  });
  await expect(ana.votePoll(roomId, id, ['op1'])).rejects.toThrow();
  expect(line().poll).toMatchObject({ total: 0, mine: [] });
});
