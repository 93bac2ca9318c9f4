import { type Context, Hono } from 'hono';
import type { CallAccess, VoiceSession } from '../../../src/api/calls';
import { path } from '../../../src/api/operation';
import { record, text } from '../../../src/base/json';
import { isMuted } from '../../../src/channels/timedMutes';
import { communitySettings, roleAllowed, validSessionName } from '../../../src/community/features';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { MODES_EVENT } from '../../../src/text/modesState';
import { localpart } from '../../../src/text/nick';
import { tooYoung } from '../channels/admission';
import { nothingIfRefused } from '../channels/channelRooms';
import { supervised } from '../family/family';
import { reaching, reachingOut, refuseHeld } from '../family/gate';
import type { Product } from '../product';
import { type Env, levelIn, Refusal } from '../request';
import { keptQuiet } from '../restraints';
import { staffOf } from '../safety/staff';
import { mediaRoomsOf } from './mediaRooms';

/** The media room of a room's call or voice session. Room and session are escaped, so that no two names collide. */
const mediaRoom = (room: string, session = ''): string =>
  `call/${encodeURIComponent(room)}/${encodeURIComponent(session)}`;

/** How many people are in the calls and voice sessions of each room; 0 while the media server is down. */
export async function voiceCounts(product: Product): Promise<(room: string) => number> {
  const open = await mediaRoomsOf(product)
    .open()
    .catch(() => []);
  return (room) =>
    open.filter(({ name }) => name.startsWith(mediaRoom(room))).reduce((sum, { people }) => sum + people, 0);
}

/** Calls and voice sessions, for the members of their room. */
export function calls(product: Product): Hono<Env> {
  const media = mediaRoomsOf(product);

  /** Reads the room with the requester's own rights. */
  function seenBy({ var: { me, token } }: Context<Env>, room: string) {
    const read = (address: string) => product.matrix(token, 'GET', address).catch(nothingIfRefused);
    const state = (type: string, key = '') => read(path`/rooms/${room}/state/${type}/${key}`);
    return {
      state,
      /** The requester's display name there; refuses somebody who is not in the room. */
      async name(): Promise<string> {
        const { membership, displayname } = await state('m.room.member', me.userId);
        if (membership !== 'join') throw new Refusal(403, 'você não está nesta conversa');
        return text(displayname) || localpart(me.userId);
      },
      /** The people whom a call reaches; undefined for a channel, where that is anybody. */
      async people(): Promise<string[] | undefined> {
        if (!product.channels.has(room))
          return Object.keys(record((await read(path`/rooms/${room}/joined_members`)).joined));
      },
    };
  }

  async function checkSession(c: Context<Env>, room: string, session: string): Promise<void> {
    if (!product.channels.has(room)) throw new Refusal(400, 'só canais têm sessões de voz');
    if (!validSessionName(session)) throw new Refusal(400, 'Nome inválido: use até 40 caracteres, sem |.');
    const isOpen = (await media.people(mediaRoom(room, session))).length > 0;
    if (isOpen || staffOf(product).has(c.var.me.userId)) return;
    const settings = await seenBy(c, room).state(CHANNEL_EVENT);
    const { on, roles } = communitySettings(settings, !!(settings.registered ?? settings.system)).voice;
    if (!on || !roleAllowed(await levelIn(product, c, room), roles))
      throw new Refusal(403, 'você não pode abrir uma sessão de voz neste canal');
  }

  return new Hono<Env>()
    .post('/v1/calls/:room/token', async (c) => {
      const { me } = c.var;
      const room = c.req.param('room');
      const session = c.req.query('session')?.trim();
      const seen = seenBy(c, room);
      const judge = async () => {
        const [name, modes, settings, levels, people] = await Promise.all([
          seen.name(),
          seen.state(MODES_EVENT),
          seen.state(CHANNEL_EVENT),
          seen.state('m.room.power_levels'),
          seen.people(),
        ]);
        if (modes.no_calls) throw new Refusal(403, 'as chamadas estão desligadas neste canal (+N)');
        if (me.modes.includes('n')) throw new Refusal(403, 'a sua conta está sem chamadas');
        refuseHeld(tooYoung(product, me.userId, settings) ?? keptQuiet(product, me.userId, people));
        // Anybody may join a channel's call, so it is the teenager who stays out or has to leave.
        if (!people && supervised(product, me.userId)) {
          const present = await media.people(mediaRoom(room, session));
          const ids = present.map(({ id }) => id);
          refuseHeld(reachingOut(product, 'call', me.userId, ids));
        }
        const microphone = !me.modes.includes('m') && !isMuted(levels, me.userId);
        const camera = !me.modes.includes('c') && !modes.no_video;
        return { microphone, camera, name, people, video_only: !!modes.video_only };
      };

      // A guardian is asked only for what an approval would let through.
      const { name, people = [], video_only, ...rights } = await judge();
      refuseHeld(reaching(product, 'call', me.userId, people));
      if (session !== undefined) await checkSession(c, room, session);
      const token = await media.admit(mediaRoom(room, session), { id: me.userId, name }, rights, judge);
      return c.json({ token, no_mic: !rights.microphone, no_video: !rights.camera, video_only } satisfies CallAccess);
    })
    .get('/v1/calls/:room', async (c) => {
      const room = c.req.param('room');
      await seenBy(c, room).name();
      return c.json({ participants: await media.people(mediaRoom(room)) });
    })
    .get('/v1/calls/:room/sessions', async (c) => {
      const room = c.req.param('room');
      await seenBy(c, room).name();
      const call = mediaRoom(room);
      const open = (await media.open()).filter(({ name }) => name.startsWith(call) && name !== call);
      const sessions = open.map(
        async ({ name, since }): Promise<VoiceSession> => ({
          name: decodeURIComponent(name.slice(call.length)),
          participants: await media.people(name),
          started: since,
        }),
      );
      return c.json({ sessions: await Promise.all(sessions) });
    });
}
