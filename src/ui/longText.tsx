import { Fragment, type ReactNode } from 'react';
import { Platform, Text } from 'react-native';
import { partsOf } from '../base/strings';
import { stripFormat } from '../text/format';

/** Texts of ordinary length are drawn as they are. */
const LONG = 2000;

/** Kerning and ligatures make a browser shape the rest of a word again for each line. */
const PLAIN = { fontFeatureSettings: '"kern" 0, "calt" 0' } as object;
/** Draws letters in the order in which they were written. */
const IN_ORDER = { ...PLAIN, unicodeBidi: 'bidi-override' } as object;

/** In a right-to-left text each number turns the direction. So many are no text that anybody reads. */
const MAX_NUMBERS = 10_000;

const asItIs = (text: string): ReactNode => text;

/**
 * How to draw a text that others wrote, whole or piece by piece: it may have 64 KB, which can take a browser 20 seconds,
 * since it breaks long words into lines in quadratic time. Break opportunities divide what it shapes at once. They are no
 * part of the text when somebody copies it.
 */
export function drawerOf(whole: string): (piece: string) => ReactNode {
  if (Platform.OS !== 'web' || whole.length <= LONG) return asItIs;
  const numbers = whole.match(/\p{N}+/gu)?.length ?? 0;
  return (piece) => (
    <Text style={numbers > MAX_NUMBERS ? IN_ORDER : PLAIN}>
      {partsOf(piece).map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text are known by their places
        <Fragment key={place}>
          {place > 0 && <wbr />}
          {part}
        </Fragment>
      ))}
    </Text>
  );
}

/** Draws a text that others wrote without its formats. */
export const plainText = (text: string): ReactNode => drawerOf(text)(stripFormat(text));
