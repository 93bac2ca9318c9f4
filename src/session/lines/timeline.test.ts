/*
 * Drives the sessions of two accounts through sending, losing the connection, paging back, editing
 * and rejoining, and checks the timelines that result. Many steps wait with `until`, since what
 * one account sends reaches the other only with a later sync. `goAway` cuts ana off and returns
 * the function that brings her back; what she tries to send in between is rejected.
 */
import { expect, it } from 'vitest';
import type { ChatSession } from '../ChatSession';
import { channel, flood, friendsTalk, goAway, group, numbered, said, say, signInAll, until } from '../testing';

async function talk(): Promise<[ana: ChatSession, bia: ChatSession, roomId: string]> {
  const [ana, bia] = await signInAll('ana', 'bia');
  return [ana, bia, await group(ana, bia)];
}

it('shows every message once after an absence longer than one sync, and those before it when asked', async () => {
  const [ana, bia, roomId] = await talk();
  const [before, missed] = [numbered('antes', 5), numbered('fora', 95)];
  await flood(bia, roomId, before);
  await until(() => said(ana, roomId).length === 5);
  const back = goAway(ana);
  // The send rejects, but its line stays in the timeline as failed, and its id is what `resend`
  // needs.
  await expect(say(ana, roomId, 'minha')).rejects.toThrow();
  const mine = ana.timeline(roomId).at(-1)!;
  expect(mine).toMatchObject({ body: 'minha', failed: true });
  await flood(bia, roomId, missed);
  await say(bia, roomId, 'fim');
  back();
  ana.resend(roomId, mine.id);
  // 5 + 95 messages, 'fim' and the resent 'minha' make 102.
  await until(() => said(bia, roomId).length === 102 && said(ana, roomId).includes('fim'));
  // After the long gap the timeline starts afresh, so the old messages are missing until they are
  // paged in.
  expect(said(ana, roomId).filter((body) => before.includes(body))).toEqual([]);
  let looks = 0;
  for (; ana.canPaginate(roomId); looks += 1) await ana.loadOlder(roomId);
  expect(said(ana, roomId)).toEqual(said(bia, roomId));
  expect(looks).toBeLessThan(5);
});

it('sends what follows a failed message, and takes back a removal that failed', async () => {
  const [ana, bia, roomId] = await talk();
  await say(bia, roomId, 'oi');
  const { id } = await until(() => ana.timeline(roomId).find(({ body }) => body === 'oi'));
  const back = goAway(ana);
  await expect(say(ana, roomId, 'perdida')).rejects.toThrow();
  const removal = ana.removeMessage(roomId, id);
  // The removal isn't awaited yet: the message must look removed at once, before its failure is
  // known.
  expect(ana.timeline(roomId).find((line) => line.id === id)).toMatchObject({ removed: true });
  await expect(removal).rejects.toThrow();
  expect(said(ana, roomId)).toEqual(['oi', 'perdida']);
  back();
  await say(ana, roomId, 'seguinte');
  await until(() => said(bia, roomId).includes('seguinte'));
  expect(said(ana, roomId)).toEqual(['oi', 'perdida', 'seguinte']);
});

it('makes one line for one new message, and keeps the other 399', async () => {
  const [ana, bia, roomId] = await talk();
  const words = numbered('linha', 410);
  await flood(bia, roomId, words, ana);
  await say(bia, roomId, 'última');
  await until(() => said(ana, roomId).at(-1) === 'última');
  const before = new Set(ana.timeline(roomId));
  // 410 messages and 'última' were sent, but the timeline holds no more than 400 lines before
  // paging.
  expect(before.size).toBe(400);
  await say(bia, roomId, 'nova');
  await until(() => said(ana, roomId).at(-1) === 'nova');
  const after = ana.timeline(roomId);
  expect(after).toHaveLength(400);
  // The set compares by identity, so a line that was rebuilt with equal fields would show up here
  // as new.
  expect(after.filter((line) => !before.has(line)).map(({ body }) => body)).toEqual(['nova']);
  await bia.client.sendTyping(roomId, true, 5000);
  await until(() => ana.client.getRoom(roomId)!.getMember(bia.userId)!.typing);
  // Typing touches no line, so even the array must be the same object.
  expect(ana.timeline(roomId)).toBe(after);

  while (ana.canPaginate(roomId)) await ana.loadOlder(roomId);
  // Sorting both sides checks that nothing is lost or doubled, whatever the order.
  expect(said(ana, roomId).sort()).toEqual([...words, 'nova', 'última'].sort());

  const back = goAway(ana);
  await flood(bia, roomId, numbered('fora', 60));
  back();
  await until(() => ana.timeline(roomId).length < 100);
  await ana.loadOlder(roomId);
  // One step back is enough to reach what was loaded before the absence, so the count leaps from
  // under 100 to over 400.
  expect(ana.timeline(roomId).length).toBeGreaterThan(400);
}, 60_000);

it('folds replies, edits, reactions and removals in an encrypted conversation', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  expect(ana.cryptoReady && bia.cryptoReady).toBe(true);
  const roomId = await friendsTalk(ana, bia);
  const first = await say(bia, roomId, 'primeira');
  await until(() => said(ana, roomId).includes('primeira'));
  await ana.reply(roomId, first, 'resposta');
  await bia.editMessage(roomId, first, 'corrigida');
  await ana.react(roomId, first, '👍');
  const last = await say(bia, roomId, 'engano');
  await until(() => said(ana, roomId).includes('engano'));
  await bia.removeMessage(roomId, last);
  for (const session of [ana, bia]) {
    await until(() => session.timeline(roomId).at(-1)?.removed);
    // The reply was sent before the edit, yet quotes the corrected text: edits, reactions and
    // removals change the lines they refer to and add none.
    expect(session.timeline(roomId).slice(-3)).toMatchObject([
      { body: 'corrigida', edited: true, encryptedRoom: true, reactions: [{ key: '👍', count: 1 }] },
      { body: 'resposta', replyTo: { id: first, body: 'corrigida' } },
      { body: 'mensagem apagada', removed: true },
    ]);
    // A single line fetched by its id carries the edit as well; an unknown id gives null.
    expect(await session.fetchLine(roomId, first)).toMatchObject({ body: 'corrigida', edited: true });
    expect(await session.fetchLine(roomId, '$nenhuma')).toBeNull();
  }
});

it('starts a channel where the user came in last, with its topic and modes', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await channel(ana, [bia]);
  await ana.setTopic(roomId, 'gatos');
  await say(ana, roomId, 'antes');
  await until(() => said(bia, roomId).includes('antes'));
  await bia.leaveRoom(roomId);
  await say(ana, roomId, 'sem bia');
  await bia.joinRoomId(roomId);
  await say(ana, roomId, 'depois');
  await until(() => said(bia, roomId).includes('depois'));
  await until(() => bia.timeline(roomId).some(({ body }) => body.includes('define os modos')));
  const shown = bia.timeline(roomId).map(({ body }) => body);
  expect(shown.filter((body) => body.includes('gatos'))).toHaveLength(1);
  expect(shown.filter((body) => body.includes('define os modos'))).toHaveLength(1);
  // The topic and the modes stand before the entrance, and there is nothing further back to load.
  expect(shown.slice(-2)).toEqual([expect.stringMatching(/^entrou no #/), 'depois']);
  expect(bia.canPaginate(roomId)).toBe(false);
});
