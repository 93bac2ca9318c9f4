import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import { notice } from '../../people/services/dmGate';
import type { ChatLine } from '../../session/records';
import { ehSalaExterna } from '../../session/rooms/externalRooms';

/** Opens the private talk with somebody of a partner network, or tells why not. */
export const abreConversaDireta = ({ session, nav }: AppContext, personId: string): Promise<unknown> =>
  session
    .openDm(personId)
    .then(nav.openRoom, (error) => notice('Conversa direta', refusalOf(error, 'Não foi possível abrir.')));

export function talkToAuthor(app: AppContext, { sender }: ChatLine): void {
  if (ehSalaExterna(sender)) abreConversaDireta(app, sender);
}
