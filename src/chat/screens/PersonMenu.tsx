import type { AppContext } from '../../app/context';
import { PartnerPersonMenu } from '../../irc/screens/PartnerMenus';
import { ehSalaExterna } from '../../session/rooms/externalRooms';
import { roleSymbol } from '../../text/modes';
import { useAnswer } from '../../ui/useAnswer';
import { personItems } from '../services/personItems';
import { useMenuFollow } from '../services/useMenuFollow';
import { MenuSheet } from './MenuSheet';

interface Props {
  app: AppContext;
  /** Where the person is seen. */
  roomId: string;
  /** Opens the menu. */
  person: { id: string; name: string } | null;
  onClose(): void;
}

export function PersonMenu({ person, ...props }: Props) {
  const Menu = ehSalaExterna(props.roomId) ? PartnerPersonMenu : OpenMenu;
  return person && <Menu key={person.id} person={person} {...props} />;
}

function OpenMenu({ app, roomId, person: { id, name }, onClose }: Props & { person: NonNullable<Props['person']> }) {
  useMenuFollow(app, id);
  const info = useAnswer(() => app.api.userInfo(id), app.session.oper && id !== app.session.userId).value;
  return (
    <MenuSheet
      open
      title={roleSymbol(app.session.shownPower(roomId, id)) + name}
      items={personItems(app, roomId, id, name, app.nav.openRoom, info && (info.modes ?? ''))}
      onClose={onClose}
    />
  );
}
