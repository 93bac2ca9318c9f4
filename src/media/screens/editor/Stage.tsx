/*
 * Shows the photo with its layers, strokes and crop box, and turns drags on it into changes of the
 * edit. Touches become fractions of the photo's box, so an edit does not depend on the size on
 * screen. The open tab decides what a drag does: it draws, moves a layer or, through the handles
 * of the crop box, changes the crop. Crop and layer drags go through `update` while the finger
 * moves, whereas a stroke lives in local state until it is committed at the end. Previews render
 * behind this, and the ones at hand are transformed to fit the current geometry meanwhile.
 */
import { useEffect, useMemo, useState } from 'react';
import { Image, Keyboard, StyleSheet, View } from 'react-native';
import { clamp } from '../../../base/numbers';
import { useCell } from '../../../ui/useCell';
import { type Corner, fitSize, moveCrop, resizeCrop, type Size } from '../../crop';
import { type Change, endTyping } from '../../editing';
import { addStroke, nearestLayer, patchLayer, splitStroke } from '../../layers';
import { defaultPhotoEdit, type Geometry, PHOTO_STROKES_MAX, type PhotoStroke, type Point } from '../../photoEdit';
import { carrying, frameOf, orientedSize, outputSize } from '../../photoGeometry';
import type { PhotoSource } from '../../services/fotoRender';
import type { Preview } from '../../services/previews';
import { ACCENT, Spinner } from '../Darkroom';
import { CamadasView, captureSize } from './CamadasView';
import { CropBox } from './CropBox';
import type { PanelProps } from './photoPanels';
import { type Drag, dragged, useDrag } from './useDrag';
import type { EditorState } from './useEditor';

/** The photo as large as `room` allows, with what is dragged and drawn on it. */
export function Stage({
  editor,
  photo: { source, previews },
  room,
  maxSide,
}: PanelProps & { room: Size; maxSide: number }) {
  const { tab, shown, comparing } = editor;
  const { unedited, latest } = useCell(previews.pictures);
  const [live, setLive] = useState<PhotoStroke>();

  // The crop is chosen on the whole photo, which is only turned and mirrored.
  const cropping = tab === 'crop' && !editor.straightening;
  // Memoized because the effect below depends on its identity: a new object on every render would
  // ask for a preview each time.
  const edited = useMemo(() => {
    const { rotation, flipH, flipV } = shown;
    return cropping ? { ...defaultPhotoEdit(), rotation, flipH, flipV } : shown;
  }, [cropping, shown]);
  useEffect(() => previews.show(edited), [previews, edited]);
  // Holding the eye button changes just the view. No preview is requested for it, as the unedited
  // picture is already among those drawn.
  const view = comparing ? defaultPhotoEdit() : edited;

  const size = outputSize(source.width, source.height, view, maxSide);
  const fitted = fitSize(size.w, size.h, room.w, room.h);
  // At least 1 each way, since the room is zero before the first layout and the drags divide by
  // these sizes.
  const box = { w: Math.max(1, fitted.w), h: Math.max(1, fitted.h) };
  const takesTouch = tab === 'text' || tab === 'sticker' || tab === 'draw';
  // Starts a gesture at a fraction of the photo: x = 150 in a box 300 wide gives 0.5. The helpers
  // return undefined where there is nothing to drag.
  const drag = useDrag((x, y) => {
    Keyboard.dismiss();
    const at: Point = [x / box.w, y / box.h];
    return tab === 'draw' ? drawFrom(at, box, editor, setLive) : dragLayerAt(at, box, editor);
  });
  const cropBy = (handle: Corner | 'move') => () => dragCrop(handle, box, editor, source);

  return (
    <View style={{ width: box.w, height: box.h }}>
      <View
        {...(takesTouch && drag)}
        role="img"
        aria-label="Foto em edição"
        style={[s.photo, takesTouch && dragged(tab === 'draw' ? 'crosshair' : 'grab')]}
      >
        <View style={s.pictures}>
          {[unedited, ...(comparing ? [] : latest)].map(
            (preview) =>
              preview && <Placed key={preview.uri} preview={preview} source={source} view={view} box={box} />,
          )}
        </View>
        {!cropping && !comparing && (
          <CamadasView
            {...box}
            edit={shown}
            live={live}
            sel={editor.selection}
            selStyle={s.mark}
            setFor={captureSize(size).w}
          />
        )}
      </View>
      {!unedited && !latest.length && <Spinner />}
      {cropping && !comparing && (
        <CropBox
          {...box}
          crop={shown.crop}
          handles={{ tl: cropBy('tl'), tr: cropBy('tr'), bl: cropBy('bl'), br: cropBy('br'), move: cropBy('move') }}
        />
      )}
    </View>
  );
}

/**
 * A preview, transformed so that its pixels lie where they belong in `view`: turning and straightening follow the
 * finger at once, before a preview of their own has rendered.
 */
