/*
 * Holds the small controls that the editor's panels are built from: rows, chips, colour dots, icon
 * buttons and the sliders of a selected layer. They keep no state: the current value comes in as a
 * prop and a press or drag goes out through a callback. Width is the exception to props, as the
 * editor provides it through the Wide context and Choices reads it to pick its layout.
 */
import { createContext, type ReactNode, use } from 'react';
import { Pressable, type Role, ScrollView, StyleSheet, View } from 'react-native';
import { AT_DESK } from '../../../platform/browser/page';
import { STORY_COLORS } from '../../../social/stories';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import type { PhotoLayer } from '../../photoEdit';
import { ACCENT, FAINT, GROUND, PALE, Words } from '../Darkroom';
import { Slider } from './Slider';

/** Whether the window is wide enough for choices that wrap. */
export const Wide = createContext(false);

/** A row of choices. It scrolls, or wraps in a wide window. */
export function Choices({ label, role = 'radiogroup', children }: { label: string; role?: Role; children: ReactNode }) {
  const wide = use(Wide);
  const row = (
    <View role={role} aria-label={label} style={[s.row, wide && s.wrapping]}>
      {children}
    </View>
  );
  // Wrapping needs the row's width to be bounded. Inside the horizontal scroll view below it would
  // have no edge to wrap at, so a wide window gets the bare row.
  if (wide) return row;
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={AT_DESK}
      keyboardShouldPersistTaps="handled"
      style={s.scrolling}
    >
      {row}
    </ScrollView>
  );
}

/** Controls side by side, after a word that names them. */
export function Line({ name, children }: { name?: string; children: ReactNode }) {
  return (
    <View style={s.row}>
      {name && <Words style={s.name}>{name}</Words>}
      {children}
    </View>
  );
}

/** The number at the end of a slider. */
export const Value = ({ text }: { text: string | number }) => <Words style={s.value}>{text}</Words>;

export const Hint = ({ text }: { text: string }) => <Words style={s.hint}>{text}</Words>;

/**
 * Acts as a radio button, so the caller has to put it in a group with the radiogroup role. The
 * chip is at least 34 high, and 5 of hit slop above and below make that 44 to the finger.
 */
export function EditorChip({
  label,
  on,
  dot,
  onPress,
}: {
  label: string;
  on: boolean;
  dot?: boolean;
  onPress(): void;
}) {
  return (
    <Pressable role="radio" aria-checked={on} onPress={onPress} hitSlop={5} style={[s.chip, on && s.chosen]}>
      <Words style={[s.chipText, on && s.chosenText]}>{label}</Words>
      {dot && <View style={s.dot} />}
    </Pressable>
  );
}

/**
 * `rotate` gives the icon a quarter turn and leaves the button itself upright.
 */
export function EditorIconBtn({
  n,
  label,
  rotate,
  onPress,
}: {
  n: IconName;
  label: string;
  rotate?: boolean;
  onPress(): void;
}) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [s.tool, pressed && s.pressed]}
    >
      <View style={rotate && s.turned}>
        <Icon n={n} s={24} />
      </View>
    </Pressable>
  );
}

/**
 * A dot is checked when its string equals `value` exactly, so a colour written another way, or no
 * value, leaves them unchecked. The ring's border is transparent rather than absent, which keeps
 * the row still when the choice moves. Each ring measures 26 + 6 + 4 = 36, and the hit slop brings
 * it to 44.
 */
export function ColorDots({ value, onPick }: { value?: string; onPick(color: string): void }) {
  return (
    <View role="radiogroup" aria-label="Cor" style={s.row}>
      {STORY_COLORS.map((color) => (
        <Pressable
          key={color}
          role="radio"
          aria-label={`Cor ${color}`}
          aria-checked={color === value}
          onPress={() => onPick(color)}
          hitSlop={4}
          style={[s.ring, color === value && s.ringed]}
        >
          <View style={[s.color, { backgroundColor: color }]} />
        </Pressable>
      ))}
    </View>
  );
}

interface LayerBarProps {
  layer?: PhotoLayer;
  /** `final` is false while a slider still moves. */
  onScale(scale: number, final: boolean): void;
  /**
   * In degrees, from -180 to 180 as the slider below allows.
   */
  onRot(rot: number, final: boolean): void;
  onDelete(): void;
}

/**
 * Renders nothing without a layer, so panels can place it unconditionally. The size slider works
 * in tenths because its step is 1: a scale of 1.4 shows as 14, and its range of 3 to 40 means 0.3
 * to 4. Both callbacks divide by 10 again, so a change to one factor must be made in all three
 * places.
 */
export function LayerBar({ layer, onScale, onRot, onDelete }: LayerBarProps) {
  if (!layer) return null;
  return (
    <View>
      <Line name="Tamanho">
        <Slider
          label="Tamanho"
          min={3}
          max={40}
          value={layer.scale * 10}
          onChange={(value) => onScale(value / 10, false)}
          onEnd={(value) => onScale(value / 10, true)}
        />
        <EditorIconBtn n="trash" label="Apagar" onPress={onDelete} />
      </Line>
      <Line name="Girar">
        <Slider
          label="Girar"
          min={-180}
          max={180}
          value={layer.rot}
          onChange={(value) => onRot(value, false)}
          onEnd={(value) => onRot(value, true)}
        />
        <View style={s.gap} />
      </Line>
    </View>
  );
}

/**
 * `gap` is as wide as `tool`, so the rotation slider, which has no button after it, ends level
 * with the size slider above.
 */
const s = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 16, paddingVertical: 3 },
  wrapping: { flexWrap: 'wrap' },
  scrolling: { flexGrow: 0 },
  name: { minWidth: 64, fontSize: 13, color: PALE },
  value: { minWidth: 36, fontWeight: '600', fontVariant: ['tabular-nums'], textAlign: 'right' },
  hint: { flex: 1, fontSize: 13, color: PALE, textAlign: 'center' },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 34,
    paddingHorizontal: 14,
    borderRadius: 17,
    backgroundColor: FAINT,
  },
  chosen: { backgroundColor: '#fff' },
  chipText: { fontSize: 13, fontWeight: '700' },
  chosenText: { color: GROUND },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: ACCENT },
  tool: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 52,
    height: 44,
    borderRadius: 12,
    backgroundColor: FAINT,
  },
  gap: { width: 52 },
  pressed: { opacity: 0.7 },
  turned: { transform: [{ rotate: '90deg' }] },
  ring: { padding: 3, borderWidth: 2, borderColor: 'transparent', borderRadius: 99 },
  ringed: { borderColor: ACCENT },
  color: { width: 26, height: 26, borderWidth: 1, borderColor: 'rgba(255,255,255,.45)', borderRadius: 13 },
});
