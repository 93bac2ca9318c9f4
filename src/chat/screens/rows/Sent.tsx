import { Text, View } from 'react-native';
import { hhmm } from '../../../base/dates';
import { styles, useStyles } from '../../../ui/theme';
import type { Row } from '../../timelineRows';
import { DeliveryTicks } from './DeliveryTicks';

/** Below a group of messages: when the last one was sent, and the delivery status of one's own. */
export function Sent({ row: { line, album = [line], delivery } }: { row: Row }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.line}>
      <Text style={s.time}>{hhmm(album.at(-1)!.ts)}</Text>
      <DeliveryTicks state={delivery} />
    </View>
  );
}

const makeStyles = styles((t) => ({
  line: { flexDirection: 'row', alignItems: 'center' },
  time: { fontFamily: t.font, fontSize: 11, color: t.mf },
}));
