/*
 * Turns an edit into a single picture by laying out the photo with its strokes and layers and
 * capturing that view. The photo's loading, or a time limit, starts the capture; its file then
 * passes through `editedPhoto` to `onDone`, and failures go to `onFail`. The view has to be
 * mounted at its full layout size, so a clipped parent of one pixel hides it.
 */
import { type ComponentRef, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { release } from '../../../platform/files/tempFiles';
import { captureView } from '../../../platform/photos/captureView';
import type { EditedPhoto, PhotoEdit } from '../../photoEdit';
import { editedPhoto } from '../../services/fotoRender';
import { CamadasView, captureSize } from './CamadasView';

interface Props {
  /** Its file stays the caller's. */
  base: EditedPhoto;
  edit: PhotoEdit;
  name: string;
  quality: number;
  onDone(result: EditedPhoto): void;
  onFail(error: unknown): void;
}

/**
 * Leaves the loaded photo a moment to be drawn before the capture.
 */
const AFTER_LOAD_MS = 60;
/**
 * The limit if no load is ever reported; the capture is then tried anyway.
 */
const AT_LAST_MS = 4000;

/** Flattens layers and strokes into the photo, once and unseen. A result that comes after unmounting is deleted. */
export function CapturaCamadas({ base, edit, name, quality, onDone, onFail }: Props) {
  const view = useRef<ComponentRef<typeof View>>(null);
  // A ref, since a second call must see the change at once and nothing is drawn from it.
  const started = useRef(false);
  const [loaded, setLoaded] = useState(false);
  const { width, height } = base;

  // As an effect event it reads the current props, while the timer's effect depends on `loaded`
  // alone and is not restarted by a new render.
  const capture = useEffectEvent(async () => {
    // A photo that loads after the time limit sets a second timer, which must not capture again.
    if (started.current) return;
    started.current = true;
    try {
      const uri = await captureView(view.current, width, height, quality);
      // Both steps take time, and the view's ref is null once the component is gone. Nobody would
      // then take the file over, so it is released here.
      const result = await editedPhoto({ uri, width, height }, name);
      if (view.current) onDone(result);
      else release(uri);
    } catch (failure) {
      if (view.current) onFail(failure);
    }
  });
  useEffect(() => {
    // When the photo loads, the cleanup cancels the long timer and the short one takes its place.
    const timer = setTimeout(capture, loaded ? AFTER_LOAD_MS : AT_LAST_MS);
    return () => clearTimeout(timer);
  }, [loaded]);

  // Layout size, not pixels. At a density of 2, a photo of 1000 by 800 is laid out at 500 by 400;
  // one of 200 by 100 is enlarged to 320 by 160, as the longer side gets at least 320.
  const { w, h } = captureSize({ w: width, h: height });
  return (
    <View aria-hidden style={s.peephole}>
      <View ref={view} collapsable={false} style={[s.photo, { width: w, height: h }]}>
        <Image
          source={{ uri: base.uri }}
          resizeMode="stretch"
          fadeDuration={0}
          onLoad={() => setLoaded(true)}
          onError={() => onFail(new Error('não deu para abrir a foto'))}
          style={StyleSheet.absoluteFill}
        />
        <CamadasView edit={edit} w={w} h={h} />
      </View>
    </View>
  );
}

const s = StyleSheet.create({
  peephole: {
    position: 'absolute',
    top: 0,
    left: 0,
    zIndex: -1,
    width: 1,
    height: 1,
    overflow: 'hidden',
    pointerEvents: 'none',
  },
  photo: { position: 'absolute', backgroundColor: '#000' },
});
