import { createElement, createRef } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { bytesOf } from '../base/bytes';
import { pause } from '../base/promises';
import { freshMediaStore } from '../platform/files/mediaStore';
import { HiddenPages } from '../platform/hiddenPages/HiddenPages';
import { captureView } from '../platform/photos/captureView';
import { openLibrary } from '../platform/photos/library';
import { type Shutter, Viewfinder } from '../platform/photos/Viewfinder';
import { CACHE, cached, disk, File, files } from '../platform/standIns/disk.testing';
import { refused } from '../platform/standIns/permissions.testing';
import { camera, decoded, picker, rendered } from '../platform/standIns/pictures.testing';
import { draw, settle, system } from '../platform/standIns/system.testing';
import { itemParaMidia } from './galleryItems';
import { decodeJpeg } from './jpeg';
import { cameraJpeg, fourCorners, PLACE } from './photo.testing';
import { defaultPhotoEdit } from './photoEdit';
import { fotoRender } from './services/fotoRender';
import { escolherDoAparelho, escolherFoto, lerMidia, pickAttachment } from './services/pickMedia';
import { Previews } from './services/previews';
import { useGaleria } from './services/useGaleria';

const ORIGINAL = 'file:///storage/Fotos de verão/IMG_1.JPG';
/**
 * The blob is empty, so the pixels have to come from the file at `ORIGINAL`.
 */
const open = () => fotoRender.loadSource(Object.assign(new Blob(), { name: 'IMG_1.HEIC' }), ORIGINAL, { w: 60, h: 40 });
const warm = (filterAmount: number) => ({ ...defaultPhotoEdit(), filter: 'warm', filterAmount });

beforeEach(async () => {
  await draw(createElement(HiddenPages));
  files.set(ORIGINAL, cameraJpeg(fourCorners(60, 40)));
  // Only timeouts are faked: `Date` goes on as usual, and promises settle by themselves.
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
  // Taken before the spy replaces it, or the slow version would call itself.
  const { renderPreview } = fotoRender;
  const slow = vi.spyOn(fotoRender, 'renderPreview').mockImplementation(async (...wish) => {
    await pause(800);
    return renderPreview(...wish);
  });
  // `mockClear` returns the mock, so the counts leave out the work of opening the source.
  const work = [rendered.mockClear(), decoded.mockClear(), vi.spyOn(File.prototype, 'write')];
  const calls = () => {
    const [geometry, decode, encode] = work.map(({ mock }) => mock.calls.length);
    return { geometry, decode, encode };
  };
  // Fifty wishes in 800 ms, as long as one render takes: the first is drawn, the next 48 are
  // overtaken, and the last follows.
  for (let percent = 1; percent <= 50; percent++) {
    previews.show(warm(percent / 100));
    await vi.advanceTimersByTimeAsync(16);
  }
  await vi.runAllTimersAsync();
  // A stroke changes nothing that `renderPreview` has to draw, so this wish adds no call.
  previews.show({ ...warm(0.5), strokes: [{ color: '#fff', w: 0.01, pts: [[0, 0]] }] });
  await vi.runAllTimersAsync();
  expect(slow.mock.calls.map(([, edit]) => edit.filterAmount)).toEqual([0.01, 0.5]);
  expect(calls()).toEqual({ geometry: 1, decode: 1, encode: 2 });

  await Promise.all([previews.showThumbs(), previews.showThumbs()]);
  // Two overlapping calls share one geometry and one decoding; together they write fifteen files.
  expect(calls()).toEqual({ geometry: 2, decode: 2, encode: 17 });

  previews.show(warm(1));
  await vi.advanceTimersByTimeAsync(100);
  // Stops while a render is still waiting out its 800 ms. A file that it writes afterwards must be
  // removed as well.
  previews.stop();
  await vi.runAllTimersAsync();
  fotoRender.releaseSource(source);
  await vi.runAllTimersAsync();
  expect(cached()).toEqual([]);
});

