import type { RoomMember } from 'matrix-js-sdk';
import { record, texts } from '../../base/json';
import { poll } from '../../base/poll';
import { share } from '../../base/share';
import { nickOf } from '../../text/nick';
import { byPresence } from '../account/presence';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { isServiceAccount } from '../people/accounts';
import type { MemberEntry } from '../records';
import { remembered } from '../remembered';
import { ehSalaExterna } from '../rooms/externalRooms';
import { memberNick } from '../rooms/names';
import { powersIn } from './powers';

const APPS_POLL_MS = 30_000;
/** Throttle: however many screens ask, the apps are fetched no more often than this. */
const APPS_REST_MS = 25_000;
const APPS_PEOPLE = 200;

export const memberListState = () => ({
  /** The apps that people are connected with, as the product API last told. */
  appsByUser: {} as Record<string, string[]>,
  appsAt: 0,
  appsBusy: false,
  /** Memoized records of one person: they keep their identity until one of their fields changes. */
  memberPerson: remembered(
    ({ userId: id }: RoomMember, { name, power, muted }: Answers<Person>): Person => ({
      id,
      name: name(id),
      power: power(id),
      muted: muted(id),
    }),
  ),
  memberEntry: remembered(
    (person: Person, { presence, typing, apps }: Answers<Activity>): MemberEntry => ({
      ...person,
      presence: presence(person.id),
      typing: typing(person.id),
      apps: apps(person.id),
    }),
  ),
});

type Activity = Pick<MemberEntry, 'presence' | 'typing' | 'apps'>;
/** The fields of an entry that seldom change, memoized apart from the others. */
type Person = Omit<MemberEntry, keyof Activity>;
type Answers<Fields> = { [Field in Exclude<keyof Fields, 'id'>]-?: (userId: string) => Fields[Field] };

export const memberList = members({
  /** The people in a room: the highest role first, then who is around, then by name. */
  members(roomId: string): MemberEntry[] {
    if (ehSalaExterna(roomId)) {
      return this.memo(`xmb:${roomId}`, () => this.ext(roomId)?.members(roomId) ?? [], 'state');
    }
    const list = () => {
      const room = this.client.getRoom(roomId);
      const activity: Answers<Activity> = {
        presence: (id) => this.presenceOf(id),
        typing: (id) => !!room?.getMember(id)?.typing,
        apps: (id) => this.appsByUser[id],
      };
      return peopleIn(this, roomId)
        .map((person) => this.memberEntry(person, activity))
        .sort((a, b) => b.power - a.power || byPresence(a, b));
    };
    return this.memo(`mb:${roomId}`, list, `state:${roomId}`, `typing:${roomId}`, 'presence', 'accounts');
  },

  /** Dormant: lines and members come with their names. */
  memberName(roomId: string, userId: string): string {
    const room = this.client.getRoom(roomId);
    return room ? memberNick(room, userId) : nickOf(userId);
  },

  /** Fetches the full member list. The sync lazy-loads members: it brings only those who speak. */
  loadMembers(roomId: string): void {
    const room = this.client.getRoom(roomId);
    if (!room) return;
    const recheck = () => this.checkDmRequest(roomId);
    room
      .loadMembersIfNeeded()
      .then(recheck, recheck)
      .catch(() => {});
  },

  /** Polls the apps of a room's people until the returned function is called. */
  watchApps(roomId: string): () => void {
    const ask = () => {
      const people = this.client.getRoom(roomId)?.getJoinedMembers() ?? [];
      const ids = people.map(({ userId }) => userId).filter((id) => !isServiceAccount(id, this.userId));
      return this.refreshApps(ids.slice(0, APPS_PEOPLE));
    };
    return poll(APPS_POLL_MS, ask);
  },

  async refreshApps(userIds: string[]): Promise<void> {
    const now = Date.now();
    if (!this.product || this.appsBusy || Math.abs(now - this.appsAt) < APPS_REST_MS || !userIds.length) return;
    this.appsBusy = true;
    this.appsAt = now;
    const apps = await this.product.presenceApps(userIds).catch(() => null);
    this.appsBusy = false;
    if (!apps) return;
    const lists = Object.entries(record(apps)).map(([id, list]) => [id, texts(list)] as const);
    const known = share(this.appsByUser, Object.fromEntries(lists.filter(([, list]) => list.length)));
    if (known === this.appsByUser) return;
    this.appsByUser = known;
    this.emit('presence');
  },
});

/** Whether lists show an account; the user's own always shows. */
export const isShown = (session: ChatSession, userId: string): boolean =>
  userId === session.userId || !session.isInvisible(userId);

/** The people in a room, sorted by name. */
function peopleIn(session: ChatSession, roomId: string): Person[] {
  const list = () => {
    const room = session.client.getRoom(roomId);
    if (!room) return [];
    const power = powersIn(room);
    const { talk } = session.levels(roomId);
    const about = { power, name: (id: string) => memberNick(room, id), muted: (id: string) => power(id) < talk };
    return room
      .getJoinedMembers()
      .filter(({ userId }) => isShown(session, userId))
      .map((member) => session.memberPerson(member, about))
      .sort((a, b) => a.name.localeCompare(b.name));
  };
  return session.memo(`people:${roomId}`, list, `state:${roomId}`, 'accounts');
}
