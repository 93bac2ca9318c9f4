// Fakes of the packages that pick, take and change pictures and other files on Android.
import { type Ref, useImperativeHandle, useState } from 'react';
import { beforeEach, vi } from 'vitest';
import { INBOX, serve } from '../../base/hiddenPage';
import type { RgbaImage } from '../../media/colorPass';
import { decodeJpeg, encodeJpeg } from '../../media/jpeg';
import { fourCorners } from '../../media/photo.testing';
import { CACHE, contentAt, files } from './disk.testing';
import { permission } from './permissions.testing';

/**
 * `name` and `bytes` make the file, and the other fields go into the asset unchanged.
 */
interface Choice {
  name: string;
  bytes: Uint8Array;
  mimeType?: string;
  type?: 'image' | 'video';
  /** Null where the system keeps it to itself. */
  fileName?: null;
  /** In milliseconds. */
  duration?: number;
}

export const picker = {
  /** What the user chooses in any picker; without it they cancel. */
  choice: undefined as Choice | undefined,
  /** Answers for a page of the gallery. */
  library: vi.fn(),
};

/**
 * `ready` and `stop` do nothing until `CameraView` has rendered and a recording has begun, which
 * put working ones here.
 */
export const camera = { mode: '', ready: () => {}, stop: () => {}, recordings: 0 };

/** Counts the pictures that the manipulator has saved. */
export const rendered = vi.fn();
/** Counts the pictures whose pixels were read. */
export const decoded = vi.fn();

beforeEach(() => {
  picker.choice = undefined;
});

/**
 * Counts on through the pickers, the manipulator and the screen capture without a reset, so that
 * no two of them give the same number.
 */
let made = 0;

/** A picker hands over a copy in the cache. */
const pick = (folder: string) => async () => {
  // Read at the call, so a test may set the choice after the app has rendered.
  if (!picker.choice) return { canceled: true, assets: null };
  const { name, bytes, ...about } = picker.choice;
  // Only the extension survives: `my cat.png`, picked as the third file from the gallery, becomes
  // `ImagePicker/3.png`.
  const uri = `${CACHE}${folder}/${++made}.${name.split('.').at(-1)}`;
  files.set(uri, bytes);
  // `about` comes after `fileName`, so a null in the choice wins over the name; `uri` and `size`
  // come after it and describe the copy.
  return {
    canceled: false,
    assets: [{ fileName: name, ...about, uri, name, size: bytes.length, width: 60, height: 40 }],
  };
};

vi.mock('expo-document-picker', () => ({ getDocumentAsync: pick('DocumentPicker') }));

vi.mock('expo-image-picker', () => ({
  requestCameraPermissionsAsync: permission('camera').ask,
  launchImageLibraryAsync: pick('ImagePicker'),
  async launchCameraAsync() {
    // Launching doesn't ask, so the app has to request the permission first. Both
    // `permission('camera')` objects share their sets, so this one sees what the other was
    // granted.
    if (!(await permission('camera').read()).granted) throw new Error('Missing camera permission');
    return pick('ImagePicker')();
  },
}));

vi.mock('expo-media-library/legacy', () => ({
  getPermissionsAsync: permission('library').read,
  requestPermissionsAsync: permission('library').ask,
  getAssetsAsync: picker.library,
}));

vi.mock('expo-image-manipulator', () => ({
  SaveFormat: {},
  ImageManipulator: {
    manipulate(source: string) {
      let size: { width: number; height: number } | undefined;
      // Serves as `crop` too: the last call sets the size of the result, whatever the offset of a
      // crop.
      const resize = (to: typeof size) => (size = to);
      async function renderAsync() {
        // A missing source rejects here and not in `manipulate`. The content is decoded only if no
        // size was set, to learn its width and height.
        const content = contentAt(source);
        const { width, height } = size ?? decodeJpeg(content);
        async function saveAsync() {
          const uri = `${CACHE}ImageManipulator/${++made}.jpg`;
          // Saves what `fourCorners` draws at that size, not the pixels of the source.
          files.set(uri, encodeJpeg(fourCorners(width, height), 0.8));
          rendered();
          return { uri, width, height };
        }
        return { saveAsync, release() {} };
      }
      return { rotate() {}, flip() {}, crop: resize, resize, renderAsync, release() {} };
    },
  },
}));

vi.mock('../photos/canvas.web', () => ({
  async readPixels(file: Blob) {
    decoded();
    return decodeJpeg(await file.bytes());
  },
  writePixels: (image: RgbaImage, quality: number) => Buffer.from(encodeJpeg(image, quality)).toString('base64'),
}));

// Runs the page's code here, without a web view.
vi.mock('../hiddenPages/PhotoPage', async () => {
  const { photoWork } = await import('../hiddenPages/photoWork');
  function PhotoPage({ ref, dom }: { ref: Ref<object>; dom: { onMessage(event: object): void } }) {
    // Answers go back in the shape of a web view's event, with the text in `nativeEvent.data`.
    const post = (data: string) => dom.onMessage({ nativeEvent: { data } });
    const [page] = useState(() => ({ [INBOX]: serve(photoWork(), post) }));
    // The script runs as a function whose parameter `window` is `page`, so `window[INBOX]` reaches
    // the page's code without a browser.
    useImperativeHandle(ref, () => ({ injectJavaScript: (script: string) => new Function('window', script)(page) }));
    return null;
  }
  return { default: PhotoPage };
});

vi.mock('react-native-view-shot', () => ({
  async captureRef(_: unknown, { width, height, result }: { width: number; height: number; result?: string }) {
    // This gives an address only: nothing is put in `files`, so `contentAt` would throw for it.
    if (result !== 'base64') return `file:///storage/Android/data/app.vorla/cache/${++made}.jpg`;
    return Buffer.from(encodeJpeg(fourCorners(width, height), 0.8)).toString('base64');
  },
}));

vi.mock('expo-camera', () => ({
  Camera: {
    getCameraPermissionsAsync: permission('camera').read,
    requestCameraPermissionsAsync: permission('camera').ask,
    requestMicrophonePermissionsAsync: permission('microphone').ask,
  },
  CameraView({ ref, mode, onCameraReady }: { ref: Ref<object>; mode: string; onCameraReady(): void }) {
    // The camera is ready only once a test calls this, and `camera.mode` changes at that moment,
    // not when the prop does. A picture taken in between therefore still names the old mode.
    camera.ready = () => {
      camera.mode = mode;
      onCameraReady();
    };
    useImperativeHandle(ref, () => ({
      takePictureAsync: async () => ({ uri: `taken in ${camera.mode}`, width: 4, height: 3 }),
      recordAsync: () =>
        new Promise((resolve) => {
          // The promise stays pending until `camera.stop` is called, and the mode is read then,
          // not at the start.
          camera.recordings += 1;
          camera.stop = () => resolve({ uri: `recorded in ${camera.mode}` });
        }),
      // Looks `stop` up at the call, since each recording replaces it.
      stopRecording: () => camera.stop(),
    }));
    return null;
  },
}));
