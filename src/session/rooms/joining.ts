import { type MatrixError, Method } from 'matrix-js-sdk';
import { refusalOf } from '../../base/failures';
import { label, text } from '../../base/json';
import { fold } from '../../base/strings';
import { alvoEhOCanalHibrido } from '../../irc/channelLinks';
import { channelKeyProof } from '../../text/digest';
import { normalizeChannel } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { isServiceAccount, serverOf } from '../people/accounts';
import type { RoomEntry } from '../records';
import { synced } from './arrival';
import { ehSalaExterna } from './externalRooms';
import { LIST_TOPICS } from './roomList';
import { aliasOf, joinRuleOf } from './roomState';

const DIRECTORY_LIMIT = 60;

/** The name of the channel in which the network's staff answers. */
export const HELP_CHANNEL = 'ajuda';

/** The command that creates the network's own channels; an error text names it for whoever runs the homeserver. */
const CHANNELS_COMMAND = process.env.EXPO_PUBLIC_CHANNELS_COMMAND || 'npm start';

/** A channel of the homeserver's directory. */
export interface PublicChannel {
  roomId: string;
  alias: string;
  name: string;
  topic: string;
  members: number;
  avatar?: string;
  joinRule?: string;
}

export const joining = members({
  /** The account's homeserver, with its port. */
  serverName(): string {
    return serverOf(this.userId);
  },

  /** Null when the homeserver doesn't tell. */
  async channelTaken(name: string): Promise<boolean | null> {
    return this.client.getRoomIdForAlias(aliasFor(this, normalizeChannel(name))).then(
      () => true,
      (error) => (isMissing(error) ? false : null),
    );
  },

  async channelByName(name: string): Promise<string | undefined> {
    const channels = await this.publicChannels(name).catch(() => []);
    return channels.find((channel) => channel.name.toLowerCase() === name.toLowerCase())?.roomId;
  },

  /** Joins the channel of that name, and creates it when there is none. */
  async joinChannel(typed: string, key?: string): Promise<string> {
    const name = normalizeChannel(typed);
    if (!name) throw new Error('nome de canal inválido');
    const roomId = await this.client.getRoomIdForAlias(aliasFor(this, name)).then(
      ({ room_id }) => room_id,
      async (error) => {
        if (!isMissing(error)) throw error;
        return (await this.channelByName(name)) ?? this.createOnJoin(name, error);
      },
    );
    return this.joinRoomId(roomId, key);
  },

  async createOnJoin(name: string, notFound: Error): Promise<string> {
    if (!this.product) throw notFound;
    const channel = { alias: name, topic: '', entry_mode: 'open', min_age: 13, listed: true } as const;
    const { room_id } = await this.product.createChannel(channel);
    if (!room_id) throw new Error('o canal não ficou pronto; tente de novo');
    return room_id;
  },

  /** Joins a room. The password of a channel never leaves the device, only a hash of it. */
  async joinRoomId(roomId: string, key?: string): Promise<string> {
    const body = key ? { reason: channelKeyProof(roomId, key) } : {};
    await this.client.http
      .authedRequest(Method.Post, `/join/${encodeURIComponent(roomId)}`, undefined, body)
      .catch((error) => {
        throw new Error(refusalOf(error, 'não deu para entrar'), { cause: error });
      });
    this.dismissed.delete(roomId);
    return synced(this, roomId);
  },

  async joinHelpChannel(): Promise<string> {
    const found = await this.client.getRoomIdForAlias(aliasFor(this, HELP_CHANNEL)).catch(() => null);
    if (!found) throw new Error(`o canal de ajuda ainda não existe neste servidor (${CHANNELS_COMMAND})`);
    const isHere = this.client.getRoom(found.room_id)?.getMyMembership() === 'join';
    return isHere ? found.room_id : this.joinRoomId(found.room_id);
  },

  async publicChannels(term = ''): Promise<PublicChannel[]> {
    // The directory minds accents, and a channel's name can't have any.
    const terms = fold(term) === term.toLowerCase() ? [term] : [term, fold(term)];
    const pages = await Promise.all(
      terms.map((generic_search_term) => {
        const filter = generic_search_term ? { generic_search_term } : undefined;
        return this.client.publicRooms({ limit: DIRECTORY_LIMIT, filter });
      }),
    );
    const found = new Map(pages.flatMap(({ chunk }) => chunk).map((room) => [room.room_id, room]));
    return Array.from(found.values(), (room) => {
      const alias = room.canonical_alias ?? '';
      return {
        roomId: room.room_id,
        alias,
        name: alias.slice(1).split(':')[0] || label(room.name) || room.room_id,
        topic: label(room.topic),
        members: this.peopleIn(room.room_id, room.num_joined_members),
        avatar: room.avatar_url || undefined,
        joinRule: room.join_rule,
      };
    });
  },

  /** The public channels that the user is in, as the directory would list them. */
  ownChannels(): PublicChannel[] {
    const list = () =>
      this.rooms()
        .filter(({ id, kind, left }) => kind === 'channel' && !left && !ehSalaExterna(id))
        .map(({ id, alias, name, topic, avatar, joined }) => {
          const joinRule = joinRuleOf(this.client.getRoom(id)!);
          return { roomId: id, alias, name, topic, avatar, members: this.peopleIn(id, joined), joinRule };
        })
        .filter(({ joinRule }) => joinRule === 'public');
    return this.memo('ownChannels', list, ...LIST_TOPICS);
  },

  /** How many people a room shows. `count` is the directory's figure, which takes the network's services for people. */
  peopleIn(roomId: string, count: number): number {
    const room = this.client.getRoom(roomId);
    if (room?.getMyMembership() !== 'join') return count;
    const services = room.getJoinedMembers().filter(({ userId }) => isServiceAccount(userId, this.userId));
    return room.getJoinedMemberCount() - services.length;
  },

  /** Whether a /msg to this target means the room itself, through a channel of a partner network linked with it. */
  async msgParaCanalHibrido(roomId: string, target: string): Promise<boolean> {
    if (!/^[#&]./s.test(target.trim())) return false;
    const room = this.client.getRoom(roomId);
    const links = await this.product?.vinculoIrc(roomId).catch(() => null);
    const channels = links?.vinculos.map(({ canal }) => canal) ?? [];
    return alvoEhOCanalHibrido(target, [aliasOf(room), text(room?.name)], channels);
  },

  commonChannels(userId: string): string[] {
    const names = () =>
      channelsWith(this, userId)
        .map(({ name }) => name)
        .toSorted();
    return this.memo(`common:${userId}`, names, 'membership', 'state');
  },
});

export const channelsWith = (session: ChatSession, userId: string): RoomEntry[] =>
  session
    .rooms()
    .filter(
      ({ id, kind }) => kind === 'channel' && session.client.getRoom(id)?.getMember(userId)?.membership === 'join',
    );

const aliasFor = (session: ChatSession, name: string): string => `#${name}:${session.serverName()}`;

/** Whether the homeserver says that there is none. Any proxy's page may be a 404 too, but has no errcode. */
export const isMissing = ({ httpStatus, errcode }: MatrixError): boolean => httpStatus === 404 && !!errcode;
