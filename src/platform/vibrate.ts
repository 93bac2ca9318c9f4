import { Vibration } from 'react-native';

/** Lengths in milliseconds: wait, vibrate, pause, vibrate and so on. */
export const vibrate = (pattern: number[]): void => Vibration.vibrate(pattern);
