import { useCallback, useEffect, useRef } from 'react';

/** Tells async work, when it ends, whether the component that began it is still mounted and `open`. */
export function useIsShown(open = true): () => boolean {
  const shown = useRef(open);
  useEffect(() => {
    shown.current = open;
    return () => {
      shown.current = false;
    };
  }, [open]);
  return useCallback(() => shown.current, []);
}
