/*
 * Draws the content of a row that stands in a bubble. An album goes straight to the photo grid;
 * any other line becomes a pressable holding its reply quote above its body.
 */
import { bubbleR } from '../../../themes/themeMetrics';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { RowProps } from '../../rowContext';
import { Body } from './Body';
import { LinePress } from './LinePress';
import { cardOf } from './lineCards';
import { PhotoGrid } from './PhotoGrid';
import { ReplyQuote } from './ReplyQuote';

interface Props extends RowProps {
  mine: boolean;
  /** The corner next to an avatar is the small one. */
  besideAvatar?: boolean;
}

/** A message in a bubble; pictures, files and cards have none. */
export function Bubble({ c, row: { line: l, album }, mine, besideAvatar }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // An album skips the pressable below, so presses on its photos are left to the grid.
  if (album) return <PhotoGrid c={c} photos={album} />;
  // Gives a style, or a falsy value when the line needs a bubble. A style found here replaces the
  // whole bubble list, so the mention border isn't drawn on cards or media. Removed media gets an
  // ordinary bubble.
  const alone = cardOf(l) ? s.card : l.media && !l.removed && s.media;
  const others = besideAvatar ? s.besideAvatar : s.others;
  return (
    <LinePress c={c} l={l} style={alone || [s.bubble, mine ? s.mine : others, l.mention && s.mention]}>
      <ReplyQuote c={c} l={l} mine={mine && !alone} />
      <Body c={c} l={l} mine={mine} color={mine ? t.onPr : t.fg} lineHeight={20} />
    </LinePress>
  );
}

const makeStyles = styles((t) => {
  const corner = bubbleR(t);
  // The small corner is never rounder than the rest: a corner of 18 gives 6, a corner of 4 gives
  // 4.
  const tail = Math.min(6, corner);
  const others = { borderWidth: 1, borderColor: t.bd, backgroundColor: t.card };
  return {
    card: { alignSelf: 'stretch' },
    media: { maxWidth: '100%' },
    bubble: { maxWidth: '100%', paddingHorizontal: 13, paddingVertical: 8, borderRadius: corner },
    mine: { borderBottomRightRadius: tail, backgroundColor: t.pr },
    others: { ...others, borderBottomLeftRadius: tail },
    besideAvatar: { ...others, borderTopLeftRadius: tail },
    mention: { borderWidth: 1.5, borderColor: t.wa },
  };
});
