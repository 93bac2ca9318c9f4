/*
 * Checks which lines `onSpoken` passes on to be read aloud, and in which words, for rooms of the
 * server and for external ones. The external room is a stub whose lines the test adds by hand.
 */
import { expect, it } from 'vitest';
import type { ChatSession } from '../ChatSession';
import type { ChatLine } from '../records';
import { type ExternalRooms, idSalaExterna } from '../rooms/externalRooms';
import { friendsTalk, group, nick, say, signInAll, until } from '../testing';

/**
 * The returned array goes on filling as lines are spoken, so tests can wait on its length.
 */
const listen = (session: ChatSession, roomId: string): string[] => {
  const heard: string[] = [];
  session.keepLoaded(roomId);
  session.onSpoken(roomId, (text) => heard.push(text));
  return heard;
};

it('speaks what others write from now on, in the words of the room list, and what the app answers', async () => {
  const [ana, bia, caio] = await signInAll('ana', 'bia', 'caio');
  const talk = await friendsTalk(ana, bia);
  const open = await group(ana);
  expect([ana.isEncrypted(talk), ana.isEncrypted(open)]).toEqual([true, false]);
  // More than one sync brings.
  for (let count = 0; count < 50; count += 1) await say(ana, open, 'antes');
  await bia.joinRoomId(open);
  await until(() => bia.timeline(open).length);

  const [inTalk, inOpen] = [listen(bia, talk), listen(bia, open)];
  await say(ana, talk, 'oi');
  const eventId = await say(ana, open, '\x02bom\x02 dia');
  // From here to Bia's own message nothing may be spoken: an edit, a reaction, somebody joining
  // and what the user wrote.
  await say(ana, open, '* boa noite', {
    'm.new_content': { body: 'boa noite' },
    'm.relates_to': { rel_type: 'm.replace', event_id: eventId },
  });
  await ana.react(open, eventId);
  await caio.client.joinRoom(open);
  await say(bia, open, 'digo eu');
  const { length } = bia.timeline(open);
  // Older lines enter the timeline only now, but were written before listening began, so they stay
  // silent too.
  await bia.loadOlder(open);
  expect(bia.timeline(open).length).toBeGreaterThan(length);
  await until(() => inOpen.length);
  // An answer of the app has no sender, so it is spoken without a name in front.
  bia.say(open, 'Seus aliases:', '/oi');
  await say(ana, open, 'praia.png', { msgtype: 'm.image', url: 'mxc://a/b' });
  const by = nick(ana);
  await until(() => inTalk.length && inOpen.length > 2);
  expect(inTalk).toEqual([`${by}: oi`]);
  expect(inOpen).toEqual([`${by}: bom dia`, 'Seus aliases:\n/oi', `${by}: 📷 Foto`]);

  const room = idSalaExterna('rede', '#sala');
  const told = new Set<() => void>();
  let lines: ChatLine[] = [];
  const partner = {
    summaries: () => [],
    timeline: () => lines,
    subscribe: (listener: () => void) => told.add(listener),
  };
  bia.setSalasExternas(partner as unknown as ExternalRooms);
  const inPartner = listen(bia, room);
  const line = { sender: 'irc:rede:zed', senderName: 'zed', ts: 2 };
  const came = async (...more: Partial<ChatLine>[]) => {
    lines = [...lines, ...more.map((one) => ({ ...line, ...one }) as ChatLine)];
    for (const listener of told) listener();
    // Gives work that the listeners put off to a microtask the chance to run before the next lines
    // come.
    await Promise.resolve();
  };
  await came({ id: `${room}:7`, kind: 'join', body: 'entrou' });
  // The line with `ts` 1 is older than the join with 2 and is passed over, though it arrives
  // later. The other shares the join's time and is spoken.
  await came({ id: `${room}:8`, kind: 'text', body: 'antes', ts: 1 }, { id: `${room}:9`, kind: 'text', body: 'oi' });
  // Compared as text, `:12` would sort before `:9`, and at equal times this line would seem old.
  await came({ id: `${room}:12`, kind: 'emote', body: 'dança' });
  expect(inPartner).toEqual(['zed: oi', 'zed: dança']);
});
