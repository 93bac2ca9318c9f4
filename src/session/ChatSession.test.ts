import { Method } from 'matrix-js-sdk';
import { afterEach, expect, it } from 'vitest';
import { person } from '../../server/testing';
import { pause } from '../base/promises';
import { ChatSession } from './ChatSession';
import { signIn, testServer, until } from './testing';

const { prepararCifra } = ChatSession;
afterEach(() => {
  ChatSession.prepararCifra = prepararCifra;
});

it("leaves a device's keys to one session at a time, also when it ends while it opens them", async () => {
  const account = await person(testServer(), 'ana');
  const steps: string[] = [];
  ChatSession.prepararCifra = async () => {
    steps.push('opening');
    await pause(100);
    await prepararCifra?.();
    steps.push('open');
  };
  const first = new ChatSession(account);
  const started = first.start();
  await until(() => steps.length);
  first.stop();
  const second = await signIn(account);
  expect(steps).toEqual(['opening', 'open', 'opening', 'open']);
  expect([first.getStatus(), second.cryptoReady]).toEqual(['starting', true]);
  await started;
});

it('goes on without encryption where the device has none', async () => {
  ChatSession.prepararCifra = async () => {
    throw new Error('motor ausente');
  };
  const ana = await signIn('ana');
  expect(ana.cryptoReady).toBe(false);
  const roomId = await ana.createGroup([(await person(testServer())).userId]);
  expect(ana.isEncrypted(roomId)).toBe(false);
});

it('ends also when the homeserver refuses to sign it out', async () => {
  const ana = await signIn('ana');
  await ana.client.http.authedRequest(Method.Post, '/logout');
  await expect(ana.logout()).rejects.toMatchObject({ httpStatus: 401 });
  expect(ana.client.clientRunning).toBe(false);
});
