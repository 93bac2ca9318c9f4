// Dormant: the app store, and where an app is installed. The screens only switch apps on and off.

import { type AppEntry, appMatches, forRooms, forUsers } from '../apps';

const isApproved = ({ status }: AppEntry) => status === 'approved';

export const installedForMe = (app: AppEntry): boolean => forUsers(app) && isApproved(app) && app.installed === true;

const isSwitchedOn = (app: AppEntry, roomApps: readonly string[]) =>
  installedForMe(app) || (forRooms(app) && isApproved(app) && roomApps.includes(app.id));

/** The apps that work for a user in a room; their own unpublished ones work everywhere. */
export const activeApps = (
  apps: readonly AppEntry[],
  roomId: string,
  roomApps: readonly string[],
  userId: string,
): AppEntry[] =>
  apps.filter(
    (app) =>
      (app.owner === userId && app.scope !== 'public') ||
      (app.scope === 'channel' && app.room_id === roomId && isApproved(app)) ||
      isSwitchedOn(app, roomApps),
  );

/** The three lists of the store. An app of the user's own can stand in one of the other two as well. */
export function appsTabs(apps: readonly AppEntry[], userId: string, query = '', roomApps: readonly string[] = []) {
  const found = apps.filter((app) => appMatches(app, query));
  return {
    market: found.filter((app) => app.scope === 'public' && isApproved(app) && !isSwitchedOn(app, roomApps)),
    installed: found
      .filter((app) => isSwitchedOn(app, roomApps))
      .sort((a, b) => Number(b.default === true) - Number(a.default === true)),
    mine: found.filter(({ owner }) => owner === userId),
  };
}

export interface ChannelTarget {
  id: string;
  name: string;
  /** The user may switch the channel's apps. */
  canManage: boolean;
  installed: boolean;
}

/** Where an app can be installed. */
export interface InstallTargets {
  me: { available: boolean; installed: boolean };
  channels: ChannelTarget[];
}

export interface InstallChanges {
  add: string[];
  remove: string[];
  /** Only when the personal installation changes. */
  me?: boolean;
}

export const installTargets = (app: AppEntry, channels: readonly ChannelTarget[]): InstallTargets => ({
  me: { available: isApproved(app) && forUsers(app), installed: installedForMe(app) },
  channels:
    isApproved(app) && forRooms(app)
      ? [...channels].sort((a, b) => Number(b.canManage) - Number(a.canManage) || a.name.localeCompare(b.name, 'pt-BR'))
      : [],
});

export const installedAnywhere = ({ me, channels }: InstallTargets): boolean =>
  me.installed || channels.some(({ installed }) => installed);

/** The difference between the installations as they are and what the user has ticked. */
export function installChanges(
  { me, channels }: InstallTargets,
  choice: { me: boolean; channels: readonly string[] },
): InstallChanges {
  const ticked = new Set(choice.channels);
  const changed = channels.filter(({ id, canManage, installed }) => canManage && ticked.has(id) !== installed);
  return {
    add: changed.filter(({ installed }) => !installed).map(({ id }) => id),
    remove: changed.filter(({ installed }) => installed).map(({ id }) => id),
    ...(me.available && choice.me !== me.installed && { me: choice.me }),
  };
}

export const noInstallChanges = ({ me, add, remove }: InstallChanges): boolean =>
  me === undefined && !add.length && !remove.length;
