import { ignore } from '../../base/ignore';
import { vibrate } from '../../platform/vibrate';
import { shake } from '../../platform/views/Shakeable';
import { NUDGE_SHAKE_MS, NUDGE_VIBRATION } from '../nudge';

const OFFSETS = [12, -12, 10, -10, 7, -7, 3, 0];

/** Vibrates and shakes for a nudge. The sender feels what the receiver does. */
export function nudgeSentFeedback(): void {
  try {
    vibrate([...NUDGE_VIBRATION]);
  } catch {
    // Not every device can vibrate.
  }
  ignore(shake(OFFSETS, NUDGE_SHAKE_MS));
}
