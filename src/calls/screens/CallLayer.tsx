/*
 * Decides which overlay of a call is on screen. A ring shows only while no call is live, and a
 * live call shows its full screen until it is minimised. The toast depends on neither, so it can
 * still say why a call ended after the call's screen has gone.
 */
import type { AppContext } from '../../app/context';
import { useChamadaSons } from '../../notify/services/useChamadaSons';
import { sheetOnDemand } from '../../ui/onDemand';
import { Toast } from '../../ui/Toast';
import { useCell } from '../../ui/useCell';
import { useSession } from '../../ui/useSession';
import { isLive } from '../callState';
import { phoneOf } from '../services/Phone';
import { useCall } from '../services/useCall';
import { Ringing } from './Ringing';

/**
 * The call's screen is loaded by a dynamic import, which keeps its code out of the first load.
 */
const Calling = sheetOnDemand(() => import('./Calling'));

/** The calls' overlays: an incoming ring, the call itself, and a toast with why it ended. Redraws nothing beneath. */
export default function CallLayer({ app }: { app: AppContext }) {
  const { session } = app;
  const phone = phoneOf(app);
  const ring = useSession(session, (of) => of.ringing());
  const live = useCall(phone.call, isLive);
  const alone = useCall(phone.call, (state) => state.alone);
  // Kept apart from `live`: minimising takes the screen away and leaves the call running.
  const isMinimised = useCell(phone.isMinimised);
  // Called before any choice of what to draw, also with no ring and no call, so that the sounds
  // learn when either one ends.
  useChamadaSons(session, ring, live, alone);
  return (
    <>
      {ring && !live && (
        <Ringing
          app={app}
          ring={ring}
          onClose={() => session.dismissRing()}
          onQuick={(text) => phone.reply(ring.roomId, text)}
        />
      )}
      {live && !isMinimised && <Calling app={app} onClose={() => phone.isMinimised.set(true)} />}
      <Toast told={useCell(phone.toast)} />
    </>
  );
}
