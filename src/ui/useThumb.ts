import { useEffect, useState } from 'react';
import { untilAnswered } from '../base/promises';

/** Whoever has the pictures of the homeserver; it keeps what it gives out. */
export interface ThumbSource {
  thumbUrl(mxc: string, w: number, h: number): Promise<string>;
}

/** A picture of the homeserver cut to a size, once it has come. */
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
