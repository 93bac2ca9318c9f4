import type { Track, VideoTrack } from 'livekit-client';
import { useCallback, useSyncExternalStore } from 'react';

/** Whether the user's own picture may be mirrored: what the back camera shows would have its writing reversed. */
export function useIsFrontCamera(camera?: VideoTrack): boolean {
  // Turning the camera round restarts the same track.
  const follow = useCallback(
    (changed: () => void) => {
      const track: Track | undefined = camera;
      track?.on('restarted', changed);
      return () => void track?.off('restarted', changed);
    },
    [camera],
  );
  return useSyncExternalStore(follow, () => camera?.mediaStreamTrack.getSettings().facingMode !== 'environment');
}
