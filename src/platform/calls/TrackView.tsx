import type { VideoTrack } from 'livekit-client';
import { StyleSheet } from 'react-native';
import { nativeMedia } from './callMedia';

export interface TrackViewProps {
  track: VideoTrack;
  mirror?: boolean;
  fit?: 'cover' | 'contain';
  /** It lies over another one. Android would else draw the two in any order. */
  above?: boolean;
}

/** A camera or a shared screen, filling its parent. Video that no view shows isn't sent here (adaptive streaming). */
export function TrackView({ track, mirror, fit = 'cover', above }: TrackViewProps) {
  const { VideoView } = nativeMedia();
  return (
    <VideoView
      videoTrack={track}
      mirror={mirror}
      objectFit={fit}
      zOrder={above ? 1 : 0}
      style={StyleSheet.absoluteFill}
    />
  );
}
