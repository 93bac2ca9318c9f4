/*
 * Schedules two delayed messages, cancels one and checks that a second member's client receives
 * only the other.
 */
import { EventType, MsgType, Preset } from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { client } from '../client';
import { homeserver, person, type TestHomeserver } from '../testing';

let hs: TestHomeserver;
beforeAll(async () => {
  hs = await homeserver();
});
afterAll(() => hs.stop());

it('sends a message later, and not one that was cancelled', async () => {
  const [ana, bia] = [await client(await person(hs, 'ana')), await client(await person(hs, 'bia'))];
  const { room_id: roomId } = await ana.createRoom({ preset: Preset.PublicChat });
  await bia.joinRoom(roomId);
  const later = async (body: string, delay: number) => {
    const content = { msgtype: MsgType.Text, body } as const;
    return (await ana._unstable_sendDelayedEvent(roomId, { delay }, null, EventType.RoomMessage, content)).delay_id;
  };
  // Reads what has reached the other member's client, so the checks cover delivery and not just
  // the server's answer. Events without a body, such as joins, drop out.
  const texts = () =>
    (bia.getRoom(roomId)?.getLiveTimeline().getEvents() ?? []).flatMap((event) => event.getContent().body ?? []);

  // The cancelled message would be due 100 ms before the kept one. When the kept one has arrived,
  // an exact match of the list therefore proves that the other wasn't sent.
  const dropped = await later('desisti', 700);
  const kept = await later('até já', 800);
  const list = (await ana._unstable_getDelayedEvents('scheduled')) as Record<string, { delay_id: string }[]>;
  // Accepts the scheduled entries under either field name, and expects them in the order they were
  // scheduled.
  expect((list.scheduled ?? list.delayed_events)!.map(({ delay_id }) => delay_id)).toEqual([dropped, kept]);
  await ana._unstable_cancelScheduledDelayedEvent(dropped);
  expect(texts()).toEqual([]);
  await vi.waitFor(() => expect(texts()).toEqual(['até já']), { timeout: 10_000 });
  ana.stop();
  bia.stop();
});
