import { useCallback, useEffect, useRef } from 'react';

/** Tells work that ends late whether the component that began it is still there. */
export function useIsShown(): () => boolean {
  const shown = useRef(true);
  useEffect(() => {
    shown.current = true;
    return () => {
      shown.current = false;
    };
  }, []);
  return useCallback(() => shown.current, []);
}
