import { View } from 'react-native';
import { type AppContext, useSession } from '../../app/context';
import { roomLabel } from '../../text/conversation';
import { VoiceBar } from '../../ui/VoiceBar';
import { isLive, micArmed } from '../callState';
import { phoneOf } from '../services/Phone';
import { useCall } from '../services/useCall';

/** The voice bar of a call that goes on, in a strip of its own, so that it covers no button and no end of a list. */
export default function CallFoot({ app, overTabs }: { app: AppContext; overTabs?: boolean }) {
  const { call, showCall } = phoneOf(app);
  const live = useCall(call, isLive);
  const roomId = useCall(call, (state) => state.roomId);
  const voice = useCall(call, (state) => state.session);
  const isArmed = useCall(call, micArmed);
  const room = useSession(app.session, (of) => (roomId ? of.room(roomId) : undefined));
  if (!live) return null;
  return (
    <View style={{ height: overTabs ? 52 : 68 }}>
      <VoiceBar
        title={room ? roomLabel(room) : (voice ?? 'Chamada')}
        muted={!isArmed}
        bottom={overTabs ? 8 : 14}
        onToggleMic={() => call.toggleMic()}
        onLeave={() => call.leave()}
        onOpen={showCall}
      />
    </View>
  );
}
