/*
 * Draws the bar of a running recording: a button to discard it, a pill with the time and a live
 * wave, and a button to send it. It keeps no state of the recording; time, levels and `halted`
 * come in as props, and the buttons only call back. Once `halted` is set, a message takes the
 * place of the wave, while both buttons stay usable. The status is also spoken, apart from what is
 * drawn.
 */
import { useEffect } from 'react';
import { Pressable, Text, View } from 'react-native';
import { speak } from '../../platform/speak';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { clock } from '../sizes';
import { liveLevels } from '../voice';

interface Props {
  /**
   * The time recorded so far, in milliseconds.
   */
  ms: number;
  /** From 0 to 1, the newest last. */
  levels: readonly number[];
  halted: boolean;
  onCancel(): void;
  onSend(): void;
}

/**
 * Used for the visible text, the label and the spoken status, so that they agree.
 */
const HALTED = 'O microfone parou';

/** Replaces the composer while a voice message is recorded. */
export function RecordingBar({ ms, levels, halted, onCancel, onSend }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // `clock` is given seconds: 61000 ms go in as 61.
  const elapsed = clock(ms / 1000);
  const status = halted ? HALTED : 'Gravando';
  // Not the time: the recording would hold a screen reader that counts.
  useEffect(() => {
    // Spoken on mounting and when the status changes, but not when a new `ms` renders the bar
    // again.
    speak(status);
    // Runs before the next status is spoken and when the bar goes away, so the old status does not
    // outlast its state.
    return () => speak('');
  }, [status]);
  // A bar is its level times 22, rounded, but at least 3 high: 1 gives 22, the full height of the
  // wave, 0.5 gives 11, and 0.05 would give 1 and is raised to 3. Silence thus remains visible as
  // a short bar, without the colour of `loud`.
  return (
    <View style={s.row}>
      <Round n="trash" label="Descartar a gravação" color={t.de} fill={t.sec} onPress={onCancel} />
      <View aria-label={`${status}, ${elapsed}`} style={s.pill}>
        {!halted && <View style={s.dot} />}
        <Text style={s.time}>{elapsed}</Text>
        {halted ? (
          <Text style={s.halted}>{HALTED}</Text>
        ) : (
          <View aria-hidden style={s.wave}>
            {liveLevels(levels).map((level, bar) => (
              <View
                // biome-ignore lint/suspicious/noArrayIndexKey: a bar has no id but its place
                key={bar}
                style={[s.bar, level > 0 && s.loud, { height: Math.max(3, Math.round(level * 22)) }]}
              />
            ))}
          </View>
        )}
      </View>
      <Round n="send" label="Enviar mensagem de voz" color={t.onPr} fill={t.pr} onPress={onSend} />
    </View>
  );
}

interface RoundProps {
  n: IconName;
  label: string;
  color: string;
  fill: string;
  onPress(): void;
}

/**
 * Shows just an icon, so `label` is all that a screen reader has to go by. The colours are passed
 * in because the two buttons differ in them.
 */
function Round({ n, label, color, fill, onPress }: RoundProps) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [s.round, { backgroundColor: fill }, pressed && s.pressed]}
    >
      <Icon n={n} s={20} c={color} />
    </Pressable>
  );
}

const makeStyles = styles((t) => {
  const size = t.control + 2;
  // Half the size already makes a circle, so the corner stops there. With a control of 40, the
  // size is 42: a radius of 8 gives 15, while one of 20 would give 27 and is held at 21. The pill
  // shares the value and so matches the buttons.
  const corner = Math.min(size / 2, t.radius + 7);
  // The wave packs its bars towards the right and hides what overflows, so on a narrow screen the
  // oldest are cut off and the newest stay in view.
  return {
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      paddingHorizontal: 8,
      paddingVertical: 8,
      borderTopWidth: 1,
      borderTopColor: t.bd,
      backgroundColor: t.card,
    },
    round: { alignItems: 'center', justifyContent: 'center', width: size, height: size, borderRadius: corner },
    pressed: { opacity: 0.7 },
    pill: {
      flex: 1,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      minHeight: size,
      paddingHorizontal: 14,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: corner,
      backgroundColor: t.bg,
      overflow: 'hidden',
    },
    dot: { width: 9, height: 9, borderRadius: 5, backgroundColor: t.de },
    time: { fontFamily: t.font, fontSize: 14, fontVariant: ['tabular-nums'], color: t.fg },
    halted: { flex: 1, fontFamily: t.font, fontSize: 14, color: t.de },
    wave: {
      flex: 1,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'flex-end',
      gap: 2,
      height: 22,
      overflow: 'hidden',
    },
    bar: { width: 2.5, borderRadius: 2, backgroundColor: t.bd },
    loud: { backgroundColor: t.prt },
  };
});
