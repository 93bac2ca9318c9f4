/*
 * Lets the user pick a text and a background colour from one palette, with a tab that decides
 * which of the two a tap changes. The colours belong to the parent: a choice goes out through
 * `onChange`, and the new props update the palette and the sample. Only the open tab is state of
 * the card itself. The same card is returned bare or, when it can be closed, inside a floating
 * scroll view.
 */
import { useState } from 'react';
import { Platform, Pressable, ScrollView, Text, View } from 'react-native';
import { IRC_COLORS, ircColorName } from '../text/ircColors';
import { formatStyle } from './Fmt';
import { IconBtn } from './IconBtn';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  /** Numbers of the palette; null for the usual colour. */
  fg: number | null;
  /**
   * Null means no background. Zero is a colour of the palette, so tests must compare with null
   * rather than for truth.
   */
  bg: number | null;
  /**
   * Receives both colours, the unchanged one included, so the parent can replace its pair at once.
   */
  onChange(fg: number | null, bg: number | null): void;
  /** With it the card floats over the content. */
  onClose?(): void;
}

/** Chooses the colours that messages are written in. */
export function ColorCard({ fg, bg, onChange, onClose }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const [tab, setTab] = useState<'fg' | 'bg'>('fg');
  // The colour that the open tab edits. While it is null no swatch is checked, and the palette's
  // tab stop in browsers falls to number 0, so the keyboard can still enter.
  const value = { fg, bg }[tab];
  // Changes one side and passes the other on as it is. With fg 4 and bg null, picking 7 on the
  // 'bg' tab calls `onChange(4, 7)`; the clear button sends null the same way and leaves the other
  // colour alone.
  const pick = (color: number | null) => (tab === 'fg' ? onChange(color, bg) : onChange(fg, color));
  const card = (
    <View role="group" aria-label="Cor da escrita" style={s.card}>
      <View style={s.line}>
        <View role="tablist" style={s.tabs}>
          {(['fg', 'bg'] as const).map((key) => (
            <Pressable
              key={key}
              role="tab"
              aria-selected={key === tab}
              onPress={() => setTab(key)}
              style={[s.tab, key === tab && s.tabOn]}
            >
              <Text style={[s.label, key === tab && s.labelOn]}>{key === 'fg' ? 'Texto' : 'Fundo'}</Text>
            </Pressable>
          ))}
        </View>
        {onClose && <IconBtn n="x" label="Fechar" onPress={onClose} />}
      </View>
      <View role="radiogroup" aria-label={tab === 'fg' ? 'Texto' : 'Fundo'} style={s.palette}>
        {IRC_COLORS.map((color, number) => (
          <Pressable
            // biome-ignore lint/suspicious/noArrayIndexKey: the number is the colour's identity
            key={number}
            role="radio"
            aria-checked={number === value}
            aria-label={ircColorName(number)}
            // Roving tabindex. Only for browsers: with -1, Android no longer takes the view for clickable.
            tabIndex={number === (value ?? 0) || Platform.OS !== 'web' ? 0 : -1}
            onPress={() => pick(number)}
            style={s.cell}
          >
            <View style={[s.swatch, { backgroundColor: color }, number === value && s.chosen]} />
          </Pressable>
        ))}
      </View>
      <View style={s.line}>
        <Pressable role="button" onPress={() => pick(null)} style={[s.clear, value === null && s.clearOn]}>
          <Text style={s.label}>{tab === 'fg' ? 'Sem cor de texto' : 'Sem fundo'}</Text>
        </Pressable>
        <Text
          numberOfLines={1}
          style={[s.sample, formatStyle({ text: '', fg: fg ?? undefined, bg: bg ?? undefined }, t)]}
        >
          Texto de exemplo
        </Text>
      </View>
    </View>
  );
  if (!onClose) return card;
  // With 'handled', a tap on a swatch works at once while the keyboard is open. By default the
  // first tap would only close the keyboard.
  return (
    <ScrollView keyboardShouldPersistTaps="handled" style={s.floating} contentContainerStyle={s.inside}>
      {card}
    </ScrollView>
  );
}

/**
 * The palette has 12 cells to a row: at its full width of 480 a cell is 40 wide, and its padding
 * leaves 36 for the swatch. The radius of a tab is 2 less than that of the bar around it, and
 * `Math.max` keeps it from going negative in a theme with square corners.
 */
const makeStyles = styles((t) => ({
  card: { gap: 10 },
  floating: {
    marginHorizontal: 10,
    marginBottom: 8,
    borderRadius: t.radius,
    backgroundColor: t.card,
    boxShadow: '0 6px 24px #00000033',
  },
  inside: { padding: 12 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  tabs: { flex: 1, flexDirection: 'row', padding: 3, borderRadius: t.radiusSm, backgroundColor: t.sec },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: t.controlSm,
    borderRadius: Math.max(0, t.radiusSm - 2),
  },
  tabOn: { backgroundColor: t.pr },
  label: { fontFamily: t.font, fontSize: 13, fontWeight: '600', color: t.fg },
  labelOn: { color: t.onPr },
  palette: { flexDirection: 'row', flexWrap: 'wrap', maxWidth: 480 },
  // Cuts off the larger area that a browser gives to touches: it would cover the neighbours.
  cell: { width: `${100 / 12}%`, aspectRatio: 1, padding: 2, borderRadius: 99, overflow: 'hidden' },
  swatch: { flex: 1, borderWidth: 1, borderColor: t.bd, borderRadius: 99 },
  chosen: { borderWidth: 3, borderColor: t.pr },
  clear: {
    justifyContent: 'center',
    minHeight: t.controlSm,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
  },
  clearOn: { borderColor: t.pr },
  sample: {
    flexShrink: 1,
    paddingHorizontal: 8,
    paddingVertical: 4,
    fontFamily: t.font,
    fontSize: t.textSize,
    color: t.fg,
  },
}));
