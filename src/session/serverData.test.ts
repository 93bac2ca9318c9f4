import { expect, test } from 'vitest';
import { otherDevice, person } from '../../server/testing';
import { texts } from '../base/json';
import { pause } from '../base/promises';
import { saveOwnTheme } from '../themes/themeChoice';
import { THEME_PRESETS } from '../themes/themePresets';
import type { ChatSession } from './ChatSession';
import { CHANNEL_EVENT } from './eventTypes';
import type { ChatLine } from './records';
import { channel, intercept, say, signIn, signInAll, stallSync, testServer, until } from './testing';

const OPERATOR = 50;

/** Gives every request and answer of a session a delay of its own. */
const jitter = (session: Parameters<typeof intercept>[0]) =>
  intercept(session, async (_address, send) => {
    await pause(Math.random() * 40);
    const answer = await send();
    await pause(Math.random() * 40);
    return answer;
  });

test('changes only what was chosen of a record that others changed while the sync was away', async () => {
  const [ana, bia, caio, duda] = await signInAll('ana', 'bia', 'caio', 'duda');
  const room = await channel(ana, [bia, caio, duda], [OPERATOR, OPERATOR]);
  const goOn = await stallSync(bia);
  await ana.setRole(room, caio.userId, '');
  const given = bia.setRole(room, duda.userId, 'v');
  await until(() => ana.powerOf(room, duda.userId) > 0);
  expect(ana.powerOf(room, caio.userId)).toBe(0);
  goOn();
  await given;
});

test('keeps what two devices of one account change, also when one hears nothing of the other', async () => {
  const account = await person(testServer());
  const [phone, desk] = await Promise.all([signIn(account), otherDevice(account).then(signIn)]);
  const [bia, caio] = await signInAll('bia', 'caio');
  const room = await channel(phone, [bia]);
  const line = (body: string) => until(() => desk.timeline(room).find((one: ChatLine) => one.body === body));
  await Promise.all(['um', 'dois'].map((body) => say(bia, room, body)));
  const [one, two] = [await line('um'), await line('dois')];

  const goOn = await stallSync(desk);
  await phone.setBlocked(bia.userId, true);
  await phone.toggleSaveMessage(room, one);
  const { tokens } = THEME_PRESETS[0]!;
  const saveTheme = (of: ChatSession, name: string) => of.setThemeChoice((now) => saveOwnTheme(now, { name, tokens }));
  await saveTheme(phone, 'Mar');
  const changes = [desk.setBlocked(caio.userId, true), desk.toggleSaveMessage(room, two), saveTheme(desk, 'Sol')];
  await until(() => phone.blockedUsers().length === 2 && phone.savedMessages().length === 2);
  await until(() => phone.themeChoice().saved?.length === 2);
  goOn();
  await Promise.all(changes);
});

test('loses nothing of what three change in the same instant, and comes to rest where they disagree', async () => {
  const account = await person(testServer());
  const devices = await Promise.all([signIn(account), ...[1, 2].map(() => otherDevice(account).then(signIn))]);
  const [ana, [bia, caio]] = [devices[0]!, await signInAll('bia', 'caio')];
  const room = await channel(ana, [bia, caio], [OPERATOR, OPERATOR]);
  for (const session of [ana, bia, caio, ...devices.slice(1)]) jitter(session);
  const ofTags = (record: object) => texts((record as { tags?: unknown }).tags);
  const change = (mark: string) => (record: object) => ({ ...record, last: mark, tags: [...ofTags(record), mark] });
  const marks = [0, 1, 2, 3, 4].map(String);
  for (const mark of marks) {
    for (const one of [ana, bia, caio]) void one.changeState(room, CHANNEL_EVENT, change(mark + one.userId));
    for (const [n, one] of devices.entries()) void one.changeAccountData('test.record', change(`${mark} ${n}`));
  }
  const all = marks.length * 3;
  const hasAll = (record: object) => new Set(ofTags(record)).size === all && ofTags(record).length === all;
  await until(() => devices.every((one) => hasAll(one.accountData('test.record'))));
  const records = () =>
    [ana, bia, caio].map(({ client }) => client.getRoom(room)!.currentState.getStateEvents(CHANNEL_EVENT, ''));
  await until(() => records().every((event) => hasAll(event?.getContent() ?? {})));
  await until(async () => {
    const [before] = records();
    await pause(500);
    return records().every((event) => event!.getId() === before!.getId());
  }, 5000);
});
