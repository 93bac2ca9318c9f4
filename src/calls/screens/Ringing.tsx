import type { AppContext } from '../../app/context';
import type { IncomingRing } from '../../session/notices/ringing';
import { Cover } from './Cover';
import { IncomingCall } from './IncomingCall';

interface Props {
  app: AppContext;
  ring: IncomingRing;
  /** Ends the ring, and tells nobody. */
  onClose(): void;
  onQuick(text: string): void;
}

/** Going back answers nothing, and reaches nothing of what lies beneath. */
const stay = () => {};

export default function Ringing({ app: { session, nav, startCall }, ring, onClose, onQuick }: Props) {
  const { roomId } = ring;
  return (
    <Cover label="Chamada recebida" onBack={stay}>
      <IncomingCall
        ring={ring}
        onAccept={(video) => startCall(roomId, video)}
        onDecline={() => session.declineCall(roomId)}
        onMessage={() => {
          onClose();
          nav.openRoom(roomId);
        }}
        onQuick={onQuick}
      />
    </Cover>
  );
}
