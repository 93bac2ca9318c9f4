import type { AppContext } from '../../app/context';
import type { ExternalUser } from '../../irc/channelLinks';
import { PartnerPersonMenu } from '../../irc/screens/PartnerMenus';
import { WhoisCard } from '../../irc/screens/WhoisCard';
import type { RoomEntry } from '../../session/records';
import { ehSalaExterna } from '../../session/rooms/externalRooms';
import { roleSymbol } from '../../text/modeTable';
import { useAnswer } from '../../ui/useAnswer';
import { personItems } from '../services/personItems';
import { useMenuFollow } from '../services/useMenuFollow';
import { MenuSheet } from './MenuSheet';

interface Props {
  app: AppContext;
  /** Where the person is seen. */
  room: RoomEntry;
  person: { id: string; name: string };
  /** Who is in the partner channels that the room is linked to. */
  externos: ExternalUser[];
  onClose(): void;
}

/** The action menu of somebody in a room. Whoever writes across a bridge has no account here, only a card to read. */
export function PersonMenu(props: Props) {
  const { app, room, person, externos, onClose } = props;
  if (room.partner) return <PartnerPersonMenu app={app} roomId={room.id} person={person} onClose={onClose} />;
  if (ehSalaExterna(person.id))
    return <WhoisCard session={app.session} room={room} id={person.id} externos={externos} onClose={onClose} />;
  return <AccountMenu app={app} roomId={room.id} person={person} onClose={onClose} />;
}

interface AccountProps extends Pick<Props, 'app' | 'person' | 'onClose'> {
  roomId?: string;
}

/** The action menu of somebody who has an account here, in a room or outside of any. */
export function AccountMenu({ app, roomId, person: { id, name }, onClose }: AccountProps) {
  useMenuFollow(app, id);
  const info = useAnswer(() => app.api.userInfo(id), app.session.oper && id !== app.session.userId).value;
  return (
    <MenuSheet
      open
      title={(roomId ? roleSymbol(app.session.shownPower(roomId, id)) : '') + name}
      items={personItems(app, roomId, id, name, app.nav.openRoom, info && (info.modes ?? ''))}
      onClose={onClose}
    />
  );
}
