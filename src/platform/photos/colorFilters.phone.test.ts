import { beforeAll, expect, it, vi } from 'vitest';
import { colorize } from '../../media/colorPass';
import { decodeJpeg, encodeJpeg } from '../../media/jpeg';
import { fourCorners } from '../../media/photo.testing';
import { defaultPhotoEdit } from '../../media/photoEdit';
import { testServer } from '../../session/testing';
import { phone } from '../hiddenPages/phone.testing';
import { cached, contentAt, DOCUMENTS, files } from '../standIns/disk.testing';
import { openColorFilters } from './colorFilters';

beforeAll(() => phone.start());

const VINTAGE = { ...defaultPhotoEdit(), filter: 'vintage' };

it('colours in a page that reaches no network, and that may be lost once', async () => {
  const jpeg = encodeJpeg(fourCorners(64, 48), 1);
  const [photo, text] = ['foto.jpg', 'texto.jpg'].map((name) => DOCUMENTS + name) as [string, string];
  files.set(photo, jpeg).set(text, new Uint8Array(9));
  const colorFilters = openColorFilters();
  const color = (uri = photo) => colorFilters.apply(uri, VINTAGE, 1);
  phone.losePageAt(/keep/, /color/);
  await expect(color()).rejects.toThrow('the page was ended');
  phone.losePageAt(/color/);
  const colored = await color();
  await expect(color(text)).rejects.toThrow('decoded');
  // The first call loses two pages and gives up. The second loses a third and succeeds in the
  // fourth, where the text then fails without a retry. Only the successful call leaves a file.
  expect([phone.pages.length, cached()]).toEqual([4, [colored]]);

  const { data } = colorize(decodeJpeg(jpeg), VINTAGE);
  const away = decodeJpeg(contentAt(colored)).data.map((value, at) => Math.abs(value - data[at]!));
  // JPEG is lossy, so the result can't be equal: 99 of 100 values must be less than 6 away.
  expect(away.toSorted()[Math.floor(away.length * 0.99)]).toBeLessThan(6);

  const page = phone.pages.at(-1)!;
  const reach = (address: string) => fetch(address, { mode: 'no-cors' });
  await expect(page.evaluate(reach, testServer().url)).rejects.toThrow('Failed to fetch');
  expect(phone.loaded.filter((address) => !/^(file|blob):/.test(address))).toEqual([]);
  colorFilters.close();
  await vi.waitFor(() => expect(page.isClosed()).toBe(true));
  await expect(color()).rejects.toThrow('closed');
  expect(phone.pages).toHaveLength(4);
});
