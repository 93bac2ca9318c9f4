/*
 * Runs whole sessions against a test server to check how an account's absences are recorded and
 * used to hide messages. Account data carries the record between devices, so the tests write it
 * directly to set up a past absence, then wait until the sessions have caught up.
 */
import { expect, it } from 'vitest';
import { otherDevice, person } from '../../../server/testing';
import { ONLINE_EVENT } from '../eventTypes';
import { group, said, say, signIn, signInAll, stallSync, testServer, until } from '../testing';

it('hides what came while the account was offline, where the user wants that', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const roomId = await group(ana, bia);
  await say(bia, roomId, 'perdida');
  const { ts } = await until(() => ana.timeline(roomId).find(({ body }) => body === 'perdida'));
  // The gap reaches 1 ms to each side of the message because its ends are excluded. The other two
  // entries are malformed and must be ignored, as a gap needs two numbers.
  await ana.changeAccountData(ONLINE_EVENT, () => ({ seen: Date.now(), gaps: [[ts - 1, ts + 1], 'x', [null, 1]] }));
  await ana.setHideOfflineDefault(true);
  await until(() => !said(ana, roomId).length);
  expect(ana.timeline(roomId).find(({ id }) => id.startsWith('offline:'))?.body).toBe(
    'Enquanto você estava offline, 1 mensagem foi enviada aqui e não aparece (sua preferência de histórico).',
  );
  // A room's own `false` beats the default. Calling it without a choice clears that, so the
  // default hides the message again.
  await ana.setRoomHideOffline(roomId, false);
  await until(() => said(ana, roomId).length);
  await ana.setRoomHideOffline(roomId);
  await until(() => !said(ana, roomId).length);
});

it('notes in the account when none of its devices was online', async () => {
  const ana = await signIn('ana');
  const seen = Date.now() - 600_000;
  await ana.changeAccountData(ONLINE_EVENT, () => ({ seen }));
  ana.stop();
  const back = await signIn(ana.creds);
  // The gap starts one heartbeat after the last sign of life. A precision of -4 allows the end to
  // be off by less than 5 seconds.
  const gap = [seen + 60_000, expect.closeTo(Date.now(), -4)];
  expect(back.offlineGaps()).toEqual([gap]);
  await until(() => back.accountData(ONLINE_EVENT).gaps);
  expect(back.accountData(ONLINE_EVENT)).toEqual({ seen: gap[1], gaps: [gap] });
});

it('takes the sleep of a phone for no absence while another device was online', async () => {
  const account = await person(testServer(), 'ana');
  const [phone, desk] = await Promise.all([signIn(account), signIn(await otherDevice(account))]);
  const asleep = Date.now() - 600_000;
  for (const device of [phone, desk]) await device.writeAccountData(ONLINE_EVENT, { seen: asleep });
  await until(() => phone.accountData(ONLINE_EVENT).seen === asleep);
  // With its sync stalled, the phone still holds the old `seen` when the desk writes a newer one.
  // Judging by its own copy, it would note a gap of about nine minutes; the server's record is 30
  // seconds old, below the three-minute limit.
  const catchUp = await stallSync(phone);
  const seen = Date.now() - 30_000;
  const gaps = [[1, 2]];
  await desk.writeAccountData(ONLINE_EVENT, { seen, gaps });
  // Ten minutes since the last beat make the phone treat this as waking from sleep.
  phone.lastBeat = asleep;
  phone.startOnlineLog();
  await until(() => Number(desk.accountData(ONLINE_EVENT).seen) > seen);
  catchUp();
  await until(() => phone.offlineGaps().length);
  expect([phone.offlineGaps(), desk.offlineGaps()]).toEqual([gaps, gaps]);
});
