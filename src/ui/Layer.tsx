import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { KeyboardAvoidingView, Modal, Platform } from 'react-native';
import { goBack } from './useBack';

interface Props {
  /** What a screen reader calls it. */
  label: string;
  children: ReactNode;
}

/** A dialog over everything else, for as long as it is drawn. What closes it registers with `useBack`. */
export function Layer({ label, children }: Props) {
  const covered = useCovered();
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      aria-label={label}
      aria-hidden={covered}
      animationType={Platform.OS === 'web' ? 'none' : 'fade'}
      // In a browser `useBack` hears the Escape key itself.
      onRequestClose={Platform.OS === 'web' ? undefined : () => void goBack()}
    >
      <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
        {children}
      </KeyboardAvoidingView>
    </Modal>
  );
}

/** The open layers, the topmost last. */
let layers: readonly symbol[] = [];
const listeners = new Set<() => void>();

function setLayers(next: readonly symbol[]): void {
  layers = next;
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Whether another layer lies over the caller's. */
function useCovered(): boolean {
  const [own] = useState(() => Symbol());
  useEffect(() => {
    setLayers([...layers, own]);
    return () => setLayers(layers.filter((layer) => layer !== own));
  }, [own]);
  return useSyncExternalStore(subscribe, () => layers.includes(own) && layers.at(-1) !== own);
}
