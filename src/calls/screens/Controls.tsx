/*
 * Draws the row of call buttons, with the effects and the push-to-talk button above it when they
 * apply. It also mounts `CallHost`, which shows the sheet that the sound button opens. In
 * push-to-talk mode the microphone takes two steps: its own button arms it, and the hold button,
 * disabled until then, opens it for as long as it is pressed. The state lives in the call, apart
 * from whether the effects are unfolded.
 */
import { useEffect, useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { ignore } from '../../base/ignore';
import { onForeground } from '../../platform/foreground';
import { Icon } from '../../ui/Icon';
import { pressedState } from '../../ui/pressed';
import { styles, useStyles } from '../../ui/theme';
import { micArmed } from '../callState';
import { openDevices } from '../services/callSheets';
import { flipCamera } from '../services/changeDevice';
import { CALL_EFFECTS } from '../texts';
import { CallButton, micLook } from './CallButton';
import { CallHost } from './CallHost';
import type { CallProps } from './callProps';
import { TONES } from './palette';

/** The controls at the foot of a call's screen. */
export function Controls({ call, state, onEffect }: CallProps & { onEffect?(emoji: string): void }) {
  const s = useStyles(makeStyles);
  // The effects need this flag and `onEffect` together. If the connection drops, they vanish with
  // the callback; the flag stays, so they are back once the call is connected again.
  const [effects, showEffects] = useState(false);
  const { camOn, policy, prefs } = state;
  const isArmed = micArmed(state);
  // In this case just three buttons are left: microphone, sound and exit. They are drawn together
  // in the middle, as spreading them over the full width would set them far apart.
  const areFew = policy.noVideo && !camOn && !onEffect;
  return (
    <View style={s.controls}>
      <CallHost call={call} state={state} />
      {effects && onEffect && (
        <View role="group" aria-label="Efeitos" style={s.effects}>
          {CALL_EFFECTS.map((emoji) => (
            <Pressable
              key={emoji}
              role="button"
              aria-label={`Enviar ${emoji}`}
              onPress={() => {
                onEffect(emoji);
                // Folds the effects away after each choice, so sending another takes a new press
                // on the star.
                showEffects(false);
              }}
              style={s.effect}
            >
              <Text style={s.emoji}>{emoji}</Text>
            </Pressable>
          ))}
        </View>
      )}
      {prefs.inputMode === 'ptt' && <HoldToTalk call={call} state={state} />}
      <View style={[s.buttons, areFew && s.few]}>
        <CallButton {...micLook(isArmed)} tone={toneOf(isArmed)} on={isArmed} onPress={() => call.toggleMic()} />
        {!policy.noVideo && (
          <CallButton
            n={camOn ? 'video' : 'videoOff'}
            label={camOn ? 'Desligar câmera' : 'Ligar câmera'}
            tone={toneOf(camOn)}
            on={camOn}
            onPress={() => call.toggleCam()}
          />
        )}
        {camOn && <CallButton n="flip" label="Virar câmera" onPress={() => flipCamera(call)} />}
        {onEffect && <CallButton n="star" label="Efeitos" on={effects} onPress={() => showEffects(!effects)} />}
        <CallButton
          n={prefs.deaf ? 'headphonesOff' : 'sliders'}
          label={prefs.deaf ? 'Áudio desligado. Áudio e aparelhos' : 'Áudio e aparelhos'}
          tone={toneOf(prefs.deaf)}
          onPress={openDevices}
        />
        <CallButton n="phoneOff" label="Sair da chamada" tone="red" onPress={() => call.leave()} />
      </View>
    </View>
  );
}

/**
 * Light marks the state that the flag names. For the microphone and camera that means in use, but
 * for the sound button it means that the sound is off.
 */
const toneOf = (on: boolean) => (on ? 'light' : 'dark');

/** An `onLongPress` handler, even an empty one, suppresses the context menu of a touch browser. */
const holdOn = () => {};

/**
 * The two keys that press a button in a browser. Others, such as Tab, must pass by without opening
 * the microphone. A held key repeats its key-down event, so one hold can call `pttDown` many
 * times.
 */
const isHoldKey = (key: string) => key === ' ' || key === 'Enter';

/** Push-to-talk. Blur, unmount and the background also close the microphone: the release would be missed there. */
function HoldToTalk({ call, state }: CallProps) {
  const s = useStyles(makeStyles);
  const isArmed = micArmed(state);
  // Read from the call and not from the press, so the button shows what the call has taken on. It
  // also goes first in the label: while held, the text says so whatever `isArmed` is.
  const { pttHeld } = state;
  // Bound to `call`: if another call object is passed in, the cleanup still releases the old one.
  // Leaving push-to-talk mode unmounts the button and so releases the microphone as well.
  useEffect(() => {
    // One hold may end in several ways at once, such as a press-out and a blur, so `pttUp` can run
    // more than once or with nothing held.
    const release = () => ignore(call.pttUp());
    const stop = onForeground(release);
    return () => {
      stop();
      release();
    };
  }, [call]);
  // The retention offset lets a finger slide up to 120 beyond the button before the press counts
  // as over, so a small slip doesn't cut somebody off.
  return (
    <Pressable
      role="button"
      aria-label="Segure para falar"
      accessibilityHint="Os outros ouvem você enquanto segura"
      {...pressedState(pttHeld)}
      disabled={!isArmed}
      pressRetentionOffset={120}
      // In a browser `onPressIn` misses the next hold of a key that was released while another element had the focus.
      onKeyDown={({ nativeEvent: { key } }) => isHoldKey(key) && call.pttDown()}
      onKeyUp={({ nativeEvent: { key } }) => isHoldKey(key) && call.pttUp()}
      onPressIn={() => call.pttDown()}
      onPressOut={() => call.pttUp()}
      onBlur={() => call.pttUp()}
      onLongPress={holdOn}
      style={[s.hold, pttHeld && s.held, !isArmed && s.off]}
    >
      <Icon n={micLook(isArmed).n} s={19} />
      <Text style={s.holdText}>{pttHeld ? 'Falando…' : isArmed ? 'Segure para falar' : 'Microfone mudo'}</Text>
    </Pressable>
  );
}

/**
 * The hold button turns off text selection, since a long press would otherwise select its label.
 * Its looks stack in order: the base, then the green of a held button, then half opacity when the
 * microphone isn't armed.
 */
const makeStyles = styles((t) => ({
  controls: { alignSelf: 'center', gap: 12, width: '100%', maxWidth: 480, padding: 12, paddingBottom: 20 },
  effects: {
    flexDirection: 'row',
    justifyContent: 'space-evenly',
    padding: 4,
    borderRadius: 99,
    backgroundColor: TONES.dark,
  },
  effect: { alignItems: 'center', justifyContent: 'center', minWidth: 46, minHeight: 46, borderRadius: 99 },
  emoji: { fontSize: 28 },
  buttons: { flexDirection: 'row', justifyContent: 'space-between', gap: 6 },
  few: { justifyContent: 'center', gap: 22 },
  hold: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    justifyContent: 'center',
    gap: 8,
    minWidth: 220,
    minHeight: 48,
    paddingHorizontal: 24,
    borderRadius: 99,
    backgroundColor: '#34302d',
    userSelect: 'none',
  },
  held: { backgroundColor: TONES.green },
  off: { opacity: 0.5 },
  holdText: { fontFamily: t.font, fontSize: 15, fontWeight: '700', color: '#fff' },
}));
