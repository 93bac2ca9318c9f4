/*
 * Follows a registered channel's rules from the first gate to later changes, with servers and a
 * product API of its own. The tests build on each other and must run in order: Ana's changes raise
 * the version from 1 to 4, and bia's membership carries over. What bia accepted is kept by the
 * product API, so a new session can learn it again.
 */
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { channel, type Person, person, productApi, servers, type TestServers } from '../../../server/testing';
import type { ChatSession } from '../ChatSession';
import { productWith, signIn, until } from '../testing';

let running: TestServers;
let ana: ChatSession;
let bia: ChatSession;
let guest: Person;
let roomId: string;

beforeAll(async () => {
  running = await servers();
  const founder = await person(running, 'ana');
  guest = await person(running, 'bia');
  ({ roomId } = await channel(running, founder, { registered: true }));
  [ana, bia] = await Promise.all([signIn(founder), signIn(guest)]);
  // The product API is attached after signing in, as a separate step; a later test relies on a
  // session working without it.
  [ana.product, bia.product] = [productApi(running, founder), productApi(running, guest)];
});
afterAll(() => running.stop());

const everybody = async () => true;

it('lets nobody in who refuses the rules, and asks the others again after a change', async () => {
  await ana.setWelcome(roomId, { text: 'Bem-vindo!', rules: ['respeito'] });
  // Rules exist already, but they hold nobody up until asking on join is switched on.
  expect(await bia.rulesGate(roomId)).toBeNull();
  await ana.setRulesOnJoin(roomId, true);
  const gate = await bia.rulesGate(roomId);
  expect(gate).toEqual({ items: ['respeito'], version: 1, welcome: 'Bem-vindo!' });

  await expect(bia.joinWithRules(roomId, async () => false)).rejects.toThrow('Entrada cancelada.');
  // The refusal comes before the join, so bia's client never gets to know the room.
  expect(bia.client.getRoom(roomId)).toBeNull();
  const asked: unknown[] = [];
  // push returns the new length, so the first question is accepted and a second one would be
  // refused.
  await bia.joinWithRules(roomId, async (shown) => asked.push(shown) === 1);
  expect(asked).toEqual([gate]);
  await until(() => bia.channelRules(roomId).version === 1);
  expect(bia.rulesPending(roomId)).toBe(false);

  await ana.setRules(roomId, ['respeito', 'sem spoiler']);
  await until(() => bia.rulesPending(roomId));
  // Whoever changed the rules isn't asked to accept them.
  expect(ana.rulesPending(roomId)).toBe(false);
  await expect(bia.forumPost(roomId, 'Antes de aceitar', '')).rejects.toThrow('aceite primeiro as regras');
  await bia.acceptRules(roomId);
  expect(bia.rulesPending(roomId)).toBe(false);
  expect(await bia.product!.rulesAccepted(roomId)).toBe(2);

  // The rules change while bia is out. Joining accepts version 3 directly, so nothing may be
  // pending afterwards.
  await bia.leaveRoom(roomId);
  await ana.setRules(roomId, ['respeito']);
  await bia.joinWithRules(roomId, everybody);
  await until(() => bia.channelRules(roomId).version === 3);
  expect(bia.rulesPending(roomId)).toBe(false);
});

it('learns what the user accepted last, once the product API is there', async () => {
  const { product } = bia;
  bia.stop();
  await ana.setRules(roomId, ['silêncio']);
  bia = await signIn(guest);
  // Version 4 is known from the room, but without the product API nobody can tell what was
  // accepted. The unknown counts as not pending, so bia isn't held up.
  expect([bia.channelRules(roomId).version, bia.rulesPending(roomId)]).toEqual([4, false]);
  bia.product = product;
  await until(() => bia.rulesPending(roomId));
});

it('asks once for what the user accepted, also when that fails', async () => {
  // Just these two timers are faked, leaving other clocks alone; a retry planned within the next
  // minute would fire when time is advanced.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval'] });
  const { product } = bia;
  const rulesAccepted = vi.fn(() => Promise.reject(new Error('404')));
  bia.product = productWith({ rulesAccepted });
  // Forgets what the session knew of accepted versions, so that it has to ask again.
  bia.rulesSeen.clear();
  // Restores the real product API even if an expectation fails.
  onTestFinished(() => void Object.assign(bia, { product }));
  const answers = [bia.rulesPending(roomId)];
  await vi.advanceTimersByTimeAsync(60_000);
  answers.push(bia.rulesPending(roomId));
  vi.useRealTimers();
  // One call for two questions a minute apart: the failure is remembered, and the answer stays
  // "not pending".
  expect([answers, rulesAccepted.mock.calls.length]).toEqual([[false, false], 1]);
});

it('leaves the rules to those with a role', async () => {
  const [welcome, rules] = [bia.setWelcome(roomId, { text: '', rules: [] }), bia.setRulesOnJoin(roomId, false)];
  await expect(welcome).rejects.toThrow('você não tem cargo para mudar as boas-vindas deste canal');
  await expect(rules).rejects.toThrow('você não tem cargo para mudar as regras deste canal');
  await expect(bia.setRules(roomId, [])).rejects.toThrow();
});
