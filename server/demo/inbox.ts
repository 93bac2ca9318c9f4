/*
 * Fills the inbox of each demo account with things to react to. A host's invitation-only channel
 * comes first, because the memberships, the reminders and the closing mention all refer to its
 * room. Times are counted back from one reading of the homeserver's clock, so the story stays in
 * order: notice, channel, joining, mention.
 */
import { HOUR, MINUTE } from '../../src/base/calendar';
import { roomOf, sendEvent } from '../homeserver/events';
import { changeMembership, createRoom } from '../homeserver/rooms';
import { tell } from '../product/notify/pushes';
import { DEMO_ACCOUNTS } from './people';
import { type Demo, makeChannel } from './rooms';

const CHANNEL = {
  name: 'varanda',
  topic: 'Só quem foi chamado: rede, violão e pouca pressa',
  staff: '~luiza',
  entryMode: 'invite',
  talk: `
luiza: pendurei a rede, pode chegar
pedro: levo o violão`,
} as const;

/** An invitation, a mention, a contact request, a notice, and a reminder that comes a minute after the start. */
export async function demoInbox(demo: Demo): Promise<void> {
  const { hs, product, people } = demo;
  const now = hs.clock.now();
  const { roomId } = await makeChannel(demo, CHANNEL, [], now - 8 * HOUR);
  const room = roomOf(hs, roomId);
  const host = people.get('luiza')!;

  for (const { nick } of DEMO_ACCOUNTS) {
    const { userId } = people.get(nick)!;
    // The membership event is stamped with the current time unless overwritten. Seven hours ago
    // falls after the channel's creation and before the mention. The invitation has to precede the
    // join, since the channel admits by invitation.
    changeMembership(hs, room, host.userId, userId, 'invite').origin_server_ts = now - 7 * HOUR;
    changeMembership(hs, room, userId, userId, 'join').origin_server_ts = now - 7 * HOUR;
    // No join follows here, so this direct chat stays an open invitation.
    createRoom(hs, people.get('yara')!, { preset: 'trusted_private_chat', is_direct: true, invite: [userId] });

    const account = product.account(userId);
    tell(product, account, {
      id: 'boas-vindas',
      app_id: 'equipe',
      app_name: 'Equipe',
      title: 'Boas-vindas ao Vorla',
      body: 'Menções, convites, pedidos e lembretes esperam por você aqui.',
      at: now - 9 * HOUR,
    });
    account.reminders.push({ id: 'violao', at: now + MINUTE, text: 'Responder à luiza', room_id: roomId });
  }
  const body = `${DEMO_ACCOUNTS.map(({ nick }) => `@${nick}`).join(' ')} vocês vêm no domingo?`;
  const content = { msgtype: 'm.text', body };
  sendEvent(hs, { account: host, roomId, type: 'm.room.message', content, ts: now - 6 * HOUR });
}
