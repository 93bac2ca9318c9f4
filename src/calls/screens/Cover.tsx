import { StatusBar } from 'expo-status-bar';
import { type ReactNode, useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Layer } from '../../ui/Layer';
import { hideScreen } from '../../ui/screenHidden';
import { useBack } from '../../ui/useBack';
import { CALL } from './palette';

interface Props {
  label: string;
  onBack(): void;
  /** Uses the full width of a wide window instead of the app's column. */
  wide?: boolean;
  children: ReactNode;
}

/** A call's dark screen over the whole app, which stays as it is beneath. */
export function Cover({ label, onBack, wide, children }: Props) {
  const { top, bottom } = useSafeAreaInsets();
  useBack(onBack);
  useEffect(hideScreen, []);
  return (
    <Layer label={label}>
      <StatusBar style="light" />
      <View style={[s.window, { paddingTop: top, paddingBottom: bottom }]}>
        <View style={[s.column, !wide && s.narrow]}>{children}</View>
      </View>
    </Layer>
  );
}

const s = StyleSheet.create({
  window: { flex: 1, backgroundColor: CALL.bg },
  column: { flex: 1, alignSelf: 'center', width: '100%' },
  narrow: { maxWidth: 760 },
});
