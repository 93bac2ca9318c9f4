import { AppState } from 'react-native';

/** Whether the app is in the foreground; an unknown state counts as that. */
export const inForeground = (): boolean => AppState.currentState !== 'background';

export function onForeground(listener: (front: boolean) => void): () => void {
  const subscription = AppState.addEventListener('change', (state) => listener(state !== 'background'));
  return () => subscription.remove();
}
