import { record, texts } from '../text/json';
import { nickOf } from '../text/nick';
import { isServiceAccount } from './accounts';
import type { ChatSession } from './ChatSession';
import { ehSalaExterna } from './externalRooms';
import { members } from './members';
import { memberNick } from './names';
import { powersIn } from './powers';
import type { MemberEntry, PresenceState } from './records';
import { share } from './store';

const APPS_POLL_MS = 30_000;
/** However many ask, the apps are looked up no more often than this. */
const APPS_REST_MS = 25_000;
const APPS_PEOPLE = 200;

export const memberListState = () => ({
  /** The apps that people are connected with, as the product API last told. */
  appsByUser: {} as Record<string, string[]>,
  appsAt: 0,
  appsBusy: false,
});

export const memberList = members({
  /** The people in a room: the highest role first, then who is around, then by name. */
  members(roomId: string): MemberEntry[] {
    if (ehSalaExterna(roomId)) {
      return this.memo(`xmb:${roomId}`, () => this.ext(roomId)?.members(roomId) ?? [], 'state');
    }
    const list = () => {
      const room = this.client.getRoom(roomId);
      return peopleIn(this, roomId)
        .map(
          (person): MemberEntry => ({
            ...person,
            presence: this.presenceOf(person.id),
            typing: !!room?.getMember(person.id)?.typing,
            apps: this.appsByUser[person.id],
          }),
        )
        .sort((a, b) => b.power - a.power || PRESENCE_RANK[a.presence] - PRESENCE_RANK[b.presence]);
    };
    return this.memo(`mb:${roomId}`, list, `state:${roomId}`, `typing:${roomId}`, 'presence', 'accounts');
  },

  memberName(roomId: string, userId: string): string {
    const room = this.client.getRoom(roomId);
    return room ? memberNick(room, userId) : nickOf(userId);
  },

  /** Completes the list of a room's people, of whom the sync brings only those who speak. */
  loadMembers(roomId: string): void {
    const room = this.client.getRoom(roomId);
    if (!room) return;
    const recheck = () => this.checkDmRequest(roomId);
    room
      .loadMembersIfNeeded()
      .then(recheck, recheck)
      .catch(() => {});
  },

  /** Keeps the apps of a room's people up to date until the returned function is called. */
  watchApps(roomId: string): () => void {
    const ask = () => {
      const people = this.client.getRoom(roomId)?.getJoinedMembers() ?? [];
      const ids = people.map(({ userId }) => userId).filter((id) => !isServiceAccount(id));
      this.refreshApps(ids.slice(0, APPS_PEOPLE));
    };
    ask();
    const timer = setInterval(ask, APPS_POLL_MS);
    return () => clearInterval(timer);
  },

  refreshApps(userIds: string[]): void {
    const now = Date.now();
    if (!this.product || this.appsBusy || now - this.appsAt < APPS_REST_MS || !userIds.length) return;
    this.appsBusy = true;
    this.appsAt = now;
    const keep = (apps: unknown) => {
      const lists = Object.entries(record(apps)).map(([id, list]) => [id, texts(list)] as const);
      const known = share(this.appsByUser, Object.fromEntries(lists.filter(([, list]) => list.length)));
      if (known === this.appsByUser) return;
      this.appsByUser = known;
      this.emit('presence');
    };
    this.product
      .presenceApps(userIds)
      .then(keep)
      .catch(() => {})
      .finally(() => {
        this.appsBusy = false;
      });
  },
});

const PRESENCE_RANK: Record<PresenceState, number> = { online: 0, busy: 1, unavailable: 2, offline: 3 };

/** Whether lists show an account; the user's own always shows. */
export const isShown = (session: ChatSession, userId: string): boolean =>
  userId === session.userId || !session.isInvisible(userId);

/** What changes seldom of a room's people, sorted by name. */
function peopleIn(session: ChatSession, roomId: string) {
  const list = () => {
    const room = session.client.getRoom(roomId);
    if (!room) return [];
    const powerOf = powersIn(room);
    const { talk } = session.levels(roomId);
    return room
      .getJoinedMembers()
      .filter(({ userId }) => isShown(session, userId))
      .map(({ userId: id }) => ({ id, name: memberNick(room, id), power: powerOf(id), muted: powerOf(id) < talk }))
      .sort((a, b) => a.name.localeCompare(b.name));
  };
  return session.memo(`people:${roomId}`, list, `state:${roomId}`, 'accounts');
}
