import type { AppContext } from '../../app/context';
import type { RoomEntry } from '../../session/records';
import type { MenuItem, MenuRecord } from '../menuItem';

/** Whom or what a report is about; `name` is how people call it. */
export type ReportTarget =
  | { kind: 'message'; roomId: string; eventId: string; userId: string; name: string }
  | { kind: 'user'; userId: string; name: string; roomId?: string }
  | { kind: 'channel'; roomId: string; name: string };

type Door<About> = (app: AppContext, about: About) => void;

interface MenuDoors {
  /** A person's profile. */
  profile: Door<string>;
  report: Door<ReportTarget>;
  /** The links that lead into a channel. */
  inviteLink: Door<string>;
  channelSettings: Door<string>;
  /** A channel's voice and video calls. */
  calls(app: AppContext, room: RoomEntry): MenuItem[];
}

/**
 * Where the menus of the chat lead outside of it. Whoever builds such a place opens its door here; menus leave out what
 * has none.
 */
export const DOORS: Partial<MenuDoors> = {};

/** The row that goes through a door. */
export const rowTo = <About>(
  door: Door<About> | undefined,
  app: AppContext,
  about: About,
  row: MenuRecord,
): MenuItem | undefined => door && { ...row, onPress: () => door(app, about) };
