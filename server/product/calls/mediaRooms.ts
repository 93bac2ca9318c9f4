import { AccessToken, RoomServiceClient, TrackSource } from 'livekit-server-sdk';
import type { CallPerson } from '../../../src/api/calls';
import { MINUTE } from '../../../src/base/calendar';
import { keptWith } from '../../../src/base/keptWith';
import type { Product } from '../product';
import { isNo, Refusal } from '../request';

/** Address and credentials of a LiveKit server. */
export interface MediaSettings {
  url: string;
  apiKey: string;
  apiSecret: string;
}

/** What somebody may send into a room. Everybody who is in it receives. */
export interface Rights {
  microphone: boolean;
  camera: boolean;
  /** Chat lines, reactions and other signals; allowed unless false. */
  data?: boolean;
}

/** Somebody's rights as they are now; refuses who may not be in the room. */
type Judge = () => Promise<Rights> | Rights;

/** Long enough to connect; the media server renews the tokens of those who are connected. */
const TOKEN_SECONDS = 120;
const LOOK_MS = 2000;
/** With this status a judge refuses everybody: what the room was for has ended. */
const GONE = 410;
/** How long somebody who left is still watched: longer than a renewed token lasts, with which they could return. */
const WATCHED_MS = 11 * MINUTE;

function permissionOf({ microphone, camera, data = true }: Rights) {
  const canPublishSources = [
    ...(microphone ? [TrackSource.MICROPHONE, TrackSource.SCREEN_SHARE_AUDIO] : []),
    ...(camera ? [TrackSource.CAMERA, TrackSource.SCREEN_SHARE] : []),
  ];
  // An empty list would allow every source.
  return { canPublish: canPublishSources.length > 0, canPublishSources, canSubscribe: true, canPublishData: data };
}

/** The rooms of the media server: who gets into them, who is in them, and who has to go. */
class MediaRooms {
  private server?: MediaSettings & { service: RoomServiceClient };
  /** Everybody who got a token, by room and user id. */
  private readonly admitted = new Map<string, Map<string, { judge: Judge; seenAt: number }>>();
  private readonly clock: Product['clock'];
  private nextLook = 0;
  private isLooking = false;

  constructor({ clock }: Product) {
    this.clock = clock;
    // Not awaited, so that a media server that hangs holds up no other timer.
    clock.timers(() => (this.admitted.size ? [{ at: this.nextLook, run: () => void this.look() }] : []));
  }

  use(settings: MediaSettings | undefined): void {
    this.server = settings && {
      ...settings,
      service: new RoomServiceClient(settings.url, settings.apiKey, settings.apiSecret, { requestTimeout: 5 }),
    };
  }

  /**
   * Issues a token with the rights that `judge` just gave. From then on `judge` is polled every few seconds, and the
   * media server is told of changes.
   */
  async admit(room: string, { id, name }: CallPerson, rights: Rights, judge: Judge): Promise<string> {
    // Fails early when the media server is down, and not only when the client tries to connect.
    await this.participants(room);
    const { apiKey, apiSecret } = this.connected();
    const token = new AccessToken(apiKey, apiSecret, { identity: id, name, ttl: TOKEN_SECONDS });
    token.addGrant({ room, roomJoin: true, ...permissionOf(rights) });
    const people = this.admitted.get(room) ?? new Map();
    this.admitted.set(room, people.set(id, { judge, seenAt: this.clock.now() }));
    return token.toJwt();
  }

  /** The rooms that somebody is in. */
  async open(): Promise<{ name: string; people: number; since: number }[]> {
    const rooms = (await this.ask((service) => service.listRooms())) ?? [];
    return rooms
      .filter(({ numParticipants }) => numParticipants > 0)
      .map((room) => ({ name: room.name, people: room.numParticipants, since: Number(room.creationTime) * 1000 }));
  }

  /** Who is connected, not who has a token. */
  async people(room: string): Promise<CallPerson[]> {
    return (await this.participants(room)).map(({ identity, name }) => ({ id: identity, name }));
  }

  /** Enforces the current rights of everybody in the room, without waiting for the next poll. */
  async review(room: string): Promise<void> {
    const admitted = this.admitted.get(room);
    // In parallel, so that a judge that is slow or fails shields nobody else.
    const reviews = (await this.participants(room)).map(async ({ identity, permission }) => {
      const person = admitted?.get(identity);
      if (!person) return;
      person.seenAt = this.clock.now();
      try {
        const wanted = permissionOf(await person.judge());
        if (
          wanted.canPublishSources.join() !== permission?.canPublishSources.join() ||
          wanted.canPublishData !== permission.canPublishData
        )
          await this.ask((service) => service.updateParticipant(room, identity, { permission: wanted }));
      } catch (error) {
        if (!isNo(error)) throw error;
        // Whoever comes back late learns that it is over, and not that they were removed.
        if (error instanceof Refusal && error.status === GONE) await this.close(room);
        else await this.ask((service) => service.removeParticipant(room, identity));
      }
    });
    await Promise.allSettled(reviews);
  }

  /** Disconnects everybody. Their judges keep them from coming back. */
  async close(room: string): Promise<void> {
    if (this.server) await this.ask((service) => service.deleteRoom(room));
  }

  private async look(): Promise<void> {
    const now = this.clock.now();
    this.nextLook = now + LOOK_MS;
    if (this.isLooking) return;
    this.isLooking = true;
    for (const [room, people] of this.admitted) {
      // A server that doesn't answer is asked again at the next poll.
      const isAnswered = await this.review(room).then(
        () => true,
        () => false,
      );
      for (const [id, { seenAt }] of people) if (isAnswered && seenAt < now - WATCHED_MS) people.delete(id);
      if (!people.size) this.admitted.delete(room);
    }
    this.isLooking = false;
  }

  private async participants(room: string) {
    return (await this.ask((service) => service.listParticipants(room))) ?? [];
  }

  private connected() {
    if (!this.server) throw new Refusal(503, 'as chamadas estão desligadas neste servidor');
    return this.server;
  }

  /** Calls the media server; undefined for a room or a person that has gone meanwhile. */
  private async ask<T>(call: (service: RoomServiceClient) => Promise<T>): Promise<T | undefined> {
    return call(this.connected().service).catch((error) => {
      if (error.code === 'not_found') return undefined;
      throw new Refusal(503, 'o servidor de chamadas não responde');
    });
  }
}

export const mediaRoomsOf = keptWith((product: Product) => new MediaRooms(product));
