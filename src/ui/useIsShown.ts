import { useCallback, useEffect, useRef } from 'react';

/** Tells work that ends late whether the component that began it is still there, and `open`. */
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
