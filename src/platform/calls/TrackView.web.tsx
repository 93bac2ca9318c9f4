/*
 * Attaches a video track to its own video element, and detaches it on unmount or a change of
 * track.
 */
import { useEffect, useRef } from 'react';
import type { TrackViewProps } from './TrackView';

export function TrackView({ track, mirror, fit = 'cover' }: TrackViewProps) {
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    const element = video.current!;
    track.attach(element);
    return () => void track.detach(element);
  }, [track]);
  const style = { ...FILL, objectFit: fit, transform: mirror ? 'scaleX(-1)' : undefined };
  // Browsers let a muted video start without a click.
  return <video ref={video} aria-hidden tabIndex={-1} muted playsInline disablePictureInPicture style={style} />;
}

/**
 * Presses go through the picture to what lies beneath.
 */
const FILL = { position: 'absolute', inset: 0, width: '100%', height: '100%', pointerEvents: 'none' } as const;
