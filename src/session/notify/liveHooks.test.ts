/*
 * Checks what Bia's session announces when others write, invite or leave. Two listeners registered
 * once in `beforeAll` fill the shared arrays `heard` and `sounds`; `news` waits for a number of
 * sounds, hands both arrays over and puts empty ones in their place. The tests run in order on the
 * same two rooms, so each has to take away what it caused, or the leftovers count in the next one.
 */
import { MatrixEvent, Method } from 'matrix-js-sdk';
import { beforeAll, expect, it, vi } from 'vitest';
import { type Person, person } from '../../../server/testing';
import { POLL_START, pollContent } from '../../community/polls';
import { localpart } from '../../text/nick';
import { ChatSession } from '../ChatSession';
import { channel, friendsTalk, signIn, testServer, until } from '../testing';
import type { Notifiable } from './liveHooks';

let ana: ChatSession;
let bia: ChatSession;
let account: Person;
let talk: string;
let open: string;
let heard: Notifiable[] = [];
let sounds: string[] = [];

beforeAll(async () => {
  account = await person(testServer(), 'bia');
  [ana, bia] = await Promise.all([signIn('ana'), signIn(account)]);
  talk = await friendsTalk(ana, bia);
  open = await channel(ana, [bia]);
  expect([ana.cryptoReady, ana.isEncrypted(talk)]).toEqual([true, true]);
  // Both callbacks look the variable up at each call, so they also fill the new arrays that `news`
  // assigns later.
  bia.onNotifiable((event) => heard.push(event));
  bia.onSound(({ event }) => sounds.push(event));
});

const send = async (roomId: string, content: object, type = 'm.room.message'): Promise<string> =>
  (await ana.client.sendEvent(roomId, type as never, content as never)).event_id;
const say = (roomId: string, body: string, more = {}) => send(roomId, { msgtype: 'm.text', body, ...more });

/** What Bia's app has announced since the last call, as soon as it has made that many sounds. */
async function news(count: number): Promise<{ events: Notifiable[]; sounds: string[] }> {
  // Counts sounds because polls and membership changes make no `Notifiable`. `announce` emits the
  // sound and then the event in one synchronous run, so nobody waiting here sees the first without
  // the second.
  await until(() => sounds.length >= count);
  const answer = { events: heard, sounds };
  [heard, sounds] = [[], []];
  return answer;
}

it('announces each message once, with its text also where it came encrypted', async () => {
  const eventId = await say(talk, 'oi');
  await until(() => heard.length);
  // The edit has to pass unnoticed: if it were announced, it would stand second in the list, where
  // 'e aí?' is expected.
  const edit = { 'm.relates_to': { rel_type: 'm.replace', event_id: eventId }, 'm.new_content': { body: 'olá' } };
  await say(talk, '* olá', edit);
  await say(talk, 'e aí?');
  const { events } = await news(2);
  expect(events).toMatchObject([
    { roomId: talk, eventId, kind: 'dm', sender: ana.userId, senderName: ana.myName(), roomName: ana.myName() },
    { body: 'e aí?', kind: 'dm' },
  ]);
  expect(events[0]).toMatchObject({ body: 'oi', encrypted: true, decrypted: true });
});

it('announces a message that it can not read without a text, and counts it once', async () => {
  const path = `/rooms/${encodeURIComponent(talk)}/send/m.room.encrypted/x1`;
  // Names a Megolm session whose key nobody has, so decryption fails at once and the event is
  // announced without waiting for the timeout.
  const secret = { algorithm: 'm.megolm.v1.aes-sha2', session_id: 'nenhuma', ciphertext: 'AwgA', sender_key: 'x' };
  await ana.client.http.authedRequest(Method.Put, path, undefined, { ...secret, device_id: 'y' });
  expect(await news(1)).toMatchObject({ sounds: ['dm'], events: [{ body: '', encrypted: true, decrypted: false }] });
  const { unread } = bia.room(talk)!;
  const event = bia.client.getRoom(talk)!.getLiveTimeline().getEvents().at(-1)!;
  // A repeated attempt fails again and must not raise the unread count that was read before it.
  await event.attemptDecryption(bia.client.getCrypto() as never);
  expect([event.isDecryptionFailure(), bia.room(talk)!.unread]).toEqual([true, unread]);
});

