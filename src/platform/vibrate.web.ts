/** A browser begins with the vibration, where it can vibrate at all. */
export const vibrate = ([, ...pattern]: number[]): void => void navigator.vibrate?.(pattern);

export function vibrateAgain(pattern: number[]): () => void {
  // A page that nobody has touched yet may not.
  if (!navigator.userActivation?.hasBeenActive) return () => {};
  vibrate(pattern);
  const timer = setInterval(
    () => vibrate(pattern),
    pattern.reduce((sum, ms) => sum + ms),
  );
  return () => {
    clearInterval(timer);
    vibrate([]);
  };
}
