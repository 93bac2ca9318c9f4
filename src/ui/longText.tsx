import { Fragment, type ReactNode } from 'react';
import { Platform, type TextStyle } from 'react-native';
import { partsOf } from '../base/strings';

// Others may send texts of 64 KB. In a long run of letters that kern or join, a browser finds each line's end by shaping
// all the rest again (quadratic time): some of these texts took it 20 seconds, each time that they were drawn.

/** A text to draw, of any length. Where it is long, break opportunities divide what a browser shapes at once. */
export const wrapped = (text: string): ReactNode =>
  Platform.OS === 'web' && text.length > 500
    ? partsOf(text).map((part, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text are known by their places
        <Fragment key={place}>
          {part}
          <wbr />
        </Fragment>
      ))
    : text;

/** The style of a text that may be long: beyond 2,000 letters without kerning. */
export const kerningOf = (text: string): TextStyle =>
  text.length > 2000 ? ({ fontFeatureSettings: '"kern" 0, "calt" 0' } as object) : {};
