/*
 * Draws a channel's badge and name as one pressable that opens the room by its id, with the
 * channel resolved by the caller.
 */
import { Pressable, Text } from 'react-native';
import type { AppContext } from '../../app/context';
import { ChanBadge } from '../../ui/ChanBadge';
import { fontOf } from '../../ui/font';
import { styles, useStyles } from '../../ui/theme';
import type { PostChannel } from '../services/usePostChannel';

interface Props {
  app: AppContext;
  channel: PostChannel;
  /** The size of the badge. */
  size: number;
}

/** A link to the channel that a post was published as. */
export function ChannelLink({ app: { session, nav }, channel: { id, name, avatar }, size }: Props) {
  const s = useStyles(makeStyles);
  return (
    <Pressable role="button" aria-label={`Abrir #${name}`} onPress={() => nav.openRoom(id)} style={s.link}>
      <ChanBadge name={name} avatar={avatar} session={session} size={size} />
      <Text numberOfLines={1} style={s.name}>
        {name}
      </Text>
    </Pressable>
  );
}

/**
 * `alignSelf` keeps the pressable no wider than its content, so the empty space beside it doesn't
 * react. `maxWidth` and `flexShrink` make a long name shrink and be cut instead of overflowing.
 */
const makeStyles = styles((t, look) => ({
  link: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start', gap: 5, maxWidth: '100%' },
  name: fontOf(t, look)(12.5, { flexShrink: 1, fontFamily: t.mono, color: t.mf }),
}));
