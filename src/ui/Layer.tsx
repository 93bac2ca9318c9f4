import { type ReactNode, useEffect, useState } from 'react';
import { KeyboardAvoidingView, Modal, Platform } from 'react-native';
import { cell } from '../base/cell';
import { Shakeable } from '../platform/views/Shakeable';
import { goBack } from './useBack';
import { useCell } from './useCell';

interface Props {
  /** What a screen reader calls it. */
  label: string;
  children: ReactNode;
}

/** A modal dialog, open for as long as it is drawn. The caller registers what closes it with `useBack`. */
export function Layer({ label, children }: Props) {
  const covered = useCovered();
  const drawOver = useCell(overAll);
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
        <Shakeable>{children}</Shakeable>
        {!covered && drawOver?.(true)}
      </KeyboardAvoidingView>
    </Modal>
  );
}

/** The open layers, the topmost last. */
const layers = cell<readonly symbol[]>([]);

export const useIsLayerOpen = (): boolean => useCell(layers).length > 0;

/**
 * Draws what no layer may cover, such as a toast. Nothing can stand over a modal, so the topmost one draws it inside.
 */
export const overAll = cell<((inLayer: boolean) => ReactNode) | null>(null);

/** Registers the caller's layer, and tells whether another one lies over it. */
function useCovered(): boolean {
  const [own] = useState(() => Symbol());
  useEffect(() => {
    layers.set([...layers.get(), own]);
    return () => layers.set(layers.get().filter((layer) => layer !== own));
  }, [own]);
  const open = useCell(layers);
  return open.includes(own) && open.at(-1) !== own;
}
