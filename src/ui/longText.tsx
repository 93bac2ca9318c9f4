import { Fragment, type ReactNode } from 'react';
import { Platform, Text } from 'react-native';
import { partsOf } from '../base/strings';

/** Texts of ordinary length are drawn as they are. */
const LONG = 2000;
/** So many lines, or changes between left-to-right and right-to-left letters, are no text that anybody reads. */
const MAX_LINES = 5000;
const MAX_TURNS = 2000;

const BREAKS = /[\n\t]/g;
const TURNS = /[\u0590-\u08ff\u200f\u202a-\u202e\u2066-\u2069][^\p{L}\p{N}]{0,5}(?![\u0590-\u08ff])[\p{L}\p{N}]/gu;
/** Invisible marks that set the direction of what follows. */
const MARKS = /[\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/** Kerning and ligatures make a browser shape the rest of a word again for each line. */
const PLAIN = { fontFeatureSettings: '"kern" 0, "calt" 0' } as object;
/** Draws letters in the order in which they were written. */
const IN_ORDER = { ...PLAIN, unicodeBidi: 'bidi-override' } as object;

const asItIs = (text: string): ReactNode => text;

/**
 * How to draw a text that others wrote, whole or piece by piece: it may have 64 KB, which can take a browser 20 seconds,
 * since it breaks long words into lines in quadratic time. Break opportunities divide what it shapes at once. They are no
 * part of the text when somebody copies it.
 */
export function drawerOf(whole: string): (piece: string) => ReactNode {
  if (Platform.OS !== 'web' || whole.length <= LONG) return asItIs;
  const count = (pattern: RegExp) => whole.match(pattern)?.length ?? 0;
  const isFlood = count(BREAKS) > MAX_LINES;
  const isMixed = count(TURNS) > MAX_TURNS;
  const plain = (piece: string) => {
    const line = isFlood ? piece.replace(BREAKS, ' ') : piece;
    return isMixed ? line.replace(MARKS, '') : line;
  };
  return (piece) => (
    <Text style={isMixed ? IN_ORDER : PLAIN}>
      {partsOf(plain(piece)).map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text are known by their places
        <Fragment key={place}>
          <wbr />
          {part}
        </Fragment>
      ))}
    </Text>
  );
}
