import { useEffect, useState } from 'react';
import { MINUTE } from '../../base/calendar';
import { onForeground } from '../../platform/foreground';

/** The time, to the minute; a new one also whenever the app comes back to the front. */
export function useMinute(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const tick = () => setNow(new Date());
    const timer = setInterval(tick, MINUTE);
    const stop = onForeground((front) => front && tick());
    return () => {
      clearInterval(timer);
      stop();
    };
  }, []);
  return now;
}
