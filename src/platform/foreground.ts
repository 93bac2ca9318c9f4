import { AppState } from 'react-native';

/** Whether the app is in front; a state that is not known counts as in front. */
export const inForeground = (): boolean => AppState.currentState !== 'background';

export function onForeground(listener: (front: boolean) => void): () => void {
  const subscription = AppState.addEventListener('change', (state) => listener(state !== 'background'));
  return () => subscription.remove();
}
