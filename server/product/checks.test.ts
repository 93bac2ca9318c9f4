/*
 * Runs real requests against started servers to prove which of them consult the checks. A check
 * put in front of the shared list refuses whichever acts `refused` names and remembers the last
 * question, so one list of requests can be tried act by act. Delayed messages and the ways out
 * follow, with the same check still in place.
 */
import { expect, it, onTestFinished } from 'vitest';
import type { Question } from '../question';
import { startServers } from '../start';
import { ask, channel, type Person, person } from '../testing';
import { CHECKS } from './checks';

it('has a say on every way to join, invite or write, and none on the ways out', async () => {
  const running = await startServers();
  onTestFinished(running.stop);
  const [ana, bia, caio] = [await person(running, 'ana'), await person(running, 'bia'), await person(running, 'caio')];
  const { room_id } = await ask(ana, 'POST', '/createRoom', { preset: 'public_chat', name: 'Praça' });
  const room = `/rooms/${room_id}`;
  const { event_id } = await ask(ana, 'PUT', `${room}/send/m.room.message/0`, { body: 'antes' });

  // Read by the check at each question, so assigning it changes what is refused from then on.
  let refused: Question['act'][] = [];
  let asked: Question | undefined;
  CHECKS.unshift((_product, question) => {
    asked = question;
    return refused.includes(question.act) ? `sem ${question.act}` : undefined;
  });
  // The list is shared by the module, so the added check has to come out again.
  onTestFinished(() => void CHECKS.shift());

  const ways: [Question['act'], Person, string, string, object][] = [
    ['join', bia, 'POST', `/join/${room_id}`, {}],
    ['join', bia, 'PUT', `${room}/state/m.room.member/${bia.userId}`, { membership: 'join' }],
    ['write', ana, 'PUT', `${room}/send/m.room.message/1`, { body: 'oi' }],
    ['write', ana, 'PUT', `${room}/send/m.room.encrypted/2`, { ciphertext: 'x' }],
    ['write', ana, 'PUT', `${room}/state/m.room.topic`, { topic: 'oi' }],
    ['invite', ana, 'POST', '/createRoom', { invite: [caio.userId] }],
    ['invite', ana, 'PUT', `${room}/state/m.room.member/${caio.userId}`, { membership: 'invite' }],
    ['invite', ana, 'POST', `${room}/invite`, { user_id: caio.userId }],
  ];
  // Only the expected act is refused, so a request classed as another act would pass and fail the
  // comparison.
  for (const [act, who, method, path, body] of ways) {
    refused = [act];
    expect(await ask(who, method, path, body), path).toEqual({ errcode: 'M_FORBIDDEN', error: `sem ${act}` });
  }
  // The last question is that of the final way, `/invite`, which names caio.
  expect(asked).toMatchObject({ userId: ana.userId, roomId: room_id, invited: caio.userId });
  expect([asked?.members(), asked?.state('m.room.name')]).toEqual([[ana.userId], { name: 'Praça' }]);
  // Three ways invited him, and none left a membership behind.
  expect(running.hs.memberships.get(caio.userId)?.size ?? 0).toBe(0);

  // Accepted, because only 'invite' is refused at this point. Once 'write' is refused too, a new
  // delayed message fails at once, while this one is asked about again when it falls due and is
  // cancelled.
  await ask(ana, 'PUT', `${room}/send/m.room.message/3?org.matrix.msc4140.delay=60000`, { body: 'depois' });
  refused = ['write'];
  const late = await ask(ana, 'PUT', `${room}/send/m.room.message/5?org.matrix.msc4140.delay=60000`, {
    body: 'calada',
  });
  expect(late).toMatchObject({ error: 'sem write' });
  await running.clock.advance(60_000);
  expect(await ask(ana, 'GET', '/../unstable/org.matrix.msc4140/delayed_events')).toMatchObject({
    finalised: [{ outcome: 'cancel', error: { error: 'sem write' } }],
  });
  // The network's own account makes the channel's room.
  await channel({ url: running.url, api: running.url }, bia);

  // With all three acts refused, renaming oneself, redacting and leaving still work.
  refused = ['join', 'invite', 'write'];
  expect(await ask(ana, 'PUT', `/profile/${ana.userId}/displayname`, { displayname: 'Ana' })).toEqual({});
  expect(await ask(ana, 'PUT', `${room}/redact/${event_id}/4`, {})).toHaveProperty('event_id');
  expect(await ask(ana, 'POST', `${room}/leave`, {})).toEqual({});
});
