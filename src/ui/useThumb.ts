import { useEffect, useState } from 'react';
import { untilAnswered } from '../base/promises';

/** Loads thumbnails from the homeserver, and caches them. */
export interface ThumbSource {
  thumbUrl(mxc: string, w: number, h: number): Promise<string>;
}

/** A thumbnail of one of the homeserver's pictures (`mxc:` address), once it has loaded. Retries until then. */
export function useThumb(
  session: ThumbSource | undefined,
  mxc: string | undefined,
  w: number,
  h = w,
): string | undefined {
  const [picture, setPicture] = useState<string>();
  useEffect(() => {
    setPicture(undefined);
    if (session && mxc) return untilAnswered(() => session.thumbUrl(mxc, w, h), setPicture);
  }, [session, mxc, w, h]);
  return picture;
}
