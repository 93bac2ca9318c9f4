/*
 * Shows a running call as a bar with three targets: the text leads back to the call, and two round
 * buttons switch the microphone and leave. It keeps no call state of its own. The texts and the
 * microphone's look are worked out from `state`, and presses go to `call`, so a press shows here
 * once a new `state` is passed in.
 */
import { Pressable, Text, View } from 'react-native';
import { styles, useStyles } from '../../ui/theme';
import { useClock } from '../../ui/useClock';
import { micArmed } from '../callState';
import { barClock } from '../texts';
import { CallButton, micLook } from './CallButton';
import type { CallProps } from './callProps';

/** A call as a bar for the top of the page. Dormant: the app shows its voice bar instead. */
export function CallBar({ call, state, title, onOpen }: CallProps & { title: string; onOpen(): void }) {
  const s = useStyles(makeStyles);
  // The second argument is true only while connected, the one status that asks for a tick each
  // second.
  const now = useClock(1000, state.status === 'connected');
  const isArmed = micArmed(state);
  return (
    <View style={s.bar}>
      <Pressable role="button" aria-label="Voltar para a chamada" onPress={onOpen} style={s.open}>
        <Text numberOfLines={1} style={s.title}>{`Em chamada · ${title} · ${barClock(state, now)}`}</Text>
        <Text style={s.hint}>Toque para voltar</Text>
      </Pressable>
      <CallButton
        round
        size={36}
        {...micLook(isArmed)}
        tone={isArmed ? 'dark' : 'light'}
        onPress={() => call.toggleMic()}
      />
      <CallButton round size={36} n="phoneOff" label="Sair da chamada" tone="red" onPress={() => call.leave()} />
    </View>
  );
}

/**
 * The green of the bar is fixed, so the text on it is a fixed white too. Only the font follows the
 * theme.
 */
const makeStyles = styles((t) => ({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 8, paddingLeft: 16, backgroundColor: '#1f6b4a' },
  open: { flex: 1 },
  title: { fontFamily: t.font, fontSize: 14, fontWeight: '700', color: '#fff' },
  hint: { fontFamily: t.font, fontSize: 12, color: '#fff' },
}));
