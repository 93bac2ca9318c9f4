import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import type { IncomingRing } from '../../session/notices/ringing';
import { Cover } from './Cover';
import { IncomingCall } from './IncomingCall';

interface Props {
  app: AppContext;
  ring: IncomingRing;
  /** Ends the ring, and tells nobody. */
  onClose(): void;
  onFailure(text: string): void;
}

/** Going back answers nothing, and reaches nothing of what lies beneath. */
const stay = () => {};

export default function Ringing({ app: { session, nav, startCall }, ring, onClose, onFailure }: Props) {
  const { roomId } = ring;
  const reply = async (text: string) => {
    onClose();
    const { error } = await session
      .submit(roomId, text)
      .catch((failure) => ({ error: refusalOf(failure, 'Não deu para enviar.') }));
    if (error) onFailure(error);
  };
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
        onQuick={reply}
      />
    </Cover>
  );
}
