import { type ReactNode, useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { inForeground, onForeground } from '../platform/foreground';
import { overAll, useIsLayerOpen } from './Layer';
import { useTheme } from './theme';
import { useCell } from './useCell';

const TOAST_MS = 4000;

/** Shows something above everything else for `ms`, or until the returned function or the next call ends it. */
export function showOverAll(draw: (inLayer: boolean) => ReactNode, ms: number): () => void {
  const hide = () => {
    clearTimeout(timer);
    if (overAll.get() === draw) overAll.set(null);
  };
  const timer = setTimeout(hide, ms);
  overAll.set(draw);
  return hide;
}

/** Toast host, mounted once: shows each new record's text for a moment, over the screen or the topmost layer. */
export function Toast({ told }: { told: { text: string } | null }) {
  useEffect(() => {
    if (!told) return;
    let hide = () => {};
    const show = (isSeen: boolean) => {
      if (!isSeen) return;
      stop();
      hide = showOverAll((inLayer) => <Pill text={told.text} inLayer={inLayer} />, TOAST_MS);
    };
    // In the background nobody would see the toast: it waits for the app to return to the foreground.
    const stop = onForeground(show);
    show(inForeground());
    return () => {
      stop();
      hide();
    };
  }, [told]);
  const draw = useCell(overAll);
  return !useIsLayerOpen() && draw?.(false);
}

function Pill({ text, inLayer }: { text: string; inLayer: boolean }) {
  const { top } = useSafeAreaInsets();
  return (
    <View style={[s.place, { top: 12 + (inLayer ? top : 0) }]}>
      <Text role="status" accessibilityLiveRegion="polite" style={[s.pill, { fontFamily: useTheme().font }]}>
        {text}
      </Text>
    </View>
  );
}

const s = StyleSheet.create({
  place: { position: 'absolute', left: 16, right: 16, zIndex: 1, alignItems: 'center', pointerEvents: 'none' },
  pill: {
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderRadius: 20,
    fontSize: 14,
    textAlign: 'center',
    color: '#f2efec',
    backgroundColor: '#141312eb',
    boxShadow: '0 0 0 1px #ffffff26',
  },
});
