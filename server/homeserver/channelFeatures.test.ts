/*
 * Tries channel records and power levels against a test homeserver and checks which refusal a
 * member gets for sending a forum topic, a reply or a channel event. Each row creates its own
 * room, so rows share nothing but the server started in beforeAll. The comparison is on the exact
 * error text, so rewording a refusal breaks its row here.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { path } from '../../src/api/operation';
import { CHANNEL_EVENT_TYPE } from '../../src/community/events';
import { FORUM_POST, FORUM_REPLY } from '../../src/community/forum';
import { CHANNEL_EVENT } from '../../src/session/eventTypes';
import { ask, homeserver, person, type TestHomeserver } from '../testing';

describe.skipIf(process.env.HOMESERVER)('topics and events', () => {
  let hs: TestHomeserver;
  beforeAll(async () => {
    hs = await homeserver();
  });
  afterAll(() => hs.stop());

  // The columns are event type, channel record, the member's level and the expected error, where
  // undefined means that the message is accepted. With roles ['v'], level 10 may open a topic
  // while level 50 may not, so a listed role is no minimum level.
  it.each([
    [FORUM_POST, {}, 0, undefined],
    [FORUM_POST, { registered: false }, 50, 'O fórum está desligado neste canal.'],
    [FORUM_POST, { forum: { off: true } }, 50, 'O fórum está desligado neste canal.'],
    [FORUM_POST, { forum: { roles: ['v'] } }, 10, undefined],
    [FORUM_POST, { forum: { roles: ['v'] } }, 50, 'Você não pode abrir tópicos neste canal.'],
    [FORUM_REPLY, { forum: { roles: ['v'] } }, 0, undefined],
    [CHANNEL_EVENT_TYPE, {}, 25, undefined],
    [CHANNEL_EVENT_TYPE, {}, 10, 'Você não pode marcar eventos neste canal.'],
    [CHANNEL_EVENT_TYPE, { events: { off: true } }, 50, 'Os eventos estão desligados neste canal.'],
  ])('answers %s where the channel says %j to level %i', async (type, content, level, refusal) => {
    const [founder, member] = await Promise.all([person(hs), person(hs)]);
    // The record and the member's level are set at creation, so both hold before the member joins
    // and sends.
    const made = await ask(founder, 'POST', '/createRoom', {
      preset: 'public_chat',
      room_version: '11',
      initial_state: [{ type: CHANNEL_EVENT, state_key: '', content }],
      power_level_content_override: { users: { [founder.userId]: 100, [member.userId]: level } },
    });
    const roomId = made.room_id as string;
    await ask(member, 'POST', path`/join/${roomId}`, {});
    expect((await ask(member, 'PUT', path`/rooms/${roomId}/send/${type}/1`, { title: 'oi' })).error).toBe(refusal);
  });
});
