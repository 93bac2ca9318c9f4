/*
 * Checks nudges between two friends in an encrypted direct conversation, and the switch with which
 * somebody refuses them. `nudge` resolves to an empty object when it was sent and to an `error`
 * text when not. All tests share the two sessions and the room, so they clear `nudgeSent` to get
 * past the rest between nudges, and the test that ends the friendship comes last.
 */
import { Method } from 'matrix-js-sdk';
import { beforeAll, expect, it } from 'vitest';
import { otherDevice, type Person } from '../../../server/testing';
import { type Json, record } from '../../base/json';
import type { ChatSession } from '../ChatSession';
import { friendsTalk, goAway, signIn, until } from '../testing';
import type { Nudge } from './nudges';

let ana: ChatSession;
let bia: ChatSession;
let roomId: string;

beforeAll(async () => {
  [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  roomId = await friendsTalk(ana, bia);
  expect([ana.cryptoReady, ana.isEncrypted(roomId)]).toEqual([true, true]);
});

/** What the homeserver has announced to somebody's devices. */
async function announced({ client }: ChatSession): Promise<unknown[]> {
  // This endpoint lists events for which the push rules notified the user, so an unchanged list
  // means that nothing new was announced.
  const answer = await client.http.authedRequest<{ notifications: Json[] }>(Method.Get, '/notifications');
  return answer.notifications.map(({ event }) => record(event).type);
}

it('shakes the friend once, and rests between two nudges', async () => {
  const shaken: Nudge[] = [];
  const sounds: string[] = [];
  // Both sides listen, so a nudge that also shook its sender would show as an extra entry.
  for (const session of [ana, bia]) {
    session.onNudge((nudge) => shaken.push(nudge));
    session.onSound(({ event }) => sounds.push(event));
  }
  expect(await ana.nudge(roomId)).toEqual({});
  await until(() => shaken.length);
  expect(shaken).toMatchObject([{ roomId, from: ana.userId, fromName: ana.myName() }]);
  expect(await ana.nudge(roomId)).toEqual({ error: expect.stringMatching(/^espere \d+ s para chamar/) });
  expect(ana.nudgeWait(roomId)).toBeGreaterThan(0);

  // Forgets the sender's rest only. The second nudge reaches Bia's timeline but doesn't shake her,
  // because her side keeps a rest of its own in `nudgeShaken`. Moving that 20 s back lets the
  // third one through: three sent, two shaken.
  ana.nudgeSent.clear();
  expect(await ana.nudge(roomId)).toEqual({});
  await until(() => bia.timeline(roomId).filter(({ nudge }) => nudge).length === 2);
  bia.nudgeShaken.set(ana.userId, Date.now() - 20_000);
  ana.nudgeSent.clear();
  expect(await ana.nudge(roomId)).toEqual({});
  await until(() => shaken.length === 2);
  expect(sounds).toEqual(['nudge', 'nudge']);
});

it('takes a nudge that was not sent for none', async () => {
  ana.nudgeSent.clear();
  const back = goAway(ana);
  expect(await ana.nudge(roomId)).toEqual({ error: 'não deu para chamar atenção agora' });
  back();
  // The failed attempt must not start the rest, or Ana would have to wait for nothing.
  expect(ana.nudgeCheck(roomId)).toEqual({ ok: true });
});

it('tells friends of the switch without announcing it on their phones', async () => {
  const before = await announced(ana);
  await bia.setNudgeReceive(false);
  await bia.setCallPref('nobody');
  // Set after the switch, so its arrival is taken as the sign that both are there.
  await until(() => ana.peerCallPref.get(bia.userId));
  expect(bia.nudgeReceive()).toBe(false);
  expect(await ana.nudge(roomId)).toEqual({ error: 'esta pessoa desligou o chamar atenção' });
  expect(ana.callCheck(roomId)).toEqual({ ok: false, reason: 'esta pessoa não recebe chamadas privadas' });
  expect(await announced(ana)).toEqual(before);
  // Signs in after the switch was set, so it has to learn of it without having seen the change
  // live.
  const tablet = await signIn(await otherDevice(ana.creds as Person));
  expect(await tablet.nudge(roomId)).toEqual({ error: 'esta pessoa desligou o chamar atenção' });

  // Turned on again, as the next test expects a different refusal in the same room.
  await bia.setNudgeReceive(true);
  await until(() => ana.nudgeCheck(roomId).ok);
});

it('asks only friends in direct conversations', async () => {
  // The two are still friends here, so it is the group alone that gets refused.
  const group = await ana.createGroup([bia.userId]);
  await until(() => ana.client.getRoom(group));
  expect(await ana.nudge(group)).toEqual({ error: 'chamar atenção só funciona em conversa direta' });
  await ana.setFriend(bia.userId, false);
  expect(await ana.nudge(roomId)).toEqual({ error: 'só dá para chamar a atenção de quem é seu amigo' });
});
