/*
 * Checks registration and password login against a homeserver started for the test, then the retry
 * loop of cadastrar alone. The first two tests go through ChatSession; the last hands cadastrar a
 * made-up send, so that each odd answer can be given exactly. In the second test the order of the
 * tries matters, because a lost answer is remembered from one to the next.
 */
import { expect, it, vi } from 'vitest';
import { startHomeserver } from '../../../server/homeserver/testing';
import { ChatSession } from '../ChatSession';
import { cadastrar } from './login';

it('signs in by nick or whole id, and registers with an invite code where one is asked for', async () => {
  const { hs, url, stop } = await startHomeserver();
  const ana = await ChatSession.register(url, 'ana', 'segredo de ana');
  expect(ana).toMatchObject({ baseUrl: url, userId: '@ana:localhost', accessToken: expect.any(String) });
  // The nick is cut to what lies between the @ and the first colon, so this one is sent as 'ana'.
  const again = await ChatSession.login(url, '@ana:outro', 'segredo de ana', 'Celular');
  expect(again.userId).toBe(ana.userId);
  expect(hs.accounts.get(ana.userId)!.devices.get(again.deviceId)!.displayName).toBe('Celular');
  await expect(ChatSession.login(url, 'ana', 'errada')).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });

  hs.registrationToken = 'convite';
  const register = (code?: string) => ChatSession.register(url, 'bia', 'segredo de bia', undefined, code);
  await expect(register()).rejects.toThrow('Para criar conta agora é preciso um código de convite.');
  await expect(register('outro')).rejects.toThrow('Esse código de convite não vale (errado, já usado ou vencido).');
  expect((await register(' convite ')).userId).toBe('@bia:localhost');
  await stop();
});

it('gives the account to whom its answer was lost when they try again, and to nobody else', async () => {
  const { url, stop } = await startHomeserver();
  const { fetch } = globalThis;
  const register = (password = 'segredo de caio') => ChatSession.register(url, 'caio', password);
  const losing = vi.spyOn(globalThis, 'fetch').mockImplementation(async (request, init) => {
    const answer = await fetch(request, init);
    // An ok answer means that the account exists by now, and only the news of it is lost. The
    // earlier request for a stage is not ok and passes unchanged.
    return answer.ok ? new Response('<html>', { status: 502 }) : answer;
  });
  await expect(register()).rejects.toMatchObject({ httpStatus: 502 });
  losing.mockRestore();
  // The remembered stage is kept under a hash that includes the password, so another password
  // finds none.
  await expect(register('outra senha')).rejects.toMatchObject({ errcode: 'M_USER_IN_USE' });
  expect((await register()).userId).toBe('@caio:localhost');
  await expect(register()).rejects.toMatchObject({ errcode: 'M_USER_IN_USE' });
  await stop();
});

const DUMMY = 'm.login.dummy';

it.each([
  [
    { flows: [{ stages: ['m.login.email.identity'] }] },
    'O servidor pede uma etapa de cadastro que o app ainda não faz.',
    1,
  ],
  [{ flows: [{ stages: [DUMMY] }], errcode: 'M_X', error: 'não hoje' }, 'não hoje', 2],
  [{ flows: [{ stages: [DUMMY] }], errcode: 'M_X' }, 'o servidor recusou o cadastro', 2],
  [{ flows: [{ stages: [DUMMY] }], completed: [DUMMY] }, 'o cadastro não terminou', 4],
])('gives up a registration to which the server answers %j', async (answer, refusal, requests) => {
  const sent: unknown[] = [];
  const send = async (auth: unknown) => {
    sent.push(auth);
    throw { data: { session: 's', ...answer } };
  };
  await expect(cadastrar(send)).rejects.toThrow(refusal);
  // The last case has no errcode, so nothing counts as a refusal and all 4 attempts run: one
  // without a stage, then 3 with the same one.
  expect(sent).toEqual([undefined, ...Array(requests - 1).fill({ type: DUMMY, session: 's' })]);
});
