import { useEffect, useState } from 'react';
import { isRefusal } from '../../base/failures';
import { untilAnswered } from '../../base/promises';
import { type Hold, holdMedia } from '../../media/services/wholeMedia';
import type { ChatSession } from '../../session/ChatSession';
import type { LineMedia } from '../../session/records';

/** The address of a picture, once it has loaded. */
export const useMediaSrc = (...wanted: Parameters<typeof useMedia>): string | undefined => useMedia(...wanted)?.address;

/**
 * Loads a thumbnail for the size at which the picture is drawn, or the whole file with `full`, and retries after
 * failures: undefined while it loads, without an `address` after a failure, or when drawing it would stop the app. A
 * whole file is released when it is no longer shown; thumbnails stay in the session's cache.
 */
export function useMedia(
  session: ChatSession,
  media: LineMedia | undefined,
  width: number,
  height: number,
  full = false,
): { address?: string } | undefined {
  const [loaded, setLoaded] = useState<{ url: string; address?: string }>();
  const url = media?.url;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the address stands for the whole record
  useEffect(() => {
    setLoaded(undefined);
    if (!media?.url) return;
    // The homeserver can't make thumbnails of encrypted files, and that of a GIF isn't animated.
    let isWhole = full || !!media.file || media.mimetype === 'image/gif';
    let hold: Hold | undefined;
    const ask = () => {
      if (!isWhole) {
        return session.thumbUrl(media.url, Math.round(width * 2), Math.round(height * 2)).catch((error) => {
          // Many homeservers make none of more than 32 million pixels either. The next try takes the file.
          isWhole = isRefusal(error);
          throw error;
        });
      }
      hold?.release();
      hold = holdMedia(session, media);
      return hold.loading;
    };
    const end = untilAnswered(
      ask,
      (address) => setLoaded({ url: media.url, address }),
      () => setLoaded({ url: media.url }),
    );
    return () => {
      end();
      hold?.release();
    };
  }, [session, url, width, height, full]);
  return loaded?.url === url ? loaded : undefined;
}
