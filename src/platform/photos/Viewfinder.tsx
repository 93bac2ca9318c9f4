import { Camera, CameraView } from 'expo-camera';
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { Linking, StyleSheet } from 'react-native';
import { ignore } from '../../base/ignore';
import { within } from '../../base/promises';
import { type CapturaCamera, dimsOf } from '../../media/galleryItems';

export interface CameraPermission {
  granted: boolean;
  canAskAgain: boolean;
}

export const cameraPermission = {
  read: (): Promise<CameraPermission> => Camera.getCameraPermissionsAsync(),
  ask: (): Promise<CameraPermission> => Camera.requestCameraPermissionsAsync(),
  /** Opens the settings, where a denied permission can be granted; if that fails, the error tells the way there. */
  openSettings: (): Promise<void> => Linking.openSettings(),
};

export interface Shutter {
  photo(): Promise<CapturaCamera | undefined>;
  /** Records until `stop` aborts; gives nothing if that happens before the recording has begun. */
  record(stop: AbortSignal): Promise<CapturaCamera | undefined>;
}

interface Props {
  ref: Ref<Shutter>;
  front: boolean;
  /** For photos. */
  flash: boolean;
  torch: boolean;
  onReady(): void;
  onFailure(message: string): void;
}

type Mode = 'picture' | 'video';

/** The timeout for a change of mode: some phones never report that the camera is ready again. */
const MODE_CHANGE_MS = 2000;

/** The camera's live preview. The camera is on for as long as this is mounted. */
export function Viewfinder({ ref, front, flash, torch, onReady, onFailure }: Props) {
  const view = useRef<CameraView>(null);
  const [mode, setMode] = useState<Mode>('picture');
  const [mute, setMute] = useState(true);
  const change = useRef({ to: mode, done: Promise.resolve(), end: () => {} });

  /** Android's camera takes no photo in video mode, and records none in picture mode. */
  const enter = (to: Mode): Promise<void> => {
    if (change.current.to !== to) {
      const { promise, resolve } = Promise.withResolvers<void>();
      change.current = { to, done: within(MODE_CHANGE_MS, promise), end: resolve };
      setMode(to);
    }
    return change.current.done;
  };

  useImperativeHandle(ref, () => ({
    async photo() {
      await enter('picture');
      const picture = await view.current?.takePictureAsync({ quality: 0.9 });
      return picture?.uri ? { uri: picture.uri, video: false, dims: dimsOf(picture), tipo: 'image/jpeg' } : undefined;
    },
    async record(stop) {
      setMute(!(await Camera.requestMicrophonePermissionsAsync()).granted);
      try {
        await enter('video');
        if (stop.aborted) return;
        stop.addEventListener('abort', () => ignore((async () => view.current?.stopRecording())()));
        const film = await view.current?.recordAsync();
        return film?.uri ? { uri: film.uri, video: true, tipo: 'video/mp4' } : undefined;
      } finally {
        enter('picture');
      }
    },
  }));

  return (
    <CameraView
      ref={view}
      style={StyleSheet.absoluteFill}
      mode={mode}
      mute={mute}
      facing={front ? 'front' : 'back'}
      flash={flash ? 'on' : 'off'}
      enableTorch={torch}
      onCameraReady={() => {
        change.current.end();
        onReady();
      }}
      onMountError={({ message }) => onFailure(message)}
    />
  );
}
