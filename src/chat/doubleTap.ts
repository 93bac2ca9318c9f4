const DOUBLE_TAP_MS = 350;

/** The last tap, shared by all rows, so that none of them needs state for it. */
let last = { lineId: '', at: 0 };

/** Records a tap, and tells whether it is the second of a double tap on that line. */
export function isDoubleTap(lineId: string, at: number): boolean {
  const isSecond = last.lineId === lineId && at - last.at < DOUBLE_TAP_MS;
  last = isSecond ? { lineId: '', at: 0 } : { lineId, at };
  return isSecond;
}
