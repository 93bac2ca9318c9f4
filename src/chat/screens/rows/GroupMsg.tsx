/*
 * Places a line of a group. Messages of others stand on the left beside a column for the picture,
 * with name and time above the first of a run; the user's own stand on the right with neither.
 * Both share the bubble, the marks below it and the read mark, while the sent line follows the
 * user's own messages alone.
 */
import { Text, View } from 'react-native';
import { hhmm } from '../../../base/dates';
import { Avatar } from '../../../ui/Avatar';
import { nickInk } from '../../../ui/ink';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { RowProps } from '../../rowContext';
import { isSys } from '../../timelineRows';
import { Bubble } from './Bubble';
import { cardOf } from './lineCards';
import { Marks } from './Marks';
import { Notice } from './Notice';
import { ReadMarkLine } from './ReadMarkLine';
import { Sent } from './Sent';
import { SysPill } from './SysPill';

/** A line of a group. */
export function GroupMsg({ c, row }: RowProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { line, starts, ends, readMark } = row;
  const { sender, senderName, ts, pending } = line;
  if (isSys(line)) {
    return (
      <Notice c={c} row={row}>
        <SysPill l={line} />
      </Notice>
    );
  }
  const mine = sender === c.me;
  // The picture's column is drawn for others even when it is empty, so that later bubbles line up
  // under the first. `besideAvatar` is passed for own messages too, but the bubble ignores it
  // there.
  return (
    <View style={[s.row, starts && s.first, mine && s.right, pending && s.pending]}>
      {!mine && <View style={s.face}>{starts && <Avatar id={sender} name={senderName} size={28} />}</View>}
      <View style={[s.message, mine && s.mine, cardOf(line) && s.card]}>
        {!mine && starts && (
          <Text style={[s.name, { color: nickInk(sender, t) }]}>
            {senderName} <Text style={s.time}>{hhmm(ts)}</Text>
          </Text>
        )}
        <Bubble c={c} row={row} mine={mine} besideAvatar />
        <Marks c={c} row={row} />
        {mine && ends && <Sent row={row} />}
        {readMark && <ReadMarkLine mark={readMark} dm={false} />}
      </View>
    </View>
  );
}

/**
 * A card takes 80% of the row within its limits: a row 400 wide leaves 376 inside the padding and
 * gives 301, while one 600 wide would give 461 and is cut to 420.
 */
const makeStyles = styles((t) => ({
  row: { flexDirection: 'row', gap: 8, paddingHorizontal: 12, paddingTop: 3 },
  first: { paddingTop: 12 },
  right: { justifyContent: 'flex-end' },
  pending: { opacity: 0.6 },
  face: { width: 28 },
  message: { flexShrink: 1, alignItems: 'flex-start', gap: 3, maxWidth: '80%' },
  card: { width: '80%', minWidth: 240, maxWidth: 420 },
  mine: { alignItems: 'flex-end' },
  name: { fontFamily: t.font, fontSize: 12, fontWeight: '700' },
  time: { fontWeight: '400', color: t.mf },
}));
