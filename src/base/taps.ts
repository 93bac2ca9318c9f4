/** Where a finger touched the screen, and when. */
export interface Tap {
  x: number;
  y: number;
  at: number;
}

const DOUBLE_TAP_MS = 400;

/** Whether two taps are a double tap: too quick for anybody to have seen what the first one did. */
export const isSecondTap = (first: Tap, second: Tap): boolean =>
  second.at - first.at < DOUBLE_TAP_MS && Math.hypot(second.x - first.x, second.y - first.y) < 20;

/** For how long a control that comes up late takes no tap: by then people have seen it. */
const LATE_MS = 250;
/** For how long people tap again where nothing seems to happen. */
const WATCH_MS = 10_000;
const LOOK_MS = 50;

let watch: ReturnType<typeof setInterval>;

/**
 * Watches the place of the last tap. On a slow phone another control may come up there only after seconds, so the tap
 * is then dated anew, to count as the first of a double tap for `LATE_MS` more. Call the returned function before the
 * next tap is judged.
 */
export function watchPlace(tap: Tap, controlThere: () => { control: unknown; label?: string | null }): () => void {
  // Numbers count up, and clocks run, in a label that stays the same.
  const read = () => {
    const { control, label } = controlThere();
    return { control, words: label?.replaceAll(/\d+/g, '') };
  };
  const began = tap.at;
  let before = read();
  const look = () => {
    const at = performance.now();
    if (at > began + WATCH_MS) return clearInterval(watch);
    const now = read();
    // What comes up sooner is seen in time.
    const isLate = at > began + DOUBLE_TAP_MS;
    if (isLate && (now.control !== before.control || now.words !== before.words)) {
      tap.at = at + LATE_MS - DOUBLE_TAP_MS;
    }
    before = now;
  };
  clearInterval(watch);
  watch = setInterval(look, LOOK_MS);
  return look;
}
