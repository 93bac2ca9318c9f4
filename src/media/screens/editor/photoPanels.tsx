/*
 * Draws the editor's controls for cropping, filters and adjustments. They display values from
 * `shown` and write back by handing the editor functions that turn one edit into the next, so no
 * panel holds a copy of the edit. A tap commits such a function at once, while a slider goes
 * through `sliding`, which previews its moves before the commit. The selected aspect and
 * adjustment are changed with `set` instead, outside the history.
 */
import { useEffect } from 'react';
import { Image, Pressable, StyleSheet, View } from 'react-native';
import { useCell } from '../../../ui/useCell';
import { ASPECTS, type Aspect, cropForRatio } from '../../crop';
import type { Change } from '../../editing';
import { ADJUSTMENTS, FILTERS } from '../../filters';
import type { PhotoEdit } from '../../photoEdit';
import {
  carrying,
  flipHorizontal,
  flipVertical,
  mirrored,
  orientedSize,
  rotateLeft,
  rotateRight,
  turnedAt,
} from '../../photoGeometry';
import type { OpenPhoto } from '../../services/usePhotoSource';
import { ACCENT, FAINT, PALE, Words } from '../Darkroom';
import { Choices, EditorChip, EditorIconBtn, Line, Value } from './controls';
import { Slider } from './Slider';
import type { EditorState } from './useEditor';

export interface PanelProps {
  editor: EditorState;
  photo: OpenPhoto;
}

export function CropPanel({ editor, photo: { source } }: PanelProps) {
  const { shown, set } = editor;
  const reshape = (change: Change) => editor.commit(carrying(source, change));
  const turn = (rotate: typeof rotateLeft) => reshape((edit) => turnedAt(editor.aspect.ratio, source, edit, rotate));
  // Selecting an aspect and reshaping the crop are separate: an aspect whose ratio is null only
  // lights its chip, leaving the crop as it is and adding no step to the history.
  const choose = (aspect: Aspect) => {
    set({ aspect });
    // The ratio applies to the photo as it is turned now, so the crop is computed from the size at
    // the shown rotation, not from the source's own width and height.
    const { w, h } = orientedSize(source.width, source.height, shown.rotation);
    if (aspect.ratio !== null) reshape((edit) => ({ ...edit, crop: cropForRatio(w, h, aspect.ratio, edit.crop) }));
  };
  // Kept as an object instead of being spread into the slider, because both handlers below must
  // also switch the `straightening` flag.
  const straighten = editor.sliding((degrees) => carrying(source, (edit) => ({ ...edit, straighten: degrees })));
  return (
    <>
      <Choices label="Proporção do corte">
        {ASPECTS.map((aspect) => (
          <EditorChip
            key={aspect.id}
            label={aspect.label}
            on={aspect === editor.aspect}
            onPress={() => choose(aspect)}
          />
        ))}
      </Choices>
      <View style={s.tools}>
        <EditorIconBtn n="rotateLeft" label="Girar para a esquerda" onPress={() => turn(rotateLeft)} />
        <EditorIconBtn n="rotateRight" label="Girar para a direita" onPress={() => turn(rotateRight)} />
        <EditorIconBtn
          n="flip"
          label="Espelhar na horizontal"
          onPress={() => reshape((edit) => mirrored(edit, flipHorizontal))}
        />
        <EditorIconBtn
          n="flip"
          rotate
          label="Espelhar na vertical"
          onPress={() => reshape((edit) => mirrored(edit, flipVertical))}
        />
      </View>
      <Line name="Endireitar">
        <Slider
          label="Endireitar"
          min={-45}
          max={45}
          value={shown.straighten}
          onChange={(degrees) => {
            // Set again on every move, which is harmless: the flag belongs to the tools, so
            // undoing never meets it.
            set({ straightening: true });
            straighten.onChange(degrees);
          }}
          onEnd={(degrees) => {
            set({ straightening: false });
            straighten.onEnd(degrees);
          }}
        />
        <Value text={`${Math.round(shown.straighten)}°`} />
      </Line>
    </>
  );
}

