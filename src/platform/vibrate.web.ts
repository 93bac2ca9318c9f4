/** A browser begins with the vibration, where it can vibrate at all. */
export const vibrate = ([, ...pattern]: number[]): void => void navigator.vibrate?.(pattern);
