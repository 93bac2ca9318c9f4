/** Where a finger touched the screen, and when. */
export interface Tap {
  x: number;
  y: number;
  at: number;
  /** Dated anew, as another control came up there late. */
  isLate?: boolean;
}

const DOUBLE_TAP_MS = 400;
/** Whoever taps on a control that came up late has seen it by then, unless it is a double tap. */
const LATE_MS = 250;

/** Whether two taps are a double tap: too quick for anybody to have seen what the first one did. */
export function isSecondTap(first: Tap, second: Tap): boolean {
  const isQuick = second.at - first.at < (first.isLate ? LATE_MS : DOUBLE_TAP_MS);
  if (!isQuick || Math.hypot(second.x - first.x, second.y - first.y) >= 20) return false;
  // This one may begin a double tap itself, and that takes the full time.
  first.isLate = false;
  return true;
}

/** For how long people tap again where nothing seems to happen. */
const WATCH_MS = 10_000;
const LOOK_MS = 50;

let watch: ReturnType<typeof setInterval>;

/**
 * Watches the place of the last tap. On a slow phone another control may come up there only after seconds, so the tap
 * then counts as made at that moment. Call the returned function before the next tap is judged.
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
    if (isLate && (now.control !== before.control || now.words !== before.words)) Object.assign(tap, { at, isLate });
    before = now;
  };
  clearInterval(watch);
  watch = setInterval(look, LOOK_MS);
  return look;
}
