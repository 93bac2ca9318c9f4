/*
 * Shows one tab per mode and reports a press through `onEscolhe`; the chosen mode itself belongs
 * to the parent. Layout events supply the row's width and the middle of each tab, and an effect
 * scrolls once both are known. A new `atual` picks another middle and so moves the row.
 */
import { useEffect, useRef, useState } from 'react';
import { Pressable, ScrollView, type ScrollViewInstance, StyleSheet } from 'react-native';
import { Words } from '../../../media/screens/Darkroom';
import { CRIAR_MODOS, type CriarModo } from '../../createModes';

/** The tabs of the modes; the row scrolls so that the current one is centred. */
export function SeletorModos({ atual, onEscolhe }: { atual: CriarModo; onEscolhe(modo: CriarModo): void }) {
  const row = useRef<ScrollViewInstance>(null);
  const [width, setWidth] = useState(0);
  // Filled tab by tab as layouts arrive. The updater form matters: several may report before the
  // next render, and each must add to the others' entries.
  const [middles, setMiddles] = useState<Partial<Record<CriarModo, number>>>({});
  const middle = middles[atual];
  // Zero or undefined means not measured yet. In a row 300 wide, a tab with its middle at 260
  // scrolls to 110; one at 100 would give -50 and is held at 0.
  useEffect(() => {
    if (width && middle) row.current?.scrollTo({ x: Math.max(0, middle - width / 2), animated: true });
  }, [width, middle]);

  return (
    <ScrollView
      ref={row}
      horizontal
      role="tablist"
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={s.row}
      contentContainerStyle={s.tabs}
    >
      {CRIAR_MODOS.map(({ k, label }) => (
        <Pressable
          key={k}
          role="tab"
          aria-label={label}
          aria-selected={k === atual}
          hitSlop={6}
          onPress={() => onEscolhe(k)}
          onLayout={({ nativeEvent: { layout } }) =>
            setMiddles((all) => ({ ...all, [k]: layout.x + layout.width / 2 }))
          }
          style={s.tab}
        >
          <Words numberOfLines={1} style={[s.label, k === atual && s.current]}>
            {label}
          </Words>
        </Pressable>
      ))}
    </ScrollView>
  );
}

const s = StyleSheet.create({
  row: {
    flexGrow: 0,
    flexShrink: 0,
    alignSelf: 'center',
    maxWidth: '100%',
    borderRadius: 22,
    backgroundColor: '#17181d',
  },
  tabs: { paddingHorizontal: 6 },
  tab: { justifyContent: 'center', minHeight: 44, paddingHorizontal: 8, borderRadius: 22, outlineOffset: -2 },
  label: { fontSize: 12.5, fontWeight: '600', letterSpacing: 0.3, color: 'rgba(255,255,255,.55)' },
  current: { fontWeight: '700', color: '#fff' },
});
