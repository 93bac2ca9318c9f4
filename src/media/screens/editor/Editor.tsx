/*
 * Shows the full-screen photo editor: a header of actions, the photo on its stage, the open tab's
 * panel and the row of tabs. The state from useEditor is shared by the stage, the panels and the
 * tabs, which read it and change it through its own functions, while the photo itself comes from
 * usePhotoSource and may still be loading or have failed. Closing asks first when there is
 * something to undo. Finishing commits text still being typed, drops blank layers and hands the
 * edit to useFinish. Both ways out call editor.end() before they tell the caller.
 */
import { type ComponentType, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { SlideIn } from '../../../platform/views/SlideIn';
import { DISCARD, isSure } from '../../../ui/ask';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { Layer } from '../../../ui/Layer';
import { useBack } from '../../../ui/useBack';
import { useIsLow } from '../../../ui/useIsLow';
import { ASPECTS } from '../../crop';
import { commitPending, type Editing, endTyping, redo, undo } from '../../editing';
import { withoutBlanks } from '../../layers';
import { defaultPhotoEdit, isPhotoEdited, PHOTO_MAX_SIDE } from '../../photoEdit';
import { fotoRender } from '../../services/fotoRender';
import { usePhotoSource } from '../../services/usePhotoSource';
import { ACCENT, Darkroom, FAINT, PALE, Pill, Redondo, Spinner, Trouble, Words } from '../Darkroom';
import type { EditorProps } from '../FotoEditor';
import { Wide } from './controls';
import { DrawPanel, StickerPanel, TextPanel } from './layerPanels';
import { AdjustPanel, CropPanel, FilterPanel, type PanelProps } from './photoPanels';
import { Stage } from './Stage';
import { type EditorState, type Tab, useEditor } from './useEditor';
import { useFinish } from './useFinish';

const { CAPS } = fotoRender;

/**
 * One tab and the panel it opens. Where `offered` is false the tab is left out of the row, because
 * the renderer's CAPS lack what its panel would change.
 */
interface TabEntry {
  key: Tab;
  label: string;
  icon: IconName;
  Panel: ComponentType<PanelProps>;
  offered: boolean;
}

/**
 * The order here is the order of the row. Cropping is offered whatever CAPS says, while the filter
 * and adjust tabs hang on `color` and the last three on `layers`.
 */
const TABS: TabEntry[] = [
  { key: 'crop', label: 'Cortar', icon: 'crop', Panel: CropPanel, offered: true },
  { key: 'filter', label: 'Filtros', icon: 'wand', Panel: FilterPanel, offered: CAPS.color },
  { key: 'adjust', label: 'Ajustar', icon: 'sliders', Panel: AdjustPanel, offered: CAPS.color },
  { key: 'text', label: 'Texto', icon: 'textT', Panel: TextPanel, offered: CAPS.layers },
  { key: 'sticker', label: 'Adesivos', icon: 'smile', Panel: StickerPanel, offered: CAPS.layers },
  { key: 'draw', label: 'Desenhar', icon: 'brush', Panel: DrawPanel, offered: CAPS.layers },
];

/** Leaves room for the crop's corners, and above them for "Restaurar". */
const MARGIN = 22;
const HEADROOM = 24;

export default function Editor({
  source,
  initial,
  maxSide = PHOTO_MAX_SIDE,
  onClose,
  onDone,
}: Omit<EditorProps, 'onCancel'> & { onClose(): void }) {
  const editor = useEditor(source, initial);
  // A failure to open wins over editor.error in the message below. It also stops the spinner,
  // which would otherwise turn for a photo that is not coming.
  const { photo, error: notOpened } = usePhotoSource(source);
  // Wraps onDone so that the editor has ended before the caller gets the result. An error from
  // finishing takes the other path: it goes into the editor's state, where the next undo, redo,
  // restore or conclude clears it.
  const done: typeof onDone = (result, edit) => {
    editor.end();
    onDone(result, edit);
  };
  const { busy, finish, capture } = useFinish(done, (error) => editor.set({ error }));
  // The space the photo may fill, measured by the stage's onLayout. A stage of 400 by 500 leaves
  // 400 - 44 = 356 across and 500 - 44 - 24 = 432 down. It is zero until the first layout, so
  // Stage has to cope with an empty room.
  const [room, setRoom] = useState({ w: 0, h: 0 });
  const { width, height } = useWindowDimensions();

  const { set, act, editing } = editor;
  const { past, present, future } = editing.history;
  const isEdited = isPhotoEdited(present);
  // Text being typed counts as something to undo although it is not yet in `past`. Without it,
  // closing in the middle of a word would discard it unasked.
  const canUndo = !!past.length || !!editing.typing;
  // Reached from the header's button and from useBack, so both ask the same question. Answering no
  // leaves the editor untouched, and with nothing to undo it closes at once.
  const close = async () => {
    const question = { title: 'Descartar a edição?', text: 'A foto fica como estava antes.', ...DISCARD };
    if (canUndo && !(await isSure(question))) return;
    editor.end();
    onClose();
  };
  useBack(close, true, { isScreen: true });
  const wide = width >= 720 && width > height;
  // `wide` lets choices wrap, `beside` puts the panel next to the photo, and they can differ. When
  // useIsLow holds, a window of 600 by 350 gets the panel beside the photo though 600 is under the
  // 720 that `wide` asks for. In a tall window of 800 by 1000 neither holds, as it is not wider
  // than high.
  const beside = useIsLow() ? width >= 560 : wide;
  // Searches the full list, not just the offered tabs, so the assertion holds as long as TABS has
  // an entry for editor.tab.
  const { Panel } = TABS.find(({ key }) => key === editor.tab)!;

  // Builds the handler for undo or redo. The error is cleared too, since it may speak of a state
  // that the step has just left.
  const step = (where: (editing: Editing) => Editing) => () => {
    act(where);
    set({ error: '' });
  };
  // Passes the function itself, which commit calls for a fresh edit in place of the present one.
  // The selection goes as well, because the layer it names need not exist in that edit, and the
  // aspect returns to the first choice.
  const restore = () => {
    editor.commit(defaultPhotoEdit);
    set({ selection: undefined, aspect: ASPECTS[0], error: '' });
  };
  // Reads the edit from what `act` returns, not from `present` above: that one belongs to this
  // render and would miss the text just committed.
  const conclude = () => {
    const { present: edit } = act(commitPending).history;
    set({ error: '' });
    if (photo) finish(photo.source, withoutBlanks(edit), maxSide);
  };

  return (
    <Layer label="Editor de foto">
      <SlideIn tabIndex={undefined} style={s.whole}>
        <Darkroom inset>
          <View style={s.header}>
            <Redondo n="x" label="Fechar o editor" onPress={close} />
            <Redondo n="undo" label="Desfazer" disabled={busy || !canUndo} onPress={step(undo)} />
            <Redondo
              n="redo"
              label="Refazer"
              disabled={busy || !future.length || editing.typing}
              onPress={step(redo)}
            />
            <View style={s.whole} />
            {isEdited && CAPS.color && (
              <Redondo n="eye" label="Segure para ver o original" onHeld={(comparing) => set({ comparing })} />
            )}
            <Pill
              text="Concluir"
              label="Concluir edição"
              fill={ACCENT}
              busy={busy}
              disabled={!photo}
              onPress={conclude}
            />
          </View>
          <View style={[s.whole, beside && s.sideBySide, busy && s.frozen]}>
            <View
              style={s.stage}
              onLayout={({ nativeEvent: { layout } }) =>
                setRoom({ w: layout.width - 2 * MARGIN, h: layout.height - 2 * MARGIN - HEADROOM })
              }
            >
              {photo ? (
                <Stage editor={editor} photo={photo} room={room} maxSide={maxSide} />
              ) : (
                !notOpened && <Spinner />
              )}
              {isEdited && (
                <Pill
                  icon="repeat"
                  text="Restaurar"
                  label="Restaurar a foto original"
                  onPress={restore}
                  style={s.restore}
                />
              )}
              <View style={[s.trouble, !photo && s.alone]}>
                <Trouble text={notOpened ?? editor.error} />
              </View>
            </View>
            <View style={beside ? s.beside : s.below}>
              {beside && <Tabs editor={editor} />}
              <ScrollView
                contentContainerStyle={[s.panel, !beside && s.panelBelow]}
                keyboardShouldPersistTaps="handled"
              >
                <Wide value={wide}>{photo && <Panel editor={editor} photo={photo} />}</Wide>
              </ScrollView>
              {!beside && <Tabs editor={editor} />}
            </View>
          </View>
          {capture}
        </Darkroom>
      </SlideIn>
    </Layer>
  );
}

function Tabs({ editor: { tab, act, set } }: { editor: EditorState }) {
  return (
    <View role="tablist" style={s.tabs}>
      {TABS.filter(({ offered }) => offered).map(({ key, label, icon }) => {
        const color = key === tab ? ACCENT : PALE;
        // Typing ends before the tab changes, while its layer is still the selected one. The
        // selection is then dropped, so the new panel starts without a layer from another tab.
        const open = () => {
          act(endTyping);
          set({ tab: key, selection: undefined });
        };
        return (
          <Pressable key={key} role="tab" aria-selected={key === tab} onPress={open} style={s.tab}>
            <Icon n={icon} c={color} />
            <Words numberOfLines={1} style={[s.tabName, { color }]}>
              {label}
            </Words>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * HEADROOM is taken from the room's height and given back as the stage's top padding, so the two
 * must change together. The side panel wants 412 but stops at 58% of the width: in a window of 560
 * that is about 325, which leaves some 235 for the photo.
 */
const s = StyleSheet.create({
  whole: { flex: 1 },
  header: { flexDirection: 'row', alignItems: 'center', gap: 4, paddingVertical: 8, paddingLeft: 8, paddingRight: 12 },
  sideBySide: { flexDirection: 'row' },
  frozen: { pointerEvents: 'none' },
  stage: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 160,
    paddingTop: HEADROOM,
    overflow: 'hidden',
  },
  restore: { position: 'absolute', top: 2, left: 12, minHeight: 32, paddingHorizontal: 12, backgroundColor: '#2a2c33' },
  trouble: { position: 'absolute', left: 16, right: 16, bottom: 12, pointerEvents: 'none' },
  alone: { bottom: '50%' },
  below: { flexShrink: 1 },
  beside: { width: 412, maxWidth: '58%', gap: 12, borderLeftWidth: 1, borderColor: FAINT },
  panel: { gap: 8, paddingVertical: 6 },
  // As high as most panels, so that switching tabs shifts no layout.
  panelBelow: { justifyContent: 'center', gap: 4, minHeight: 164 },
  tabs: { flexDirection: 'row', padding: 4 },
  tab: { flexGrow: 1, flexShrink: 1, alignItems: 'center', gap: 4, paddingVertical: 8, borderRadius: 12 },
  tabName: { fontSize: 11.5, fontWeight: '600' },
});
