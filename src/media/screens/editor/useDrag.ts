import { useRef } from 'react';
import { type GestureResponderEvent, Platform, type ViewProps, type ViewStyle } from 'react-native';

/** A drag in progress; distances count from where it began. */
export interface Drag {
  move(dx: number, dy: number): void;
  /** The finger was lifted, or its touch cancelled. */
  end(): void;
}

/**
 * The props of a view that follows one finger or the mouse, also beyond its edges. `start` gets the place inside the
 * view, whose children must take no touches.
 */
export function useDrag(start: (x: number, y: number) => Drag | undefined): ViewProps {
  const held = useRef<{ drag?: Drag; finger: unknown; x: number; y: number }>(undefined);
  const end = () => {
    held.current?.drag?.end();
    held.current = undefined;
  };
  return {
    onStartShouldSetResponder: () => true,
    onResponderTerminationRequest: () => false,
    onResponderGrant({ nativeEvent: { identifier, locationX, locationY, pageX, pageY } }: GestureResponderEvent) {
      held.current = { drag: start(locationX, locationY), finger: identifier, x: pageX, y: pageY };
      // Keeps a list around the view from scrolling, on Android.
      return true;
    },
    onResponderMove({ nativeEvent: { identifier, pageX, pageY } }: GestureResponderEvent) {
      const { drag, finger, x = 0, y = 0 } = held.current ?? {};
      if (identifier === finger) drag?.move(pageX - x, pageY - y);
    },
    // Else a browser clicks what has come to lie under the finger by then.
    onTouchEnd: (event) => event.cancelable && event.preventDefault(),
    onResponderRelease: end,
    onResponderTerminate: end,
  };
}

/** The style of a view that can be dragged: a browser neither scrolls nor selects text from there. */
export const dragged = (cursor: string) =>
  Platform.OS === 'web' && ({ touchAction: 'none', userSelect: 'none', cursor } as ViewStyle);

const ARROWS = new Map([
  ['ArrowLeft', [-1, 0]],
  ['ArrowRight', [1, 0]],
  ['ArrowUp', [0, -1]],
  ['ArrowDown', [0, 1]],
]);

/** The props of a view that takes the arrow keys: one step each, ten with Shift. */
export const onArrows = (step: (dx: number, dy: number) => void): object =>
  Platform.OS === 'web'
    ? {
        tabIndex: 0,
        onKeyDown(event: KeyboardEvent) {
          const [dx = 0, dy = 0] = ARROWS.get(event.key) ?? [];
          if (!dx && !dy) return;
          event.preventDefault();
          const far = event.shiftKey ? 10 : 1;
          step(dx * far, dy * far);
        },
      }
    : {};
