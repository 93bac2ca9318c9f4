/** The local time of a time zone at that moment, written as if it were UTC. */
function wallTime(at: number, timeZone: string): number {
  const shown = new Date(at).toLocaleString('sv-SE', { timeZone });
  return Date.parse(`${shown.replace(' ', 'T')}Z`) + (at % 1000);
}

/**
 * The first time after `now` with the day and the hour that `first` has in the time zone, whatever DST does. In a
 * shorter month it is the last day.
 */
export function nextMonthly(first: number, timeZone: string, now: number): number {
  const start = new Date(wallTime(first, timeZone));
  const offset = (at: number) => wallTime(at, timeZone) - at;
  for (let month = start.getUTCMonth() + 1; ; month++) {
    const days = new Date(Date.UTC(start.getUTCFullYear(), month + 1, 0)).getUTCDate();
    const wall = new Date(start).setUTCMonth(month, Math.min(start.getUTCDate(), days));
    const at = wall - offset(wall - offset(wall));
    if (at > now) return at;
  }
}
