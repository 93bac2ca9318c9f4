import type { ProductApi } from '../../api/ProductApi';
import type { FriendsState } from '../../api/people';
import { ignore } from '../../base/ignore';
import { number, record, texts } from '../../base/json';
import { questions } from '../../base/promises';
import { sameJson } from '../../base/share';
import type { FriendState } from '../../people/search';
import type { ChatSession } from '../ChatSession';
import { FRIENDS_EVENT } from '../eventTypes';
import { members } from '../members';

/** Where friendships are kept. */
export type FriendsSource = Pick<ProductApi, 'friends' | 'requestFriend' | 'removeFriend'>;

export const friendsState = () => ({
  /** The source last given to `refreshFriends`. */
  friendsApi: undefined as FriendsSource | undefined,
  /** People with the time of the friendship or request; null until the first answer. */
  apiFriends: null as Record<keyof FriendsState, ReadonlyMap<string, number>> | null,
  friendsFailed: false,
  friendsQuestions: questions(),
});

/** Friendships. Until the source has answered, the list in the account's data says who is a friend. */
export const friends = members({
  legacyFriends(): string[] {
    return texts(this.accountData(FRIENDS_EVENT).users);
  },

  friends(): string[] {
    const ids = () => (this.apiFriends ? [...this.apiFriends.friends.keys()] : this.legacyFriends());
    return this.memo('friends', ids, 'friends', `account:${FRIENDS_EVENT}`);
  },

  isFriend(userId: string): boolean {
    return this.friendState(userId) === 'friends';
  },

  friendState(userId: string): FriendState {
    const known = this.apiFriends;
    if (!known) return this.legacyFriends().includes(userId) ? 'friends' : 'none';
    return (['friends', 'incoming', 'outgoing'] as const).find((state) => known[state].has(userId)) ?? 'none';
  },

  /** Whether the person may talk to the user unasked: a friend, or somebody whom the user wants as one. */
  trustsContact(userId: string): boolean {
    return ['friends', 'outgoing'].includes(this.friendState(userId)) || this.legacyFriends().includes(userId);
  },

  /** Whether the list of friends is still loading. */
  friendsPending(): boolean {
    return !this.apiFriends && !this.friendsFailed && !!sourceOf(this);
  },

  async refreshFriends(given?: FriendsSource): Promise<void> {
    if (given) this.friendsApi = given;
    const source = sourceOf(this);
    if (!source) return;
    try {
      await readFriends(this, source);
      if (await moveLegacyFriends(this, source)) await readFriends(this, source);
    } catch (error) {
      this.friendsFailed = true;
      this.emit('friends');
      ignore(this.acceptInvites());
      throw error;
    }
    await this.acceptInvites();
  },

  /** Requests a friendship, which also accepts one, or ends it. That holds even if the refresh after it fails. */
  async setFriend(userId: string, on: boolean): Promise<void> {
    const source = sourceOf(this);
    if (source) {
      await (on ? source.requestFriend(userId) : source.removeFriend(userId));
      await this.refreshFriends().catch(() => {});
      return;
    }
    await this.changeAccountData(FRIENDS_EVENT, ({ users }) => {
      const others = texts(users).filter((id) => id !== userId);
      return { users: (on ? [...others, userId] : others).toSorted() };
    });
    if (on) await this.acceptInvites().catch(() => {});
  },
});

const sourceOf = ({ friendsApi, product }: ChatSession): FriendsSource | undefined => friendsApi ?? product;

/**
 * Polled every minute and after each change, so it emits only when something differs. A stale answer, one that comes
 * after a newer request, is dropped.
 */
async function readFriends(session: ChatSession, source: FriendsSource): Promise<void> {
  const isNewest = session.friendsQuestions.ask();
  const { friends, incoming, outgoing } = await source.friends();
  if (!isNewest()) return;
  const since = (people: FriendsState['friends']) => new Map(people.map(({ user, at }) => [user, at]));
  const listed = () => Object.values(session.apiFriends ?? {}).map((people) => [...people]);
  const before = listed();
  session.apiFriends = { friends: since(friends), incoming: since(incoming), outgoing: since(outgoing) };
  session.friendsFailed = false;
  if (!sameJson(before, listed())) session.emit('friends');
}

/**
 * Migrates the friends in the account's data to the source, with one request for each. Those whose request may succeed
 * later stay in the list for a retry. Tells whether anybody was asked.
 */
async function moveLegacyFriends(session: ChatSession, source: FriendsSource): Promise<boolean> {
  const listed = session.legacyFriends();
  if (!listed.length || !session.prepared) return false;
  const isKnown = (id: string) => id === session.userId || ['friends', 'outgoing'].includes(session.friendState(id));
  const asked = listed.filter((id) => !isKnown(id));
  const left: string[] = [];
  for (const id of asked) {
    await source.requestFriend(id).catch((error) => {
      if (isPassing(error)) left.push(id);
    });
  }
  ignore(session.writeAccountData(FRIENDS_EVENT, left.length ? { users: left } : { users: [], migrated: true }));
  return asked.length > 0;
}

/** Whether a retry may succeed: after no answer, a rate limit, or a fault of the server. */
function isPassing(error: unknown): boolean {
  const status = number(record(error).status);
  return !status || status === 429 || status >= 500;
}
