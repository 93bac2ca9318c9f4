// What the card of an event and its screen both show.
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { Avatar } from '../../../ui/Avatar';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { Link } from '../../../ui/Link';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { type Attendance, type ChannelEvent, eventWhenLong } from '../../events';

/** When and where; `online` is the text for an online event without a link. */
export function EventFacts({ ev, online }: { ev: ChannelEvent; online: string }) {
  // The place is shown whenever it is set, whatever the mode, but a link appears only for an
  // online event. The link is trimmed for opening and shown as it was written.
  const { starts, ends, mode, place, link } = ev;
  return (
    <View style={useStyles(makeStyles).list}>
      <Info icon="clock">{eventWhenLong(starts, ends)}</Info>
      {!!place && <Info icon="mapPin">{place}</Info>}
      {mode === 'online' && <Info icon="video">{link ? <Link url={link.trim()}>{link}</Link> : online}</Info>}
    </View>
  );
}

/**
 * The children sit inside a single Text that takes the rest of the row, so a long place wraps
 * beside the icon instead of pushing past the edge.
 */
function Info({ icon, children }: { icon: IconName; children: ReactNode }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={s.row}>
      <Icon n={icon} s={16} c={t.mf} />
      <Text style={s.text}>{children}</Text>
    </View>
  );
}

/**
 * The own entry is found by id, not by name: of two people called Ana, only the user's own gets
 * the bold name and the suffix. The ids are also the keys, so a person must appear only once in
 * the list.
 */
export function GoingList({ going, me, size }: Pick<Attendance, 'going'> & { me: string; size: number }) {
  const s = useStyles(makeStyles);
  return (
    <View role="list" style={s.people}>
      {going.map(({ id, name }) => (
        <View key={id} role="listitem" style={s.row}>
          <Avatar id={id} name={name} size={size} />
          <Text numberOfLines={1} style={[s.name, id === me && s.me]}>
            {name}
            {id === me && ' (você)'}
          </Text>
        </View>
      ))}
    </View>
  );
}

/**
 * The row style serves both the facts and the people, so a change to it shows in both.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    list: { gap: 6 },
    people: { gap: 10 },
    row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    text: f(14, { flex: 1, minWidth: 0 }),
    name: f(15, { flex: 1, fontWeight: '500' }),
    me: { fontWeight: '700' },
  };
});
