/*
 * Draws a panel over the screen inside a `Layer`, with a dimmed button behind it that calls
 * `onClose`. The parent owns `open`: while it is false nothing is rendered, so the children lose
 * their state when the sheet closes. From a window width of 700 on, the panel is a centred card
 * without the handle.
 */
import type { ReactNode } from 'react';
import { type DimensionValue, Pressable, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { SlideIn } from '../platform/views/SlideIn';
import { Layer } from './Layer';
import { styles, useStyles } from './theme';
import { useBack } from './useBack';

interface Props {
  open: boolean;
  onClose(): void;
  /** What a screen reader calls the sheet. */
  label: string;
  /**
   * Still capped by the styles: at 94% in a narrow window, at 760 for the card.
   */
  height?: DimensionValue;
  children: ReactNode;
}

/** A bottom sheet; in a wide window, a card in its middle. */
export function Sheet({ open, onClose, label, height = '82%', children }: Props) {
  const s = useStyles(makeStyles);
  const wide = useWindowDimensions().width >= 700;
  const { top, bottom } = useSafeAreaInsets();
  // Stands before the early return because hooks must run on every render; `open` tells it the
  // state instead.
  useBack(onClose, open);
  if (!open) return null;
  // The dimmed button comes after the panel in the tree and lies under it only through its
  // `zIndex` of -1. The narrow panel's bottom padding is at least 12: an inset of 34 gives 34, an
  // inset of 0 gives 12.
  return (
    <Layer label={label}>
      <View style={[s.screen, wide && s.wide, { paddingTop: top }]}>
        <SlideIn style={[s.panel, wide ? s.card : { paddingBottom: Math.max(bottom, 12) }, { height }]}>
          {!wide && <View style={s.handle} />}
          {children}
        </SlideIn>
        <Pressable role="button" aria-label="Fechar" onPress={onClose} style={s.dim} />
      </View>
    </Layer>
  );
}

const makeStyles = styles((t) => ({
  screen: { flex: 1, justifyContent: 'flex-end' },
  wide: { alignItems: 'center', justifyContent: 'center' },
  dim: { position: 'absolute', inset: 0, zIndex: -1, backgroundColor: '#00000088', boxShadow: 'none' },
  panel: {
    maxHeight: '94%',
    paddingTop: 8,
    borderTopLeftRadius: t.radius + 8,
    borderTopRightRadius: t.radius + 8,
    backgroundColor: t.card,
    overflow: 'hidden',
  },
  card: {
    flexShrink: 1,
    width: 520,
    maxHeight: 760,
    marginVertical: 12,
    paddingTop: 16,
    paddingBottom: 16,
    borderRadius: t.radius + 8,
  },
  handle: { alignSelf: 'center', width: 40, height: 4, marginBottom: 8, borderRadius: 2, backgroundColor: t.bd },
}));
