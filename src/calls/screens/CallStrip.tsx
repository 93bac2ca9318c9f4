/*
 * Keeps a minimised call within reach as a bar with its title, microphone and exit. It is the
 * counterpart of `CallLayer`: the same two values, live and minimised, decide there whether the
 * full screen shows and here whether the strip does, so the two don't show together.
 */
import { View } from 'react-native';
import type { AppContext } from '../../app/context';
import { roomLabel } from '../../text/conversation';
import { useCell } from '../../ui/useCell';
import { useSession } from '../../ui/useSession';
import { VoiceBar } from '../../ui/VoiceBar';
import { isLive, micArmed } from '../callState';
import { phoneOf } from '../services/Phone';
import { useCall } from '../services/useCall';

/** The voice bar of a minimised call. It takes room in the layout instead of floating, so that it covers nothing. */
export default function CallStrip({ app, tight }: { app: AppContext; tight?: boolean }) {
  const { call, showCall, isMinimised } = phoneOf(app);
  const isAside = useCell(isMinimised);
  // Each selector takes a single value from the call's state, so that other changes need not
  // redraw the strip.
  const live = useCall(call, isLive);
  const roomId = useCall(call, (state) => state.roomId);
  const voice = useCall(call, (state) => state.session);
  const isArmed = useCall(call, micArmed);
  // Undefined while the call has no room id. The title then falls back on the call's `session` and
  // last on a plain word.
  const room = useSession(app.session, (of) => (roomId ? of.room(roomId) : undefined));
  if (!live || !isAside) return null;
  return (
    <View style={{ height: tight ? 52 : 68, zIndex: 1 }}>
      <VoiceBar
        title={room ? roomLabel(room) : (voice ?? 'Chamada')}
        muted={!isArmed}
        bottom={tight ? 6 : 14}
        onToggleMic={() => call.toggleMic()}
        onLeave={() => call.leave()}
        onOpen={showCall}
      />
    </View>
  );
}
