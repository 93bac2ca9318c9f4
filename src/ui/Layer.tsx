import { type ReactNode, useEffect, useState } from 'react';
import { KeyboardAvoidingView, Modal, Platform } from 'react-native';
import { cell } from '../base/cell';
import { Shaken } from '../platform/Shaken';
import { goBack } from './useBack';
import { useCell } from './useCell';

interface Props {
  /** What a screen reader calls it. */
  label: string;
  children: ReactNode;
}

/** A dialog over everything else, for as long as it is drawn. What closes it registers with `useBack`. */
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
        <Shaken>{children}</Shaken>
        {!covered && drawOver?.(true)}
      </KeyboardAvoidingView>
    </Modal>
  );
}

/** The open layers, the topmost last. */
const layers = cell<readonly symbol[]>([]);

export const useIsLayerOpen = (): boolean => useCell(layers).length > 0;

/** Draws what no layer may cover. Nothing stands over a dialog, so the topmost one takes it in. */
export const overAll = cell<((inLayer: boolean) => ReactNode) | null>(null);

/** Whether another layer lies over the caller's. */
function useCovered(): boolean {
  const [own] = useState(() => Symbol());
  useEffect(() => {
    layers.set([...layers.get(), own]);
    return () => layers.set(layers.get().filter((layer) => layer !== own));
  }, [own]);
  const open = useCell(layers);
  return open.includes(own) && open.at(-1) !== own;
}
