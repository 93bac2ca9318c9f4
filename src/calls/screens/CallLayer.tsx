import { useEffect } from 'react';
import { View } from 'react-native';
import { type AppContext, useSession } from '../../app/context';
import { roomLabel } from '../../text/conversation';
import { sheetOnDemand } from '../../ui/onDemand';
import { Toast } from '../../ui/Toast';
import { useCell } from '../../ui/useCell';
import { VoiceBar } from '../../ui/VoiceBar';
import { isLive, micArmed } from '../callState';
import type { Phone } from '../services/Phone';
import { useCall } from '../services/useCall';

const Ringing = sheetOnDemand(() => import('./Ringing'));
const Calling = sheetOnDemand(() => import('./Calling'));

/** What calls put over the app: a ring, the call itself, and why it ended. Nothing else is drawn when they change. */
export function CallLayer({ app, phone }: { app: AppContext; phone: Phone }) {
  const { session } = app;
  const ring = useSession(session, (of) => of.ringing());
  const live = useCall(app.call, isLive);
  const isMinimised = useCell(phone.isMinimised);
  useEffect(() => phone.plugIn(), [phone]);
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

/** The voice bar of a call that goes on, in a strip of its own, so that it covers no button and no end of a list. */
export function CallFoot({ app, overTabs }: { app: AppContext; overTabs?: boolean }) {
  const { session, call } = app;
  const live = useCall(call, isLive);
  const roomId = useCall(call, (state) => state.roomId);
  const voice = useCall(call, (state) => state.session);
  const isArmed = useCall(call, micArmed);
  const room = useSession(session, (of) => (roomId ? of.room(roomId) : undefined));
  if (!live) return null;
  return (
    <View style={{ height: overTabs ? 52 : 68 }}>
      <VoiceBar
        title={room ? roomLabel(room) : (voice ?? 'Chamada')}
        muted={!isArmed}
        bottom={overTabs ? 8 : 14}
        onToggleMic={() => call.toggleMic()}
        onLeave={() => call.leave()}
        onOpen={app.showCall}
      />
    </View>
  );
}
