/*
 * Builds the menus for a partner room and for a person in it, both drawn by MenuSheet. Neither
 * keeps state: leaving goes to the session and the navigation, and a direct talk to
 * abreConversaDireta.
 */
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import type { MenuRecord } from '../../chat/menuItem';
import { MenuSheet } from '../../chat/screens/MenuSheet';
import type { RoomEntry } from '../../session/records';
import { idSalaExterna } from '../../session/rooms/externalRooms';
import { roomLabel } from '../../text/conversation';
import { abreConversaDireta } from '../services/partnerTalks';
import { useOutrasRedes } from '../services/useOutrasRedes';

interface MenuProps {
  app: AppContext;
  onClose(): void;
}

export function PartnerRoomMenu({ app, room, onClose }: MenuProps & { room: RoomEntry }) {
  const leave: MenuRecord = {
    label: room.kind === 'channel' ? 'Sair do canal' : 'Fechar conversa',
    icon: 'out',
    danger: true,
    onPress() {
      // Not awaited, so the room closes on screen at once, whatever comes of leaving.
      ignore(app.session.leaveRoom(room.id));
      app.nav.closeRoom(room.id);
    },
  };
  return <MenuSheet open title={roomLabel(room)} items={[leave]} onClose={onClose} />;
}

interface PersonProps extends MenuProps {
  roomId: string;
  person: { id: string; name: string };
}

export function PartnerPersonMenu({ app, roomId, person, onClose }: PersonProps) {
  // The start of a room id tells its network: idSalaExterna with an empty second part gives the
  // prefix to compare. A room whose network is not in redes gives undefined, which counts as not
  // allowed.
  const isAllowed = useOutrasRedes().redes.find(({ id }) => roomId.startsWith(idSalaExterna(id, '')))?.permitePv;
  // Without permission the entry stays but has no onPress, and its text says why. For the user's
  // own name the menu is empty.
  const talk: MenuRecord = {
    label: 'Conversa direta',
    icon: 'msg',
    text: isAllowed ? 'não criptografada' : 'desligada nesta rede',
    onPress: isAllowed ? () => void abreConversaDireta(app, person.id) : undefined,
  };
  return (
    <MenuSheet open title={person.name} items={person.id === app.session.userId ? [] : [talk]} onClose={onClose} />
  );
}
