import { type ProfileExtras, parseExtras } from '../people/extras';
import { type ProfileBio, parseBio, type ScrapSettings } from '../people/profile';
import type { FriendState, PersonHit } from '../people/search';
import { del, field, get, getFor, list, path, post, put, query } from './operation';

/** Other people: profiles, friends, follows and the scraps wall. */
export const people = {
  userInfo: (user: string) => get<{ modes?: string }>(path`/v1/users/${user}`),
  hiddenUsers: () => get('/v1/users/hidden', list<string>('users')),
  verified: (users: string[]) =>
    getFor(users, path`/v1/users/verified?ids=${users.slice(0, 500)}`, list<string>('verified')),
  searchPeople: (text: string) => get(path`/v1/people/search?q=${text.trim()}`, list<PersonHit>('results')),
  userSocial: (user: string) => get<UserSocial>(path`/v1/users/${user}/social`),
  userBio: (user: string) => get(path`/v1/users/${user}/profile`, parseBio),
  setMyBio: (bio: ProfileBio) => put<ProfileBio>('/v1/me/profile', bio),
  profileExtras: (user: string) => get(path`/v1/users/${user}/extras`, parseExtras),
  setMyExtras: (extras: ProfileExtras) => put<ProfileExtras>('/v1/me/extras', extras),

  friends: () => get<FriendsState>('/v1/friends'),
  requestFriend: (user: string) => post('/v1/friends', { user }),
  acceptFriend: (user: string) => post(path`/v1/friends/${user}/accept`),
  removeFriend: (user: string) => del(path`/v1/friends/${user}`),

  follows: () => get<{ following?: string[] }>('/v1/follows'),
  /** `target` is a person, or a channel by its room id. */
  follow: (target: string) => post('/v1/follows', { target }),
  unfollow: (target: string) => del(path`/v1/follows/${target}`),

  userScraps: (user: string, before?: number) => get<ScrapWall>(path`/v1/users/${user}/scraps` + query({ before })),
  /** It is on the wall at once when `approved`, else it waits for the owner's approval. */
  leaveScrap: (user: string, body: string) => post<{ approved?: boolean }>(path`/v1/users/${user}/scraps`, { body }),
  pendingScraps: () => get('/v1/me/scraps/pending', list<Scrap>('scraps')),
  approveScrap: (scrap: string) => post(path`/v1/me/scraps/${scrap}/approve`),
  rejectScrap: (scrap: string) => post(path`/v1/me/scraps/${scrap}/reject`),
  deleteScrap: (scrap: string) => del(path`/v1/scraps/${scrap}`),
  reportScrap: (scrap: string, reason: string) => post(path`/v1/scraps/${scrap}/report`, { reason }),
  scrapSettings: () => get<ScrapSettings>('/v1/me/scraps/settings'),
  setScrapSettings: (settings: ScrapSettings) => put<ScrapSettings>('/v1/me/scraps/settings', settings),
  scrapBlocks: () => get('/v1/me/scraps/blocks', (reply) => field('blocked', list<string>('users')(reply))(reply)),
  blockScrapper: (user: string) => put(path`/v1/me/scraps/blocks/${user}`),
  unblockScrapper: (user: string) => del(path`/v1/me/scraps/blocks/${user}`),
};

export interface FriendEntry {
  user: string;
  at: number;
}

/** Friends, and the requests that wait on either side. */
export interface FriendsState {
  friends: FriendEntry[];
  incoming: FriendEntry[];
  outgoing: FriendEntry[];
}

/** A person's social numbers as the signed-in account sees them. */
export interface UserSocial {
  followers: number;
  follows: number;
  friends: number;
  following: boolean;
  friend: FriendState;
  follows_you: boolean;
  verified: boolean;
}

export interface Scrap {
  id: string;
  author: string;
  /** Whose wall it is on. */
  owner: string;
  body: string;
  created: number;
}

export interface ScrapWall {
  scraps: Scrap[];
  can_leave: boolean;
  /** Why the account may leave none. */
  reason?: string;
}
