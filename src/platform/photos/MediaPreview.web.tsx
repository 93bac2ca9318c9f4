import type * as native from './MediaPreview';

const FILLING = {
  position: 'absolute',
  width: '100%',
  height: '100%',
  objectFit: 'cover',
  pointerEvents: 'none',
} as const;

/** White where the picture is transparent, like `OpaqueImage`. */
const show = ({ currentTarget }: { currentTarget: HTMLElement }) => {
  currentTarget.style.backgroundColor = '#fff';
};
/** Hides the browser's icon for a broken image. */
const hide = ({ currentTarget }: { currentTarget: HTMLElement }) => currentTarget.toggleAttribute('hidden', true);

export const MediaPreview: typeof native.MediaPreview = ({ uri, video }) =>
  video ? (
    // Without a time, Safari on an iPhone draws no frame.
    <video src={`${uri}#t=0.001`} muted preload="metadata" style={FILLING} />
  ) : (
    <img key={uri} src={uri} alt="" decoding="async" onLoad={show} onError={hide} style={FILLING} />
  );
