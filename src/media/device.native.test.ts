import { createElement, createRef, type Ref, useImperativeHandle } from 'react';
import { act, create } from 'react-test-renderer';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { escolherDoAparelho, openLibrary } from '../platform/library';
import { freshMediaStore } from '../platform/mediaStore';
import { pickAttachment } from '../platform/pickAttachment';
import { type Shutter, Viewfinder } from '../platform/Viewfinder';
import { itemParaMidia } from './galleryItems';
import { decodeJpeg, encodeJpeg } from './jpeg';
import { cameraJpeg, fourCorners, PLACE } from './photo.testing';
import { defaultPhotoEdit } from './photoEdit';
import { fotoRender } from './services/fotoRender';
import { lerMidia } from './services/lerMidia';
import { Previews } from './services/previews';
import { pagesOf } from './services/useGaleria';

// The phone's own files of `src/platform/`; only the packages under them are played.

const { CACHE, disk, calls, picker, library, camera } = vi.hoisted(() => ({
  CACHE: 'file:///cache/',
  disk: new Map<string, Uint8Array>(),
  calls: { geometry: 0, decode: 0, encode: 0 },
  picker: vi.fn(),
  library: vi.fn(),
  camera: { mode: '', ready: () => {}, stop: () => {}, recordings: 0 },
}));

vi.mock('react-native', () => ({ StyleSheet: {}, AppState: {}, Linking: {} }));
vi.mock('expo-document-picker', () => ({}));
vi.mock('expo-image-picker', () => ({
  launchImageLibraryAsync: picker,
  UIImagePickerPreferredAssetRepresentationMode: {},
}));
vi.mock('expo-media-library/legacy', () => ({ getAssetsAsync: library }));
vi.mock('expo-file-system', () => {
  class File {
    uri: string;
    name: string;
    constructor(...parts: unknown[]) {
      this.uri = parts.length > 1 ? CACHE + parts.slice(1).join('/') : String(parts[0]);
      this.name = this.uri.split('/').at(-1)!;
    }
    create() {}
    async write(bytes: Uint8Array) {
      await Promise.resolve();
      calls.encode += 1;
      disk.set(this.uri, bytes);
    }
    async bytes() {
      calls.decode += 1;
      return disk.get(this.uri);
    }
    delete() {
      for (const uri of disk.keys()) if (uri.startsWith(this.uri)) disk.delete(uri);
    }
  }
  const list = () => cached().map((uri) => new File(CACHE, uri.slice(CACHE.length).split('/')[0]));
  return { File, Paths: { cache: { uri: CACHE, exists: true, list } } };
});
vi.mock('expo-image-manipulator', () => ({
  SaveFormat: {},
  ImageManipulator: {
    manipulate(source: string) {
      let size: { width: number; height: number } | undefined;
      const saveAsync = async () => {
        const { width, height } = size ?? decodeJpeg(disk.get(source)!);
        const uri = `${CACHE}ImageManipulator/${++calls.geometry}.jpg`;
        disk.set(uri, encodeJpeg(fourCorners(width, height), 0.8));
        return { uri, width, height };
      };
      const resize = (to: typeof size) => (size = to);
      return { rotate() {}, resize, release() {}, renderAsync: async () => ({ saveAsync, release() {} }) };
    },
  },
}));
vi.mock('expo-camera', () => ({
  Camera: { requestMicrophonePermissionsAsync: async () => ({ granted: true }) },
  CameraView({ ref, mode, onCameraReady }: { ref: Ref<object>; mode: string; onCameraReady(): void }) {
    camera.ready = () => {
      camera.mode = mode;
      onCameraReady();
    };
    useImperativeHandle(ref, () => ({
      takePictureAsync: async () => ({ uri: `taken in ${camera.mode}`, width: 4, height: 3 }),
      recordAsync: () =>
        new Promise((resolve) => {
          camera.recordings += 1;
          camera.stop = () => resolve({ uri: `recorded in ${camera.mode}` });
        }),
      stopRecording: () => camera.stop(),
    }));
    return null;
  },
}));

const ORIGINAL = 'file:///DCIM/IMG_1.JPG';
const cached = () => [...disk.keys()].filter((uri) => uri.startsWith(CACHE));
const open = () => fotoRender.loadSource(Object.assign(new Blob(), { name: 'IMG_1.HEIC' }), ORIGINAL, { w: 60, h: 40 });
const warm = (filterAmount: number) => ({ ...defaultPhotoEdit(), filter: 'warm', filterAmount });

