/*
 * Places a line of a direct conversation: system lines as a pill, the user's own messages on the
 * right and the other person's on the left. Below the bubble come its reactions and threads, then
 * the sent line and the read mark where the row asks for them.
 */
import { View } from 'react-native';
import { styles, useStyles } from '../../../ui/theme';
import type { RowProps } from '../../rowContext';
import { isSys } from '../../timelineRows';
import { Bubble } from './Bubble';
import { cardOf } from './lineCards';
import { Marks } from './Marks';
import { Notice } from './Notice';
import { ReadMarkLine } from './ReadMarkLine';
import { Sent } from './Sent';
import { SysPill } from './SysPill';

/** A line of a direct conversation. */
export function DmBubble({ c, row }: RowProps) {
  const s = useStyles(makeStyles);
  const { line, starts, ends, readMark } = row;
  if (isSys(line)) {
    return (
      <Notice c={c} row={row}>
        <SysPill l={line} />
      </Notice>
    );
  }
  const mine = line.sender === c.me;
  return (
    <View style={[s.row, starts && s.first, line.pending && s.pending]}>
      <View style={[s.message, mine && s.mine, cardOf(line) && s.card]}>
        <Bubble c={c} row={row} mine={mine} />
        <Marks c={c} row={row} />
        {ends && <Sent row={row} />}
        {readMark && <ReadMarkLine mark={readMark} dm />}
      </View>
    </View>
  );
}

/**
 * Later styles win, so a card replaces the limit of 78% with its own width. A row 400 wide leaves
 * 376 inside its padding, which makes the card about 323; from 489 inside, the cap of 420 takes
 * over.
 */
const makeStyles = styles(() => ({
  row: { paddingHorizontal: 12, paddingTop: 3 },
  first: { paddingTop: 8 },
  pending: { opacity: 0.6 },
  message: { alignSelf: 'flex-start', alignItems: 'flex-start', gap: 3, maxWidth: '78%' },
  card: { width: '86%', maxWidth: 420 },
  mine: { alignSelf: 'flex-end', alignItems: 'flex-end' },
}));
