const DOUBLE_TAP_MS = 350;

/** One for all rows, so that none needs a state. */
let last = { lineId: '', at: 0 };

/** Notes a tap, and tells whether it completes a pair on that line. */
export function isDoubleTap(lineId: string, at: number): boolean {
  const isSecond = last.lineId === lineId && at - last.at < DOUBLE_TAP_MS;
  last = isSecond ? { lineId: '', at: 0 } : { lineId, at };
  return isSecond;
}