export function FilterPanel({ editor: { shown, commit, sliding }, photo: { previews } }: PanelProps) {
  const { thumbs } = useCell(previews.pictures);
  // Runs each time the panel mounts; `showThumbs` returns early if the thumbnails exist or are
  // being rendered, and tries again after a failed round. `void` matters, since React would take a
  // returned promise for a cleanup function.
  useEffect(() => void previews.showThumbs(), [previews]);
  // The edit stores the strength from 0 to 1 and the slider works from 0 to 100: 0.35 shows as 35,
  // and 35 is stored as 0.35. Rounding hides float noise such as 0.29 * 100 = 28.999999999999996.
  const percent = Math.round(shown.filterAmount * 100);
  return (
    <>
      <Choices label="Filtros">
        {FILTERS.map(({ id, label }) => {
          const on = id === shown.filter;
          // Choosing a filter puts its strength back to full, even when the filter tapped is the
          // one already on.
          const choose = () => commit((edit) => ({ ...edit, filter: id, filterAmount: 1 }));
          return (
            <Pressable key={id} role="radio" aria-label={label} aria-checked={on} onPress={choose} style={s.filter}>
              <View style={[s.thumbFrame, on && s.framed]}>
                {thumbs && <Image source={{ uri: thumbs[id] }} style={s.thumb} />}
              </View>
              <Words numberOfLines={1} style={[s.filterName, on && s.lit]}>
                {label}
              </Words>
            </Pressable>
          );
        })}
      </Choices>
      {shown.filter !== 'none' && (
        <Line name="Intensidade">
          <Slider
            label="Intensidade do filtro"
            min={0}
            max={100}
            value={percent}
            {...sliding((value) => (edit) => ({ ...edit, filterAmount: value / 100 }))}
          />
          <Value text={percent} />
        </Line>
      )}
    </>
  );
}

export function AdjustPanel({ editor: { shown, adjustment, set, commit, sliding } }: PanelProps) {
  const { key, label, min, max } = adjustment;
  // Both spreads are needed: the outer one keeps the rest of the edit, the inner one the other
  // adjustments. The slider passes its values through this, and the button showing the number
  // commits `setTo(0)`, which also clears the chip's dot.
  const setTo = (value: number) => (edit: PhotoEdit) => ({ ...edit, adjust: { ...edit.adjust, [key]: value } });
  return (
    <>
      <Choices label="Ajustes">
        {ADJUSTMENTS.map((one) => (
          <EditorChip
            key={one.key}
            label={one.label}
            on={one === adjustment}
            dot={shown.adjust[one.key] !== 0}
            onPress={() => set({ adjustment: one })}
          />
        ))}
      </Choices>
      <Line>
        <Slider label={label} min={min} max={max} value={shown.adjust[key]} {...sliding(setTo)} />
        <Pressable role="button" aria-label={`Zerar ${label}`} onPress={() => commit(setTo(0))} style={s.reset}>
          <Words style={s.resetText}>{Math.round(shown.adjust[key])}</Words>
        </Pressable>
      </Line>
    </>
  );
}

/**
 * The 64-wide frame less its 2-wide border on both sides leaves exactly the 60 of the picture. The
 * border is transparent rather than absent when unselected, so selecting a filter moves nothing.
 */
const s = StyleSheet.create({
  tools: { flexDirection: 'row', justifyContent: 'space-evenly', paddingVertical: 3 },
  filter: { alignItems: 'center', gap: 4, minWidth: 68, borderRadius: 12 },
  thumbFrame: {
    width: 64,
    height: 64,
    borderWidth: 2,
    borderColor: 'transparent',
    borderRadius: 12,
    backgroundColor: FAINT,
  },
  framed: { borderColor: ACCENT },
  thumb: { width: 60, height: 60, borderRadius: 10 },
  filterName: { fontSize: 12, color: PALE },
  lit: { color: ACCENT },
  reset: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 52,
    minHeight: 44,
    borderRadius: 12,
    backgroundColor: FAINT,
  },
  resetText: { fontWeight: '600', fontVariant: ['tabular-nums'] },
});
