import { useRef } from 'react';
import type { AppContext } from '../../app/context';
import type { IncomingRing } from '../../session/notify/ringing';
import { useEvery } from '../../ui/useEvery';
import { phoneOf } from '../services/Phone';
import { Cover } from './Cover';
import { IncomingCall } from './IncomingCall';

interface Props {
  app: AppContext;
  ring: IncomingRing;
  /** Dismisses the ring on this device, without telling the caller. */
  onClose(): void;
  onQuick(text: string): void;
}

const LOOK_MS = 2000;
/** A device that starts this late may ring for a call that is over: its caller has been in it by now. */
const BEGUN_MS = 15_000;

/** Swallows the back key: it neither answers the call nor closes the screen beneath. */
const stay = () => {};

export function Ringing({ app, ring, onClose, onQuick }: Props) {
  const { session, api, nav } = app;
  const { roomId } = ring;
  const last = useRef<{ ring: IncomingRing; isEmpty: boolean; hasMe: boolean }>(null);

  // Polls who is in the call: no event tells that the caller's app died, or that the user answered on another device.
  const look = async (stale: () => boolean) => {
    const hasBegun = session.serverNow() - ring.ts > BEGUN_MS;
    const before = last.current?.ring === ring ? last.current : { ring, isEmpty: !hasBegun, hasMe: !hasBegun };
    last.current = before;
    const people = await api.callParticipants(roomId);
    // While the call service is off, the list is empty and tells nothing.
    if (stale() || api.callsOffUntil) return;
    const now = { ring, isEmpty: !people.length, hasMe: people.some(({ id }) => id === session.userId) };
    last.current = now;
    if ((now.isEmpty && !before.isEmpty) || (now.hasMe && (hasBegun || !before.hasMe))) onClose();
  };
  useEvery(LOOK_MS, look, ring);

  return (
    <Cover label="Chamada recebida" onBack={stay}>
      <IncomingCall
        ring={ring}
        onAccept={(video) => phoneOf(app).startCall(roomId, video)}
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
