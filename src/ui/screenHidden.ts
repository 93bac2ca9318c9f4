import { useEffect, useEffectEvent } from 'react';
import { cell } from '../base/cell';
import { inForeground } from '../platform/foreground';

/** The number of layers that cover the whole screen, such as a call: what it shows meanwhile, nobody reads. */
export const screenHiders = cell(0);

/** Counts one more such layer until the returned function is called. */
export function hideScreen(): () => void {
  screenHiders.set(screenHiders.get() + 1);
  return () => screenHiders.set(screenHiders.get() - 1);
}

/** Whether the user can see the app's screens. */
export const isSeen = (): boolean => inForeground() && !screenHiders.get();

/** Calls `stop` when the screen gets hidden: for what must not record or sound on beneath a ring or a call. */
export function useWhenHidden(stop: () => void): void {
  const latest = useEffectEvent(stop);
  useEffect(() => screenHiders.subscribe(() => screenHiders.get() && latest()), []);
}
