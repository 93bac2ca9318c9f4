import { APP_PERMISSIONS, expandAppPermissions } from '../community/appPermissions';
import { type AppEntry, forRooms } from '../community/apps';

/** The apps that a channel can turn on: those of the marketplace and its own. */
export const channelAppLists = <T extends AppEntry>(apps: readonly T[], roomId: string): { market: T[]; own: T[] } => ({
  market: apps.filter((app) => app.status === 'approved' && forRooms(app)),
  own: apps.filter((app) => app.scope === 'channel' && app.room_id === roomId),
});

/** "/lembrete · “Lembrar” nas mensagens" */
export const appFeatures = ({
  commands = [],
  actions = [],
}: {
  commands?: readonly { name: string }[];
  actions?: readonly { label: string }[];
}): string =>
  [...commands.map(({ name }) => `/${name}`), ...actions.map(({ label }) => `“${label}” nas mensagens`)].join(' · ');

export const appPermissionsText = ({ permissions }: Pick<AppEntry, 'permissions'>): string =>
  expandAppPermissions(permissions)
    .map((permission) => APP_PERMISSIONS[permission])
    .join('; ');