it('exports one file, and leaves none when it fails', async () => {
  const source = await open();
  // Turned by 90 degrees, 60 by 40 becomes 40 by 60, and the limit of 30 halves it to 20 by 30.
  const result = await fotoRender.exportEdit(source, { ...warm(1), rotation: 90 }, 30);
  expect(result).toMatchObject({ width: 20, height: 30, blob: { name: 'IMG_1-editada.jpg', type: 'image/jpeg' } });
  expect(decodeJpeg(await bytesOf(result.blob)).data[0]).toBeGreaterThan(228);
  disk.isFull = true;
  await expect(fotoRender.exportEdit(source, warm(1), 30)).rejects.toThrow('no space');
  fotoRender.releaseSource(source);
  // Just the first export is left: neither the failed one nor the released source may leave a
  // file.
  expect(cached()).toEqual([result.uri]);
});

it('keeps the name of a photo, and names one that has none by the time', async () => {
  picker.choice = { name: 'IMG_1.JPG', bytes: files.get(ORIGINAL)! };
  const named = [
    await pickAttachment('photo'),
    await lerMidia((await escolherDoAparelho('post'))[0]!),
    await lerMidia(itemParaMidia({ id: '1', uri: ORIGINAL, video: false, nome: 'IMG_1.JPG' })),
  ];
  expect(named.map((photo) => photo?.blob.name)).toEqual(['IMG_1.JPG', 'IMG_1.JPG', 'IMG_1.JPG']);
  picker.choice.fileName = null;
  // Fourteen digits hold a date and time down to the second.
  expect((await pickAttachment('camera'))?.blob.name).toMatch(/^foto-\d{14}\.jpg$/);
});

it('hands no photo on with its place, and never deletes an original', async () => {
  picker.choice = { name: 'IMG_1.JPG', bytes: files.get(ORIGINAL)! };
  const photos = [
    (await pickAttachment('photo'))!,
    (await pickAttachment('camera'))!,
    (await escolherFoto({ square: true }))!,
    await lerMidia((await escolherDoAparelho('post'))[0]!),
    await lerMidia(itemParaMidia({ id: '1', uri: ORIGINAL, video: false, nome: 'IMG_1.JPG' })),
  ];
  for (const { blob, uri } of photos) {
    const bytes = await bytesOf(blob);
    expect(blob.type).toBe('image/jpeg');
    // Malformed bytes decode to a replacement character without an error, so a whole JPEG can be
    // searched for the place.
    expect(new TextDecoder().decode(bytes)).not.toContain(PLACE);
    expect(decodeJpeg(bytes).width).toBe(60);
    fotoRender.release(uri);
  }
  // The releases remove the copies, but must spare the original that a photo was read from.
  expect([...files.keys()]).toEqual([ORIGINAL]);
});

it('reads a video whatever its path, in seconds, and fails for one that is gone', async () => {
  const uri = 'file:///storage/Meus vídeos/1.mp4';
  files.set(uri, new Uint8Array(7));
  expect((await lerMidia({ id: '1', uri, video: true })).blob).toMatchObject({ size: 7, type: 'video/mp4' });
  await expect(lerMidia({ id: '2', uri: 'file:///storage/2.mp4', video: true })).rejects.toThrow('não está mais');
  expect(cached()).toEqual([]);

  // The picker counts in milliseconds, the item in seconds: 12 500 becomes 12.5.
  picker.choice = { name: '3.mp4', type: 'video', duration: 12_500, bytes: new Uint8Array(7) };
  expect(await escolherDoAparelho('video')).toMatchObject([{ video: true, duracao: 12.5, tipo: 'video/mp4' }]);
});

it.each(['file', 'audio', 'video'] as const)('attaches a chosen %s, and keeps no copy of it', async (kind) => {
  // No choice is set yet, which stands for a cancelled picker.
  expect(await pickAttachment(kind)).toBeNull();
  picker.choice = { name: 'Ata: 1.bin', bytes: new Uint8Array(3) };
  expect((await pickAttachment(kind))!.blob).toMatchObject({ name: 'Ata_ 1.bin', size: 3 });
  expect(cached()).toEqual([]);
});

it('takes nothing from a cancelled picker or a refused camera, and leads to the settings once nobody is asked', async () => {
  expect([await escolherFoto(), await pickAttachment('photo'), await escolherDoAparelho('post')]).toEqual([
    null,
    null,
    [],
  ]);
  refused.add('camera').add('library');
  await expect(pickAttachment('camera')).rejects.toThrow('Sem permissão para a câmera');
  const { allow } = openLibrary('post');
  // Elements are evaluated in order, so `asked` is read after both calls: two refusals open
  // nothing, and the third call leads to the settings.
  expect([await allow(), await allow(), system.asked]).toEqual([false, false, []]);
  expect([await allow(), system.asked]).toEqual([false, ['settings']]);
});

