import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import type { LocalCommand } from '../../chat/services/composerContext';
import { notice } from '../../people/services/dmGate';
import type { ChatLine } from '../../session/records';
import { ehSalaExterna } from '../../session/rooms/externalRooms';
import { parseInput } from '../../text/commands';

/** Opens the private talk with somebody of a partner network, or tells why not. */
export const abreConversaDireta = ({ session, nav }: AppContext, personId: string): Promise<unknown> =>
  session
    .openDm(personId)
    .then(nav.openRoom, (error) => notice('Conversa direta', refusalOf(error, 'Não foi possível abrir.')));

export function talkToAuthor(app: AppContext, { sender }: ChatLine): void {
  if (ehSalaExterna(sender)) abreConversaDireta(app, sender);
}

/** In a partner's room too, /join leads into a channel of the homeserver. */
export const partnerJoinLine: LocalCommand = ({ app: { session, nav }, roomId, threadOf, text }) => {
  const input = ehSalaExterna(roomId) && !threadOf ? parseInput(text) : undefined;
  if (input?.kind !== 'join') return undefined;
  return () =>
    session.joinChannel(input.channel, input.key).then(nav.openRoom, (error) => {
      throw new Error(refusalOf(error, 'Não deu para entrar no canal.'));
    });
};
