/** Where a finger touched the screen, and when. */
export interface Tap {
  x: number;
  y: number;
  at: number;
}

/** Whether two taps are a double tap: too quick for anybody to have seen what the first one did. */
export const isSecondTap = (first: Tap, second: Tap): boolean =>
  second.at - first.at < 400 && Math.hypot(second.x - first.x, second.y - first.y) < 20;
