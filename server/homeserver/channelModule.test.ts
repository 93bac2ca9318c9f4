/*
 * Checks the channel modes through the Matrix client: who may join, who may delete the modes and
 * what members may send. One founder and one guest serve all tests, and each test makes fresh
 * rooms, so bans, invitations and sent messages don't carry over. A refusal is recognised by its
 * error code M_FORBIDDEN, not by its text.
 */
import { createClient, type MatrixClient, Method, Preset } from 'matrix-js-sdk';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { channelKeyProof } from '../../src/text/digest';
import { MODES_EVENT, type ModesState } from '../../src/text/modesState';
import { homeserver, person, type TestHomeserver } from '../testing';

const PASSWORD = 'abre-te';

describe.skipIf(process.env.HOMESERVER)('channel modes', () => {
  let hs: TestHomeserver;
  let founder: MatrixClient;
  let guest: MatrixClient;
  beforeAll(async () => {
    hs = await homeserver();
    founder = createClient(await person(hs, 'ana'));
    guest = createClient(await person(hs, 'robot'));
  });
  afterAll(() => hs.stop());

  // The modes come from a function of the room id because the password proof depends on that id,
  // so the room has to exist before its modes can be written.
  async function channel(modes: (roomId: string) => ModesState): Promise<string> {
    const { room_id: roomId } = await founder.createRoom({ preset: Preset.PublicChat });
    await founder.sendStateEvent(roomId, MODES_EVENT as never, modes(roomId) as never, '');
    return roomId;
  }
  // The password proof travels as the join's `reason`, which the server compares with the `key`
  // mode.
  const join = (roomId: string, reason?: string) =>
    guest.http.authedRequest(Method.Post, `/join/${encodeURIComponent(roomId)}`, undefined, { reason });

  // The columns are title, whether the guest gets in, the modes and the reason sent along. The
  // founder already fills one place, so a limit of 1 refuses the guest (1 >= 1) and a limit of 2
  // admits them. A mask with "!" is compared with the whole nick!user@host form, so 'robo!*@*'
  // misses a longer nick, and 'ROBOT*' shows that case doesn't matter.
  it.each<[string, boolean, (roomId: string) => ModesState, ((roomId: string) => string)?]>([
    [
      'with the password',
      true,
      (id) => ({ key: channelKeyProof(id, PASSWORD) }),
      (id) => channelKeyProof(id, PASSWORD),
    ],
    [
      'with a wrong password',
      false,
      (id) => ({ key: channelKeyProof(id, PASSWORD) }),
      (id) => channelKeyProof(id, 'x'),
    ],
    ['without a password', false, (id) => ({ key: channelKeyProof(id, PASSWORD) })],
    ['into a full channel', false, () => ({ limit: 1 })],
    ['where a place is free', true, () => ({ limit: 2 })],
    ['uninvited', false, () => ({ invite_only: true })],
    ['as an invite exception', true, () => ({ invite_only: true, invex: ['ROBOT*'] })],
    ['past a ban mask', false, () => ({ bans: ['*bot*'] })],
    ['past a ban mask for servers', false, () => ({ bans: ['@*:localhost'] })],
    ['past a ban mask of IRC', false, () => ({ bans: ['Robot*!?*@localhost'] })],
    ['past the masks of others', true, () => ({ bans: ['r*t', 'robo!*@*', '*!*@outro.net'] })],
    ['as a ban exception', true, () => ({ bans: ['*bot*'], excepts: ['robot*'] })],
  ])('answers who comes %s: %s', async (_title, welcome, modes, reason) => {
    const roomId = await channel(modes);
    const attempt = join(roomId, reason?.(roomId));
    // Awaiting is the whole check for a welcome guest, since a refused join rejects and fails the
    // test.
    if (welcome) await attempt;
    else await expect(attempt).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  });

  it('lets invited people in without a password, but not past a ban mask', async () => {
    // An invitation stands in for both the password and the invite-only rule, but the ban masks
    // are tested before it is considered.
    const roomId = await channel((id) => ({ key: channelKeyProof(id, PASSWORD), invite_only: true }));
    await founder.invite(roomId, guest.getSafeUserId());
    await join(roomId);
    const closed = await channel(() => ({ bans: ['*bot*'] }));
    await founder.invite(closed, guest.getSafeUserId());
    await expect(join(closed)).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  });

  it('keeps the modes that a former operator tries to delete', async () => {
    const roomId = await channel(() => ({}));
    await join(roomId);
    await founder.setPowerLevel(roomId, guest.getSafeUserId(), 50);
    // The guest writes the modes at level 50 and then drops to 0, so being the sender of the event
    // must not be enough to redact it.
    const { event_id } = await guest.sendStateEvent(roomId, MODES_EVENT as never, { invite_only: true } as never, '');
    await founder.setPowerLevel(roomId, guest.getSafeUserId(), 0);
    await expect(guest.redactEvent(roomId, event_id)).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
  });

  it('refuses colours, voice messages and haste from members, not from operators', async () => {
    const messages = [
      [{ no_colors: true }, 'm.room.message', { msgtype: 'm.text', body: '\u000304vermelho' }],
      [{ no_voice_msgs: true }, 'm.room.message', { msgtype: 'm.audio', body: 'voz', url: 'mxc://localhost/x' }],
      [{ slow: 60 }, 'm.room.message', { msgtype: 'm.text', body: 'de novo' }],
      [{ slow: 60 }, 'm.sticker', { body: 'gato', url: 'mxc://localhost/x', info: {} }],
    ] as const;
    for (const [modes, type, message] of messages) {
      const roomId = await channel(() => modes);
      await join(roomId);
      // The plain text passes every mode in the table and gives slow mode an earlier message to
      // measure from; with 60 seconds to wait, the guest's next message comes too soon.
      for (const matrix of [founder, guest]) await matrix.sendTextMessage(roomId, 'oi');
      // The founder sends the very same content first, and a refusal here would fail the test,
      // which shows that operators are exempt.
      await founder.sendEvent(roomId, type as never, message as never);
      const refused = guest.sendEvent(roomId, type as never, message as never);
      await expect(refused).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
    }
  });
});
