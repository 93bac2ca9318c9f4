import { useEffect, useState } from 'react';

/** What shows for a moment, such as "Copiado": each `show` begins the time anew, and one without a value ends it. */
export function useBriefly<T>(ms: number): [shown: T | undefined, show: (value?: T) => void] {
  const [told, setTold] = useState<{ value?: T }>({});
  useEffect(() => {
    if (told.value === undefined) return;
    const timer = setTimeout(() => setTold({}), ms);
    return () => clearTimeout(timer);
  }, [told, ms]);
  return [told.value, (value) => setTold({ value })];
}
