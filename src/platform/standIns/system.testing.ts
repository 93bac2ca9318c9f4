// A fake of React Native on Android. Its views are plain nodes of the test renderer, under their own names.
import { EventEmitter } from 'node:events';
import { createRequire } from 'node:module';
import {
  type ComponentType,
  createContext,
  createElement,
  Fragment,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useState,
} from 'react';
import { act, create, type ReactTestRenderer } from 'react-test-renderer';
import { beforeEach, onTestFinished, vi } from 'vitest';

/** Emits the back key ("hardwareBackPress") and deep links ("url"). */
export const system = Object.assign(new EventEmitter().setMaxListeners(0), {
  state: 'active',
  lessMotion: false,
  /** The native modules that only some builds have. */
  modules: {} as Record<string, object>,
  /** What the app has asked of the system and of other apps, in order. */
  asked: [] as string[],

  // Sets `state` before the event, so that a listener which reads `AppState.currentState` finds
  // the new one.
  become(state: 'active' | 'background'): void {
    system.state = state;
    system.emit('change', state);
  },
});

/**
 * Joins with spaces: `note('scroll to', 120)` adds `scroll to 120`. An array gets commas, so the
 * pattern `[0, 200]` is noted as `vibrate 0,200`.
 */
export const note = (...words: unknown[]): void => void system.asked.push(words.join(' '));

// Listeners stay, so a module that subscribes once, as it loads, still hears the events of later
// tests.
beforeEach(() => void Object.assign(system, { state: 'active', lessMotion: false, asked: [] }));

/**
 * One emitter serves all the modules below that take listeners, so only the names of the events
 * keep them apart.
 */
function addEventListener(event: string, listener: () => unknown) {
  system.on(event, listener);
  return { remove: () => system.off(event, listener) };
}

type Part = ReactElement | ComponentType | undefined;

interface ListProps {
  data?: unknown[];
  keyExtractor?(item: unknown, index: number): string;
  renderItem(row: { item: unknown; index: number }): ReactNode;
  ListHeaderComponent: Part;
  ListEmptyComponent: Part;
  ListFooterComponent: Part;
}

/**
 * An element passes as it is and a component is made into one; undefined stays, and React renders
 * nothing for it.
 */
const part = (given: Part) => (!given || isValidElement(given) ? given : createElement(given as ComponentType));

/**
 * Draws every row at once, so a test also finds those that a phone would leave out until they are
 * scrolled to. The props stay on the node, where a test can call its handlers. Missing data counts
 * as an empty list.
 */
const FlatList = (list: ListProps) =>
  createElement(
    'FlatList',
    list,
    part(list.ListHeaderComponent),
    list.data?.map((item, index) =>
      createElement(Fragment, { key: list.keyExtractor?.(item, index) ?? index }, list.renderItem({ item, index })),
    ),
    list.data?.length ? null : part(list.ListEmptyComponent),
    part(list.ListFooterComponent),
  );

/**
 * A function as child is called as not pressed, so the pressed look isn't rendered.
 */
const Pressable = ({ children, ...props }: { children: ReactNode | ((state: object) => ReactNode) }) =>
  createElement('Pressable', props, typeof children === 'function' ? children({ pressed: false }) : children);

/**
 * Maps each name to itself, since the test renderer takes a string as a node's type: `View Text`
 * gives `{ View: 'View', Text: 'Text' }`.
 */
const views = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, name]));

vi.mock('react-native', () => {
  // React Native for the web has the same animations, and under test each is at its end at once.
  const { Animated, Easing } = createRequire(import.meta.url)('react-native-web');
  return {
    ...views('View Text TextInput ScrollView ActivityIndicator KeyboardAvoidingView Modal RefreshControl'),
    FlatList,
    Pressable,
    Image: Object.assign((props: object) => createElement('Image', props), { getSize() {} }),
    Animated: { ...Animated, View: Animated.createAnimatedComponent('View') },
    Easing,
    // The function runs on the first render only, so the same value lasts through later ones.
    useAnimatedValue: (start: number) => useState(() => new Animated.Value(start))[0],
    StyleSheet: { create: (styles: object) => styles, absoluteFill: { position: 'absolute', inset: 0 } },
    Platform: { OS: 'android' },
    PixelRatio: { get: () => 3 },
    useColorScheme: () => 'dark',
    useWindowDimensions: () => ({ width: 390, height: 800, scale: 3, fontScale: 1 }),
    AccessibilityInfo: {
      addEventListener,
      announceForAccessibility: (text: string) => note('say', text),
      isReduceMotionEnabled: async () => system.lessMotion,
    },
    AppState: {
      addEventListener,
      // A getter, since `become` changes the state later: a plain property would keep the value
      // from when the mock was made.
      get currentState() {
        return system.state;
      },
    },
    BackHandler: { addEventListener },
    Keyboard: { dismiss() {}, addListener: addEventListener },
    Linking: {
      addEventListener,
      getInitialURL: async () => null,
      openURL: async (address: string) => note('open', address),
      openSettings: async () => note('settings'),
    },
    Share: { share: async ({ message }: { message: string }) => note('share', message) },
    Vibration: {
      vibrate: (pattern: number[], again = false) => note(again ? 'vibrate again' : 'vibrate', pattern),
      cancel: () => note('vibrate no more'),
    },
    NativeModules: system.modules,
    TurboModuleRegistry: { get: (name: string) => system.modules[name] ?? null },
  };
});

// The `Text` of a drawing gets the same node type as React Native's, so a search for `Text` finds
// both.
vi.mock('react-native-svg', () =>
  views('Circle Defs Ellipse Line LinearGradient Path Pattern RadialGradient Rect Stop Svg Text'),
);

vi.mock('react-native-safe-area-context', () => {
  // One object for the context and the hook, so the insets agree and stay the same reference
  // between renders.
  const insets = { top: 24, right: 0, bottom: 16, left: 0 };
  return { SafeAreaProvider: 'View', SafeAreaInsetsContext: createContext(insets), useSafeAreaInsets: () => insets };
});

/** What the app uses of refs to native views. */
const handle = ({ props }: ReactElement) => ({
  props,
  ...Object.fromEntries(['focus', 'blur', 'measure', 'scrollTo'].map((name) => [name, () => {}])),
  // Unlike the empty methods above, these two leave a trace: an offset of 0 adds `scroll to 0`.
  scrollToOffset: ({ offset }: { offset: number }) => note('scroll to', offset),
  scrollToIndex: ({ index }: { index: number }) => note('scroll to row', index),
});

/** As `act`, which React allows only while it is told that a test runs. */
export async function settle(change: () => unknown = () => {}): Promise<void> {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  try {
    // The async callback makes `act` flush the effects and promises that follow at once. `void`
    // drops what `change` returns, so a promise from it isn't waited for, and longer work needs
    // another `settle`.
    await act(async () => void change());
  } finally {
    // In `finally`, so that a failing `change` doesn't leave the flag on for updates outside
    // `act`.
    vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false);
  }
}

/** Renders an element until the test ends. */
export async function draw(element: ReactElement): Promise<ReactTestRenderer> {
  let screen!: ReactTestRenderer;
  // Created inside `settle`, so the first effects have run when `draw` returns.
  await settle(() => (screen = create(element, { createNodeMock: handle })));
  // Unmounting goes through `settle` as well, so that the cleanups run before the test is over.
  onTestFinished(() => settle(screen.unmount));
  return screen;
}
