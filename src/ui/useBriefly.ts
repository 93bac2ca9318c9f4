import { useEffect, useState } from 'react';

/** Shows a value for `ms`, such as "Copiado". Each `show` restarts the timer; one without a value ends it. */
export function useBriefly<T>(ms: number): [shown: T | undefined, show: (value?: T) => void] {
  const [told, setTold] = useState<{ value?: T }>({});
  useEffect(() => {
    if (told.value === undefined) return;
    const timer = setTimeout(() => setTold({}), ms);
    return () => clearTimeout(timer);
  }, [told, ms]);
  return [told.value, (value) => setTold({ value })];
}
