/*
 * Joins the running call to its room and hands both to `CallScreen` inside a cover. The call gives
 * the state, and the session gives the room's name, roles and newest message. Going back and the
 * minimise button share one callback, so neither leaves the call.
 */
import type { AppContext } from '../../app/context';
import { roomLabel } from '../../text/conversation';
import { useSession } from '../../ui/useSession';
import { phoneOf } from '../services/Phone';
import { useCall } from '../services/useCall';
import { callChatLine, callMembersOnly } from '../texts';
import { CallScreen } from './CallScreen';
import { Cover } from './Cover';

/** The call in progress, with the title, roles and newest message of its room. `onClose` minimises it. */
export default function Calling({ app, onClose }: { app: AppContext; onClose(): void }) {
  const { session } = app;
  const { call } = phoneOf(app);
  // Taken without a selector, because the screen below needs the whole state.
  const state = useCall(call);
  const { roomId, status } = state;
  // May be undefined, so the title has a plain word to fall back on. When the call has a
  // `session`, that is the title and the room moves to the subtitle as "#name".
  const room = useSession(session, (of) => (roomId ? of.room(roomId) : undefined));
  // Subscribes to the members, whose roles `shownPower` reads below.
  useSession(session, (of) => roomId && of.members(roomId));
  return (
    <Cover label="Chamada" onBack={onClose} wide={state.tiles.some(({ screen }) => screen)}>
      <CallScreen
        call={call}
        state={state}
        title={state.session ?? (room ? roomLabel(room) : 'Chamada')}
        subtitle={state.session && room && `#${room.name}`}
        power={(id) => (roomId ? session.shownPower(roomId, id) : 0)}
        membersOnly={callMembersOnly(room)}
        chat={callChatLine(room)}
        onEffect={status === 'connected' ? (emoji) => call.react(emoji) : undefined}
        onMinimize={onClose}
      />
    </Cover>
  );
}
