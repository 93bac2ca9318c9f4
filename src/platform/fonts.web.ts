import interExt from '@fontsource-variable/inter/files/inter-latin-ext-wght-normal.woff2';
import inter from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2';
import groteskExt from '@fontsource-variable/space-grotesk/files/space-grotesk-latin-ext-wght-normal.woff2';
import grotesk from '@fontsource-variable/space-grotesk/files/space-grotesk-latin-wght-normal.woff2';
import { useEffect, useState } from 'react';
import { DISPLAY_NATIVE, INTER_NATIVE } from '../themes/themeTokens';
import type * as native from './fonts';

/** The system font stack, for text without a font. With Inter under these names it looks the same everywhere. */
const SYSTEM = ['Inter', '-apple-system', 'BlinkMacSystemFont', 'Segoe UI', 'Roboto', 'Helvetica', 'Arial'];

/** The `unicode-range` beyond Western European letters: a browser fetches that file only for a page that shows any. */
const EXTENDED =
  'U+0100-02BA, U+02BD-02C5, U+02C7-02CC, U+02CE-02D7, U+02DD-02FF, U+1E00-1E9F, U+1EF2-1EFF, U+20A0-20AB';

const face = (family: string, file: string, weight: string, unicodeRange?: string) => {
  const added = new FontFace(family, `url(${file})`, { weight, unicodeRange, display: 'swap' });
  document.fonts.add(added);
  return added;
};

const withExtended = (family: string, latin: string, extended: string, weight: string) => {
  face(family, extended, weight, EXTENDED);
  return face(family, latin, weight);
};

for (const family of SYSTEM) withExtended(family, inter, interExt, '100 900');
const needed = [
  withExtended(INTER_NATIVE, inter, interExt, '100 900'),
  withExtended(DISPLAY_NATIVE, grotesk, groteskExt, '700'),
];

export const useFontes: typeof native.useFontes = () => {
  const [ready, setReady] = useState(false);
  useEffect(() => {
    Promise.allSettled(needed.map((one) => one.load())).then(() => setReady(true));
  }, []);
  return ready;
};
