/*
 * Draws a photo or a video's still with the browser's own elements, under the native component's
 * type.
 */
import type * as native from './Still';

const FILLING = {
  position: 'absolute',
  width: '100%',
  height: '100%',
  objectFit: 'cover',
  pointerEvents: 'none',
} as const;

export const Still: typeof native.Still = ({ uri, video }) =>
  video ? (
    <video src={uri} muted preload="metadata" style={FILLING} />
  ) : (
    <img src={uri} alt="" decoding="async" style={FILLING} />
  );
