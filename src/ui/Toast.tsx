import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { overAll, useIsLayerOpen } from './Layer';
import { useTheme } from './theme';
import { useCell } from './useCell';

const TOAST_MS = 4000;

/** Shows each new record's text for a moment, over the screen or over the topmost layer. It stands once in the app. */
export function Toast({ told }: { told: { text: string } | null }) {
  useEffect(() => {
    if (!told) return;
    overAll.set((inLayer) => <Pill text={told.text} inLayer={inLayer} />);
    const timer = setTimeout(() => overAll.set(null), TOAST_MS);
    return () => {
      clearTimeout(timer);
      overAll.set(null);
    };
  }, [told]);
  const draw = useCell(overAll);
  return !useIsLayerOpen() && draw?.(false);
}

function Pill({ text, inLayer }: { text: string; inLayer: boolean }) {
  const { top } = useSafeAreaInsets();
  return (
    <View style={[s.place, { top: 12 + (inLayer ? top : 0) }]}>
      <Text role="status" aria-live="polite" style={[s.pill, { fontFamily: useTheme().font }]}>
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