it('captures a view into a file that can be released', async () => {
  const uri = await captureView({}, 30, 20, 0.9);
  expect(decodeJpeg(files.get(uri)!)).toMatchObject({ width: 30, height: 20 });
  fotoRender.release(uri);
  expect(cached()).toEqual([]);
});

it('removes at its start what an earlier run left', () => {
  for (const name of ['foto-17-0.jpg', 'vorla-midia/a/b.png', 'Camera/a.mp4', 'ImageManipulator/a.jpg', 'sons/a.wav']) {
    files.set(CACHE + name, new Uint8Array());
  }
  freshMediaStore();
  // The clean-up goes by name: the first four are gone, while the folder `sons` isn't touched.
  expect(cached()).toEqual([`${CACHE}sons/a.wav`]);
});

it('pages the library without doubles, drops a page that a new beginning overtook, and asks again for one that failed', async () => {
  const page = (ids: string) => ({ assets: [...ids].map((id) => ({ id })), endCursor: ids.at(-1), hasNextPage: true });
  const { library } = picker;
  const late = Promise.withResolvers();
  // The answers are used up in the order of the requests below: two pages, one that hangs until
  // `late` resolves, a new beginning, and then the failure. An extra request would shift them all.
  for (const answer of [page('ab'), page('bc'), late.promise, page('z')]) library.mockResolvedValueOnce(answer);
  library.mockRejectedValueOnce(new Error());
  let gallery!: ReturnType<typeof useGaleria>;
  await draw(
    createElement(() => {
      gallery = useGaleria('video');
      return null;
    }),
  );
  // Reads `gallery` anew each time, because a render replaces it.
  const shown = () => gallery.itens.map(({ id }) => id).join('');
  const begin = () => settle(() => gallery.pedirPermissao());
  const more = () => settle(() => gallery.carregaMais());
  await begin();
  // Both calls at once make one request; its `b` is already shown, so only `c` is added.
  await settle(() => Promise.all([gallery.carregaMais(), gallery.carregaMais()]));
  expect(library).toHaveBeenLastCalledWith(expect.objectContaining({ first: 60, after: 'b', mediaType: ['video'] }));
  expect(shown()).toBe('abc');
  await more();
  await begin();
  // Page `d` belongs to the list that `begin` has just replaced, so it is dropped.
  late.resolve(page('d'));
  await more();
  expect([shown(), gallery.falhou]).toEqual(['z', true]);
  library.mockResolvedValueOnce({ ...page('y'), hasNextPage: false });
  await more();
  await more();
  expect(gallery).toMatchObject({ itens: [{ id: 'z' }, { id: 'y' }], temMais: false, falhou: false });
});

it('changes the camera’s mode for each capture, and begins no recording that was stopped', async () => {
  const ref = createRef<Shutter>();
  await draw(
    createElement(Viewfinder, { ref, front: false, flash: false, torch: false, onReady() {}, onFailure() {} }),
  );
  // Begins without awaiting the result, which may not settle before the camera is ready. `before`
  // aborts ahead of that moment, `after` once the recording runs.
  const capture = async <T>(begin: () => Promise<T>, before?: AbortController, after?: AbortController) => {
    let result: Promise<T> | undefined;
    await settle(() => {
      result = begin();
    });
    before?.abort();
    await settle(() => camera.ready());
    await settle(() => after?.abort());
    return result;
  };
  const [early, timely] = [new AbortController(), new AbortController()];
  expect(await capture(() => ref.current!.record(early.signal), early)).toBeUndefined();
  expect(await capture(() => ref.current!.record(timely.signal), undefined, timely)).toMatchObject({
    uri: 'recorded in video',
  });
  expect(await capture(() => ref.current!.photo())).toMatchObject({ uri: 'taken in picture', dims: { w: 4, h: 3 } });
  // Only `timely` recorded: `early` was stopped before the camera was ready.
  expect(camera.recordings).toBe(1);
});
