/*
 * Shows a room's menu as a sheet, with entries from `channelItems`, and mounts it only while it is
 * open.
 */
import type { AppContext } from '../app/context';
import type { RoomEntry } from '../session/records';
import { channelItems } from './channelItems';
import { MenuSheet } from './MenuSheet';
import { useMenuFollow } from './services/useMenuFollow';

interface Props {
  app: AppContext;
  room: RoomEntry;
  open: boolean;
  onClose(): void;
}

/**
 * The inner component exists so that `useMenuFollow` runs only while the menu is open: React
 * doesn't allow a hook to be called behind a condition.
 */
export const RoomMenu = ({ open, ...props }: Props) => open && <OpenMenu {...props} />;

function OpenMenu({ app, room, onClose }: Omit<Props, 'open'>) {
  useMenuFollow(app, room.dmUserId);
  return (
    <MenuSheet
      open
      title={room.kind === 'channel' ? `#${room.name}` : room.name}
      items={channelItems(app, room, app.nav.back)}
      onClose={onClose}
    />
  );
}
