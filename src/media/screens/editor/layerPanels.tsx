/*
 * Provides the panels for text, stickers and drawing. Adding a text or sticker commits a new layer
 * and selects it, and the selected layer then gets its size, rotation and delete controls from
 * SelectedBar. Text has fields of its own besides, where typing stays pending until it settles
 * while a colour, font or style is committed at once. The drawing panel touches no layer: it sets
 * the pen that the stage uses for the next stroke.
 */
import { Pressable, StyleSheet, TextInput, View } from 'react-native';
import { AT_DESK } from '../../../platform/browser/page';
import { STORY_FONTS } from '../../../social/stories';
import { updatePending } from '../../editing';
import { addLayer, layerId, NEW_TEXT, PEN_SIZES, patchLayer, removeLayer, STICKERS } from '../../layers';
import { LAYER_TEXT_MAX, PHOTO_LAYERS_MAX, type PhotoLayer } from '../../photoEdit';
import { FAINT, Pill, Words } from '../Darkroom';
import { Choices, ColorDots, EditorChip, Hint, LayerBar, Line } from './controls';
import type { PanelProps } from './photoPanels';
import type { EditorState } from './useEditor';

/**
 * The ids are what a layer stores as its `style`, and the labels are what the chips show.
 */
const STYLES = [
  { id: 'plain', label: 'Simples' },
  { id: 'bg', label: 'Fundo' },
  { id: 'outline', label: 'Contorno' },
] as const;

/** Puts a layer in the middle of the photo, and selects it. */
function add({ shown, commit, set }: EditorState, fields: Omit<PhotoLayer, 'id' | 'x' | 'y' | 'rot'>): void {
  // Made before the commit, so that the new layer and the selection share one id.
  const id = layerId();
  // Counted before the layer goes in, so the message comes when the photo already held the
  // maximum, not when this layer reaches it.
  const isFull = shown.layers.length >= PHOTO_LAYERS_MAX;
  commit((edit) => addLayer(edit, { id, x: 0.5, y: 0.5, rot: 0, ...fields }));
  set({ selection: id, error: isFull ? `Cabem até ${PHOTO_LAYERS_MAX} textos e adesivos numa foto.` : '' });
}

/**
 * The fields appear for a selected text, otherwise a hint does, worded by whether the photo has a
 * text yet. Keying the fields by layer id mounts them anew for another layer, so focus and
 * selection on a new text work for each one.
 */
export function TextPanel({ editor }: PanelProps) {
  const { layer, shown } = editor;
  const addText = () =>
    add(editor, { type: 'text', text: NEW_TEXT, color: '#ffffff', font: 'moderna', style: 'plain', scale: 1 });
  const hint = shown.layers.some(({ type }) => type === 'text')
    ? 'Toque num texto para editar ou arraste para mover.'
    : 'Adicione um texto e arraste para onde quiser.';
  return (
    <>
      {layer?.type === 'text' ? (
        <TextFields key={layer.id} editor={editor} layer={layer} />
      ) : (
        <Line>
          <Hint text={hint} />
        </Line>
      )}
      <SelectedBar editor={editor} />
      <Pill icon="plus" text="Adicionar texto" onPress={addText} style={s.add} />
    </>
  );
}

/**
 * Letters go through updatePending and are settled on blur, so a typed passage is not committed
 * letter by letter. At a desk the field takes focus by itself while the text is still NEW_TEXT,
 * and that text is selected on focus so that typing replaces it.
 */
