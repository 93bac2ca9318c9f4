/*
 * Runs channel events end to end: two signed-in people talk to real test servers, one schedules,
 * both may answer, and the product API holds the reminders. The servers start once and are shared
 * by these tests, while each test makes its own people and channel. Whatever one person sends
 * reaches the other by sync, so the tests poll with `until` before they read the other side. The
 * cases cover encrypted and plain channels, local echoes, failures halfway through, and a device
 * clock that lags behind the server.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { channel, person, productApi, servers, type TestServers } from '../../../server/testing';
import type { ChatSession } from '../ChatSession';
import { goAway, productWith, signIn, stallSync, until } from '../testing';

const MINUTE = 60_000;

let net: TestServers;
beforeAll(async () => {
  net = await servers();
});
afterAll(() => net.stop());

/** The founder of a registered channel and a member of it, with the product API. */
async function twoInChannel(): Promise<{ ana: ChatSession; bia: ChatSession; roomId: string }> {
  const accounts = await Promise.all([person(net, 'ana'), person(net, 'bia')]);
  const { roomId } = await channel(net, accounts[0], { registered: true });
  const [ana, bia] = await Promise.all(accounts.map((account) => signIn(account)));
  // Without a product API on the session, an answer is still sent but no reminder is ever kept, so
  // the reminder checks need this.
  accounts.forEach((account, i) => {
    [ana, bia][i]!.product = productApi(net, account);
  });
  await bia!.joinRoomId(roomId);
  // The channel counts as registered for the second person only once her own sync has brought
  // that.
  await until(() => bia!.room(roomId)?.registered);
  return { ana: ana!, bia: bia!, roomId };
}

/**
 * The spaces around the title are there to be trimmed: the channel shows "Encontro". The start is
 * counted from the device's clock.
 */
const meeting = (minutes: number) => ({ title: ' Encontro ', description: '', starts: Date.now() + minutes * MINUTE });

it.each([false, true])('schedules events, and reminds those who go (encrypted: %s)', async (encrypted) => {
  const { ana, bia, roomId } = await twoInChannel();
  if (encrypted) {
    await ana.enableEncryption(roomId);
    // The reminder's text depends on whether the answering session knows the channel as encrypted,
    // so it has to know before she answers.
    await until(() => bia.isEncrypted(roomId));
  }
  // With the mode "presencial" only the place is sent, trimmed to "Praça"; the link "x" is left
  // out.
  const soon = await ana.createChannelEvent(roomId, {
    ...meeting(10),
    mode: 'presencial',
    place: ' Praça ',
    link: 'x',
  });
  const later = await ana.createChannelEvent(roomId, meeting(60));
  const shown = { id: soon, title: 'Encontro', mode: 'presencial', place: 'Praça', senderName: ana.myName() };
  await until(() => bia.timeline(roomId).some(({ event }) => event?.id === later));
  expect(await bia.channelEvents(roomId)).toMatchObject({ upcoming: [shown, { id: later }], past: [] });

  const before = Date.now();
  await bia.rsvpEvent(roomId, soon, true);
  // The second yes finds the reminder of the first and adds none, so the list below has exactly
  // one.
  await bia.rsvpEvent(roomId, soon, true);
  const reminders = await bia.product!.reminders();
  expect(reminders).toMatchObject([{ room_id: roomId, event_id: soon, app_id: 'eventos' }]);
  expect(reminders[0]!.text).toContain(`${encrypted ? 'Um evento' : 'Evento “Encontro”'} começa às `);
  // For an event ten minutes away the reminder is due one minute from now; the five seconds allow
  // for the time the calls take.
  expect(Math.abs(reminders[0]!.at - before - MINUTE)).toBeLessThan(5000);
  await until(async () => (await ana.channelEventsRsvp(roomId)).upcoming[0]?.going.length);
  expect((await ana.channelEventsRsvp(roomId)).upcoming).toMatchObject([
    { id: soon, going: [{ id: bia.userId, name: bia.myName() }], mine: false },
    { id: later, going: [] },
  ]);

  await bia.rsvpEvent(roomId, soon, false);
  expect(await bia.product!.reminders()).toEqual([]);
  expect((await bia.channelEventsRsvp(roomId)).upcoming[0]).toMatchObject({ going: [], mine: false });

  // With the timeline emptied, the event can no longer be found among the lines and has to be
  // fetched from the server.
  await bia.clear(roomId);
  await until(() => !bia.timeline(roomId).some(({ event }) => event));
  expect(await bia.channelEventItem(roomId, soon)).toMatchObject(shown);
  await ana.removeCommunity(roomId, soon);
  expect(await bia.channelEventItem(roomId, soon)).toBeNull();
});

it('waits with an answer until the event itself is sent', async () => {
  const { ana, roomId } = await twoInChannel();
  const sending = ana.createChannelEvent(roomId, meeting(60));
  const line = await until(() => ana.timeline(roomId).find(({ event }) => event));
  // An id starting with "~" belongs to a local echo, which shows that the answer below is given
  // before the event has its final id.
  expect(line.id).toMatch(/^~/);
  await ana.rsvpEvent(roomId, line.id, true);
  expect(await ana.product!.reminders()).toMatchObject([{ event_id: await sending }]);
});

it('tells what failed, and keeps no half of it', async () => {
  const { ana, bia, roomId } = await twoInChannel();
  await expect(ana.createChannelEvent(roomId, { ...meeting(60), mode: 'online' })).rejects.toThrow(
    'evento online precisa do link da chamada (https://…)',
  );
  const id = await ana.createChannelEvent(roomId, meeting(60));
  // The answer itself still goes out through the homeserver; only the reminder step fails, and the
  // error text has to say which half was done.
  const reminders = async () => {
    throw Object.assign(new Error('erro 502'), { status: 502 });
  };
  bia.product = productWith({ reminders });
  await expect(bia.rsvpEvent(roomId, id, true)).rejects.toThrow(
    'Presença confirmada, mas o lembrete não foi marcado (erro 502).',
  );
  await expect(bia.rsvpEvent(roomId, id, false)).rejects.toThrow(
    'Presença tirada, mas o lembrete não foi apagado (erro 502).',
  );

  const comeBack = goAway(ana);
  await expect(ana.createChannelEvent(roomId, meeting(90))).rejects.toThrow();
  comeBack();
  // The failed event leaves no local echo behind, so the one scheduled earlier is the only event
  // on the timeline.
  expect(ana.timeline(roomId).filter(({ event }) => event)).toHaveLength(1);
});

it('shows at once what the user sends, also from a device whose clock is slow', async () => {
  // The servers are now an hour ahead of the device, so an event 90 minutes away by the device's
  // clock starts in 30 minutes by theirs.
  await net.clock.advance(60 * MINUTE);
  const { ana, roomId } = await twoInChannel();
  const first = await ana.createChannelEvent(roomId, meeting(90));
  await ana.rsvpEvent(roomId, first, true);
  const schedule = async () => (await ana.channelEventsRsvp(roomId)).upcoming;
  await until(async () => (await schedule())[0]?.mine);
  // From here on sync brings nothing, so the second event and both new answers can only come from
  // what this session sent itself.
  await stallSync(ana);
  const second = await ana.createChannelEvent(roomId, meeting(100));
  await ana.rsvpEvent(roomId, first, false);
  await ana.rsvpEvent(roomId, second, true);
  expect(await schedule()).toMatchObject([
    { id: first, mine: false },
    { id: second, mine: true },
  ]);
});
