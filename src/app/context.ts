import type { ProductApi } from '../api/ProductApi';
import type { ReportTarget } from '../safety/reports';
import type { ChatSession } from '../session/ChatSession';
import type { PostKind, SocialPost, StoryGroup } from '../social/posts';

/** A screen on top of the current tab, with what it is about. */
export type RouteEntry =
  | { k: 'room'; id: string; lineId?: string }
  | { k: 'thread'; roomId: string; lineId: string }
  | { k: 'photos'; roomId: string }
  | { k: 'forum'; roomId: string }
  | { k: 'topic'; roomId: string; postId: string; replyId?: string }
  | { k: 'events'; roomId: string }
  | { k: 'event'; roomId: string; eventId: string }
  | { k: 'channelFeed'; roomId: string }
  | { k: 'create'; mode: PostKind; video?: boolean; then?: 'photo' | 'gif'; body?: string }
  | { k: 'story'; groups: StoryGroup[]; start: number }
  /** `front` tells which camera the preview of one's own live showed. */
  | { k: 'live'; post: SocialPost; front?: boolean }
  | { k: 'profile'; userId: string }
  | { k: 'voceMenu'; family?: boolean }
  | { k: 'bioEdit' }
  | { k: 'extrasEdit' }
  | { k: 'scrapSettings' }
  | { k: 'post'; post: SocialPost }
  | { k: 'saved' }
  | { k: 'inbox' }
  | { k: 'addFriend' }
  | { k: 'newGroup' }
  | { k: 'createChannel' }
  | { k: 'channelSettings'; roomId: string; section?: string }
  | { k: 'discover' }
  | { k: 'search'; typed?: string }
  | { k: 'watch'; room: string }
  | { k: 'help' };

/** A sheet over whatever screen shows. */
export type SheetEntry = { k: 'report'; target: ReportTarget } | { k: 'inviteLink'; roomId: string };

export type TabKey = 'inicio' | 'conversas' | 'busca' | 'canais' | 'voce';

export interface NavActions {
  push(entry: RouteEntry): void;
  back(): void;
  /**
   * Opens a room at its end or at a line, and removes the room, thread and photo screens from the stack below it.
   */
  openRoom(roomId: string, lineId?: string): void;
  /** Removes all screens of a room that the user is no longer in. */
  closeRoom(roomId: string): void;
  tab(key: TabKey): void;
}

/** What every screen receives as `app`. Calls are not in it, because their code is lazy-loaded: see `phoneOf(app)`. */
export interface AppContext {
  session: ChatSession;
  api: ProductApi;
  nav: NavActions;
  /** The compact look. */
  irc: boolean;
  setIrc(on: boolean): void;
  onLogout(): Promise<void>;
  report(target: ReportTarget): void;
  /** Shows the links that lead into a channel. */
  inviteLink(roomId: string): void;
}

/** What the sheets of the settings receive. */
export interface SheetProps {
  app: AppContext;
  open: boolean;
  onClose(): void;
}
