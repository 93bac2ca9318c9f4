import { Vibration } from 'react-native';

/** Lengths in milliseconds: wait, vibrate, pause, vibrate and so on. */
export const vibrate = (pattern: number[]): void => Vibration.vibrate(pattern);

/** Repeats the pattern until the returned function is called. */
export function vibrateAgain(pattern: number[]): () => void {
  Vibration.vibrate(pattern, true);
  return () => Vibration.cancel();
}
