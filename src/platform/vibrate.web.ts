/** A browser's pattern has no wait at its start. Not every browser can vibrate. */
export const vibrate = ([, ...pattern]: number[]): void => void navigator.vibrate?.(pattern);

export function vibrateAgain(pattern: number[]): () => void {
  // A page may vibrate only after a click or a touch.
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