function Placed({
  preview: { uri, edit },
  source,
  view,
  box,
}: {
  preview: Preview;
  source: PhotoSource;
  view: Geometry;
  box: Size;
}) {
  // `from` is the frame the preview was rendered in, `to` the frame now wanted. They come from the
  // same source size, so their units match although the preview may be of an older edit.
  const from = frameOf(source.width, source.height, edit);
  const to = frameOf(source.width, source.height, view);
  const [scaleX, scaleY] = [box.w / to.w, box.h / to.h];
  const [width, height] = [from.w * scaleX, from.h * scaleY];
  const mirror = ({ flipH, flipV }: Geometry) => [{ scaleX: flipH ? -1 : 1 }, { scaleY: flipV ? -1 : 1 }];
  // The last entry acts on the pixels first, so read it from the bottom: undo the preview's own
  // straightening, zoom, offset and mirroring, turn by the difference in rotation, then apply
  // those of the view. When both edits have the same geometry the entries cancel in pairs and the
  // picture fills the box as it is. Reordering them breaks that.
  const transform = [
    { rotate: `${view.straighten}deg` },
    { scale: to.zoom },
    { translateX: -to.dx * scaleX },
    { translateY: -to.dy * scaleY },
    ...mirror(view),
    { rotate: `${view.rotation - edit.rotation}deg` },
    ...mirror(edit),
    { translateX: from.dx * scaleX },
    { translateY: from.dy * scaleY },
    { scale: 1 / from.zoom },
    { rotate: `${-edit.straighten}deg` },
  ];
  // Centred on the box because the transforms turn and scale about the middle of the image.
  const place = { left: (box.w - width) / 2, top: (box.h - height) / 2, width, height, transform };
  return <Image source={{ uri }} resizeMode="stretch" fadeDuration={0} style={[s.placed, place]} />;
}

/**
 * Offsets count from the start of the drag, so each move starts again from the crop held then and
 * rounding or limits do not add up.
 */
function dragCrop(
  handle: Corner | 'move',
  box: Size,
  { shown, aspect, update, commit }: EditorState,
  source: PhotoSource,
): Drag {
  const { w, h } = orientedSize(source.width, source.height, shown.rotation);
  // A ratio of 0 stands for the photo's own shape as it is now turned: 4000 by 3000 unturned gives
  // 4/3.
  const ratio = aspect.ratio === 0 ? w / h : aspect.ratio;
  let { crop } = shown;
  const cut: Change = (edit) => ({ ...edit, crop });
  return {
    move(dx, dy) {
      const [fx, fy] = [dx / box.w, dy / box.h];
      crop = handle === 'move' ? moveCrop(shown.crop, fx, fy) : resizeCrop(shown.crop, handle, fx, fy, ratio, w, h);
      update(cut);
    },
    end() {
      // Compares identity, not numbers: a touch that never moved still holds the same object and
      // commits nothing.
      if (crop !== shown.crop) commit(carrying(source, cut));
    },
  };
}

function dragLayerAt(
  [x, y]: Point,
  { w, h }: Size,
  { shown, tab, selection, act, set, update, settle }: EditorState,
): Drag | undefined {
  const layer = nearestLayer(
    shown.layers.filter(({ type }) => type === tab),
    x,
    y,
    w,
    h,
  );
  act(endTyping);
  // With something selected, touching another layer selects it at once and touching an empty spot
  // clears the selection. With nothing selected, a touched layer waits until `end`.
  if (selection || !layer) set({ selection: layer?.id });
  if (!layer) return;
  return {
    // Keeps the layer's x and y inside the photo: from 0.9, a drag of 60 in a width of 300 would
    // reach 1.1 and stops at 1.
    move: (dx, dy) =>
      update((edit) =>
        patchLayer(edit, layer.id, { x: clamp(layer.x + dx / w, 0, 1), y: clamp(layer.y + dy / h, 0, 1) }),
      ),
    end() {
      settle();
      // A first selection comes only now: its tools take room from the photo, which would shift under the finger.
      set({ selection: layer.id });
    },
  };
}

/** What shows is what is exported: the pen stops where the photo holds no more strokes. */
function drawFrom(
  start: Point,
  { w, h }: Size,
  { shown, pen, set, commit }: EditorState,
  show: (live?: PhotoStroke) => void,
): Drag | undefined {
  let stroke: PhotoStroke = { ...pen, pts: [] };
  // Tries the stroke with the new point and counts the pieces it would be split into. With room
  // for two more strokes, a point that makes a third piece is refused, and the stroke keeps the
  // points it had.
  const goOn = (point: Point) => {
    const longer = { ...stroke, pts: [...stroke.pts, point] };
    if (shown.strokes.length + splitStroke(longer).length > PHOTO_STROKES_MAX) {
      return set({ error: `Cabem até ${PHOTO_STROKES_MAX} traços numa foto.` });
    }
    stroke = longer;
    show(stroke);
  };
  goOn(start);
  // Even the first point was refused, so there is no stroke to drag.
  if (!stroke.pts.length) return;
  return {
    move: (dx, dy) => goOn([start[0] + dx / w, start[1] + dy / h]),
    // Takes the live stroke away and adds its pieces in a single commit, in the order they were
    // drawn.
    end() {
      show(undefined);
      commit((edit) => splitStroke(stroke).reduce(addStroke, edit));
    },
  };
}

const s = StyleSheet.create({
  photo: { position: 'absolute', inset: 0, backgroundColor: '#000' },
  pictures: { flex: 1, overflow: 'hidden', pointerEvents: 'none' },
  placed: { position: 'absolute' },
  mark: {
    position: 'absolute',
    left: '10%',
    right: '10%',
    top: '8%',
    bottom: '8%',
    borderStyle: 'dashed',
    borderColor: ACCENT,
  },
});