beforeEach(() => {
  disk.clear();
  disk.set(ORIGINAL, cameraJpeg(fourCorners(60, 40)));
  Object.assign(calls, { geometry: 0, decode: 0, encode: 0 });
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  vi.stubGlobal('fetch', async (uri: string) => new Response(disk.get(uri)! as BodyInit));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('renders for a dragged slider one at a time and only the newest, from pixels that it decoded once', async () => {
  const source = await open();
  const previews = new Previews(source);
  await vi.runAllTimersAsync();
  const { renderPreview } = fotoRender;
  const slow = vi.spyOn(fotoRender, 'renderPreview').mockImplementation(async (...wish) => {
    await new Promise((resolve) => setTimeout(resolve, 800));
    return renderPreview(...wish);
  });
  calls.geometry = 0;
  for (let percent = 1; percent <= 50; percent++) {
    previews.show(warm(percent / 100));
    await vi.advanceTimersByTimeAsync(16);
  }
  await vi.runAllTimersAsync();
  previews.show({ ...warm(0.5), strokes: [{ color: '#fff', w: 0.01, pts: [[0, 0]] }] });
  await vi.runAllTimersAsync();
  expect(slow.mock.calls.map(([, edit]) => edit.filterAmount)).toEqual([0.01, 0.5]);
  expect(calls).toEqual({ geometry: 1, decode: 1, encode: 2 });

  await Promise.all([previews.showThumbs(), previews.showThumbs()]);
  expect(calls).toEqual({ geometry: 2, decode: 2, encode: 17 });

  previews.show(warm(1));
  await vi.advanceTimersByTimeAsync(100);
  previews.stop();
  await vi.runAllTimersAsync();
  fotoRender.releaseSource(source);
  expect(cached()).toEqual([]);
});

it('exports one file, and leaves none when it fails', async () => {
  const source = await open();
  const result = await fotoRender.exportEdit(source, { ...warm(1), rotation: 90 }, 30);
  expect(result).toMatchObject({ width: 20, height: 30, blob: { name: 'IMG_1-editada.jpg', type: 'image/jpeg' } });
  expect(decodeJpeg(await result.blob.bytes()).data[0]).toBeGreaterThan(228);
  vi.stubGlobal('fetch', () => Promise.reject(new Error('sem espaço')));
  await expect(fotoRender.exportEdit(source, warm(1), 30)).rejects.toThrow('sem espaço');
  fotoRender.releaseSource(source);
  expect(cached()).toEqual([result.uri]);
});

it('hands no photo on with its place, and never deletes an original', async () => {
  const copy = `${CACHE}ImagePicker/1.jpeg`;
  disk.set(copy, disk.get(ORIGINAL)!);
  picker.mockResolvedValue({ assets: [{ uri: copy, width: 60, height: 40 }] });
  const photos = [
    (await pickAttachment('photo'))!,
    await lerMidia((await escolherDoAparelho('post'))[0]!),
    await lerMidia(itemParaMidia({ id: '1', uri: ORIGINAL, video: false, nome: 'IMG_1.JPG' })),
  ];
  for (const { blob, uri } of photos) {
    expect(`${blob.name} ${blob.type}`).toMatch(/^(foto-\d{14}\.jpg|IMG_1\.JPG) image\/jpeg$/);
    expect(await blob.text()).not.toContain(PLACE);
    expect(decodeJpeg(await blob.bytes()).width).toBe(60);
    fotoRender.release(uri);
  }
  expect([...disk.keys()]).toEqual([ORIGINAL]);
});

it('removes at its start what an earlier run left', () => {
  for (const name of ['foto-17-0.jpg', 'vorla-midia/a/b.png', 'Camera/a.mp4', 'ImageManipulator/a.jpg', 'sons/a.wav']) {
    disk.set(CACHE + name, new Uint8Array());
  }
  freshMediaStore();
  expect(cached()).toEqual([`${CACHE}sons/a.wav`]);
});

it('pages the library without doubles, and drops a page that a new beginning overtook', async () => {
  const page = (ids: string) => ({ assets: [...ids].map((id) => ({ id })), endCursor: ids.at(-1), hasNextPage: true });
  const late = Promise.withResolvers();
  for (const answer of [page('ab'), page('bc'), late.promise, page('z')]) library.mockResolvedValueOnce(answer);
  library.mockRejectedValueOnce(new Error());
  const { state, begin, carregaMais } = pagesOf(openLibrary('video'));
  const shown = () =>
    state
      .get()
      .itens.map(({ id }) => id)
      .join('');
  await begin(Promise.resolve(true));
  await Promise.all([carregaMais(), carregaMais()]);
  expect(library).toHaveBeenLastCalledWith(expect.objectContaining({ first: 60, after: 'b', mediaType: ['video'] }));
  expect(shown()).toBe('abc');
  const overtaken = carregaMais();
  await begin(Promise.resolve(true));
  late.resolve(page('d'));
  await overtaken;
  await carregaMais();
  expect([shown(), state.get().temMais]).toEqual(['z', false]);
});

it('changes the camera’s mode for each capture, and begins no recording that was stopped', async () => {
  const ref = createRef<Shutter>();
  await act(
    async () =>
      void create(
        createElement(Viewfinder, { ref, front: false, flash: false, torch: false, onReady() {}, onFailure() {} }),
      ),
  );
  const capture = async <T>(begin: () => Promise<T>, before?: AbortController, after?: AbortController) => {
    let result: Promise<T> | undefined;
    await act(async () => {
      result = begin();
    });
    before?.abort();
    await act(async () => camera.ready());
    await act(async () => after?.abort());
    return result;
  };
  const [early, timely] = [new AbortController(), new AbortController()];
  expect(await capture(() => ref.current!.record(early.signal), early)).toBeUndefined();
  expect(await capture(() => ref.current!.record(timely.signal), undefined, timely)).toMatchObject({
    uri: 'recorded in video',
  });
  expect(await capture(() => ref.current!.photo())).toMatchObject({ uri: 'taken in picture', dims: { w: 4, h: 3 } });
  expect(camera.recordings).toBe(1);
});