function TextFields({ editor: { act, commit, settle }, layer }: { editor: EditorState; layer: PhotoLayer }) {
  const patch = (fields: Partial<PhotoLayer>) => commit((edit) => patchLayer(edit, layer.id, fields));
  return (
    <>
      <TextInput
        multiline
        autoFocus={AT_DESK && layer.text === NEW_TEXT}
        aria-label="Texto da foto"
        value={layer.text}
        maxLength={LAYER_TEXT_MAX}
        selectTextOnFocus={layer.text === NEW_TEXT}
        onChangeText={(text) => act((now) => updatePending(now, (edit) => patchLayer(edit, layer.id, { text }), true))}
        onBlur={settle}
        style={s.field}
      />
      <ColorDots value={layer.color} onPick={(color) => patch({ color })} />
      <Choices role="group" label="Letra e estilo">
        <View role="radiogroup" aria-label="Letra" style={s.chips}>
          {STORY_FONTS.map(({ id, label }) => (
            <EditorChip key={id} label={label} on={id === layer.font} onPress={() => patch({ font: id })} />
          ))}
        </View>
        <View role="radiogroup" aria-label="Estilo" style={s.chips}>
          {STYLES.map(({ id, label }) => (
            <EditorChip key={id} label={label} on={id === layer.style} onPress={() => patch({ style: id })} />
          ))}
        </View>
      </Choices>
    </>
  );
}

/**
 * A sticker is a text layer in all but its type: the symbol goes into `text`. It starts at a scale
 * of 1.4, where a new text starts at 1.
 */
export function StickerPanel({ editor }: PanelProps) {
  return (
    <>
      <Choices role="group" label="Adesivos">
        {STICKERS.map((text) => (
          <Pressable
            key={text}
            role="button"
            aria-label={`Adesivo ${text}`}
            onPress={() => add(editor, { type: 'sticker', text, scale: 1.4 })}
            style={s.sticker}
          >
            <Words style={s.emoji}>{text}</Words>
          </Pressable>
        ))}
      </Choices>
      <SelectedBar editor={editor} />
    </>
  );
}

/**
 * While a slider moves, changes go through `update`, and the last value goes through `commit`.
 * Dragging the rotation from 0 to 30 thus makes many updates but a single commit.
 */
function SelectedBar({ editor: { layer, selection = '', commit, update, set } }: { editor: EditorState }) {
  const patch = (fields: Partial<PhotoLayer>, final: boolean) =>
    (final ? commit : update)((edit) => patchLayer(edit, selection, fields));
  return (
    <LayerBar
      layer={layer}
      onScale={(scale, final) => patch({ scale }, final)}
      onRot={(rot, final) => patch({ rot }, final)}
      onDelete={() => {
        // The selection is cleared along with the layer, so no later patch aims at an id that is
        // gone. The error goes too, as a message about the limit no longer applies.
        commit((edit) => removeLayer(edit, selection));
        set({ selection: undefined, error: '' });
      }}
    />
  );
}

/**
 * The pen is set as plain editor state, without a commit. Each choice copies the rest of the pen,
 * so picking a colour keeps the width and the other way round. A stroke copies the pen when it
 * starts, so strokes already drawn keep their look.
 */
export function DrawPanel({ editor: { pen, set } }: PanelProps) {
  return (
    <>
      <ColorDots value={pen.color} onPick={(color) => set({ pen: { ...pen, color } })} />
      <Line>
        <View role="radiogroup" aria-label="Espessura" style={s.chips}>
          {PEN_SIZES.map(({ label, w }) => (
            <EditorChip key={label} label={label} on={w === pen.w} onPress={() => set({ pen: { ...pen, w } })} />
          ))}
        </View>
        <Hint text="Arraste sobre a foto" />
      </Line>
    </>
  );
}

const s = StyleSheet.create({
  field: {
    minHeight: 42,
    maxHeight: 84,
    marginHorizontal: 16,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: 12,
    backgroundColor: FAINT,
    fontSize: 16,
    color: '#fff',
  },
  chips: { flexDirection: 'row', gap: 6 },
  add: { alignSelf: 'center' },
  sticker: { alignItems: 'center', justifyContent: 'center', minWidth: 44, minHeight: 44, borderRadius: 12 },
  emoji: { fontSize: 28 },
});