it('waits eight seconds for the text of a message', () => {
  // Exists in memory alone and nothing decrypts it, so just the timeout can settle it.
  const content = { type: 'm.room.encrypted', room_id: talk, sender: ana.userId, content: {}, unsigned: { age: 0 } };
  const event = new MatrixEvent({ ...content, event_id: '$nunca', origin_server_ts: Date.now() });
  const arrive = () => bia.maybeNotifiable(event, bia.client.getRoom(talk)!);
  // `Date` stays real, so advancing the timers doesn't age the event. The test has no `await`,
  // which keeps the live sessions from setting timeouts on the fake clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  arrive();
  vi.advanceTimersByTime(7999);
  // A second arrival must keep the first timer: 7999 + 1 ms reaches the 8000 of `TEXT_WAIT_MS`,
  // while a restarted one would still have 7999 ms to go.
  arrive();
  expect(heard).toEqual([]);
  vi.advanceTimersByTime(1);
  vi.useRealTimers();
  expect(heard).toMatchObject([{ eventId: '$nunca', body: '', decrypted: false }]);
  [heard, sounds] = [[], []];
});

it('tells mentions, messages and polls of a channel apart', async () => {
  const mentions: string[] = [];
  const stop = bia.onMention(({ line, kind, roomName }) => mentions.push(`${kind} ${roomName}: ${line.body}`));
  const text = `${localpart(bia.userId)}, vem`;
  await say(open, 'bom dia');
  await say(open, text);
  // An empty content is no poll for `parsePoll`, so this one stays silent.
  await send(open, { [POLL_START]: {} }, POLL_START);
  const poll = { question: 'Vem?', answers: ['sim', 'não'], multiple: false, anonymous: false };
  const started = await send(open, pollContent(poll), POLL_START);
  await send(open, { ...pollContent(poll), 'm.relates_to': { rel_type: 'm.replace', event_id: started } }, POLL_START);
  await bia.client.sendMessage(open, { msgtype: 'm.text', body: 'já vou' } as never);
  await say(open, 'obrigada');
  // Seven events were sent and four sound: the broken poll, the edited poll and Bia's own message
  // don't. 'obrigada' comes after those three, so a wrong sound from them would already show. The
  // valid poll sounds without a `Notifiable`, which leaves three events.
  const { events, sounds } = await news(4);
  expect(events.map(({ kind, decrypted }) => [kind, decrypted])).toEqual([
    ['message', true],
    ['mention', true],
    ['message', true],
  ]);
  expect(sounds).toEqual(['message', 'mention', 'poll', 'message']);

  await bia.setNotify(open, 'mute');
  await say(open, text);
  // The cue goes out for a muted room too; `soundFor` is what answers null there. `maybeMention`
  // does look at the level, so `mentions` keeps only the entry from before the mute.
  await news(1);
  expect(bia.soundFor({ event: 'mention', roomId: open, ts: 0 }, {})).toBeNull();
  await bia.setNotify(open, 'all');
  expect(mentions).toEqual([`channel ${bia.room(open)!.name}: ${text}`]);
  stop();
});

it('takes what is older than the first sync, or than half a minute, for no news', async () => {
  const eventId = await say(talk, 'mais uma');
  await news(1);
  const phone = new ChatSession(await ChatSession.login(testServer().url, account.userId, account.password));
  const rung: string[] = [];
  phone.onSound(({ event }) => rung.push(event));
  await phone.start();
  // This device is newer than the message and has no key for it. Waiting for the failure proves
  // that the old message was processed before the list of sounds is judged.
  await until(() => phone.client.getRoom(talk)?.findEventById(eventId)?.isDecryptionFailure());
  await say(open, 'última');
  await until(() => rung.includes('message'));
  expect(rung).toEqual(['connect', 'message']);
  phone.stop();
  await news(1);

  const room = bia.client.getRoom(open)!;
  const event = room.getLiveTimeline().getEvents().at(-1)!;
  // Without this, the id would be known and the event dropped whatever its age.
  bia.notifiableSeen.clear();
  Object.assign(event, { localTimestamp: Date.now() - 31_000 });
  bia.maybeNotifiable(event, room);
  expect(heard).toEqual([]);
  // 31 s is over the limit of `NEWS_MS` and 29 s is within it. The refused call returned before it
  // noted the id, so the same event can still be announced.
  Object.assign(event, { localTimestamp: Date.now() - 29_000 });
  bia.maybeNotifiable(event, room);
  expect((await news(1)).events).toMatchObject([{ body: 'última' }]);
});

it('sounds when people come and go, and for invitations', async () => {
  const caio = await signIn('caio');
  await caio.client.joinRoom(open);
  await caio.client.leave(open);
  await caio.client.createRoom({ invite: [bia.userId] });
  await caio.client.createRoom({ invite: [bia.userId], is_direct: true });
  // Sorted, because the changes come from different rooms and their order of arrival is not fixed.
  await news(4).then(({ sounds }) => expect(sounds.toSorted()).toEqual(['contact', 'invite', 'join', 'part']));
  // Has to come last, as Bia is no longer in the channel afterwards. The sound still comes because
  // `maybeMemberSound` skips the membership check where the user is the target.
  await ana.client.kick(open, bia.userId);
  expect((await news(1)).sounds).toEqual(['kick']);
});
