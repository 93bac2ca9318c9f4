/*
 * Picks the menu for one room: a room with a `partner` gets the partner menu, and the others get a
 * sheet of channel items titled with the room's label.
 */
import type { AppContext } from '../../app/context';
import { useIsInCall } from '../../calls/services/useRoomCall';
import { PartnerRoomMenu } from '../../irc/screens/PartnerMenus';
import type { RoomEntry } from '../../session/records';
import { roomLabel } from '../../text/conversation';
import { channelItems } from '../services/channelItems';
import { useMenuFollow } from '../services/useMenuFollow';
import { MenuSheet } from './MenuSheet';

interface Props {
  app: AppContext;
  room: RoomEntry;
  open: boolean;
  onClose(): void;
}

/**
 * While `open` is false neither menu is mounted, so the hooks in `OpenMenu` run for an open menu
 * alone.
 */
export const RoomMenu = ({ open, ...props }: Props) =>
  open && (props.room.partner ? <PartnerRoomMenu {...props} /> : <OpenMenu {...props} />);

function OpenMenu({ app, room, onClose }: Omit<Props, 'open'>) {
  useMenuFollow(app, room.dmUserId);
  useIsInCall(app, room.id);
  const items = channelItems(app, room, () => app.nav.closeRoom(room.id));
  return <MenuSheet open title={roomLabel(room)} items={items} onClose={onClose} />;
}
