/*
 * Checks that changes of shared records start from the server's version and not from the copy that
 * the sync last brought. The sync of one session is stalled while another session writes, then the
 * stalled one writes too, and both changes must survive.
 */
import { expect, test } from 'vitest';
import { otherDevice, person } from '../../server/testing';
import { saveOwnTheme } from '../themes/themeChoice';
import { THEME_PRESETS } from '../themes/themePresets';
import type { ChatSession } from './ChatSession';
import { CHANNEL_EVENT } from './eventTypes';
import type { ChatLine } from './records';
import { channel, say, signIn, signInAll, stallSync, testServer, until } from './testing';

const OPERATOR = 50;

test('changes only what was chosen of a record that others changed while the sync was away', async () => {
  const [ana, bia, caio, duda] = await signInAll('ana', 'bia', 'caio', 'duda');
  const room = await channel(ana, [bia, caio, duda], [OPERATOR, OPERATOR]);
  // From here on bia's copy still gives caio his role; a write based on it would bring that back.
  const goOn = await stallSync(bia);
  await ana.setRole(room, caio.userId, '');
  // Not awaited yet: a queued change settles with its echo in the sync, which is stalled, or after
  // a timeout.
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
  // Fetched before the stall, since the desk could not receive them afterwards.
  const [one, two] = [await line('um'), await line('dois')];

  const goOn = await stallSync(desk);
  await phone.setBlocked(bia.userId, true);
  await phone.toggleSaveMessage(room, one);
  const { tokens } = THEME_PRESETS[0]!;
  const saveTheme = (of: ChatSession, name: string) => of.setThemeChoice((now) => saveOwnTheme(now, { name, tokens }));
  await saveTheme(phone, 'Mar');
  const changes = [desk.setBlocked(caio.userId, true), desk.toggleSaveMessage(room, two), saveTheme(desk, 'Sol')];
  // Two of each means that the desk added to the phone's records; writing from its stale copy
  // would leave one.
  await until(() => phone.blockedUsers().length === 2 && phone.savedMessages().length === 2);
  await until(() => phone.themeChoice().saved?.length === 2);
  goOn();
  await Promise.all(changes);
});

test('leaves out of a record what older versions of the app wrote there', async () => {
  const ana = await signIn('ana');
  const room = await channel(ana, []);
  await ana.writeState(room, CHANNEL_EVENT, { min_age: 16, 'net.brevantis.versions': ['a.1'] });
  await ana.setAutoRole(room, false);
  // Asks the server itself, because `stateContent` would hide the old field even if it were still
  // stored.
  expect(await ana.client.getStateEvent(room, CHANNEL_EVENT, '')).toEqual({ min_age: 16, auto_role: false });
});
