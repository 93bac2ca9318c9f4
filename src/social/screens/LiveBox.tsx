import { Text, View } from 'react-native';
import { readableOn } from '../../themes/contrast';
import { Icon } from '../../ui/Icon';
import { styles, useStyles } from '../../ui/theme';
import type { SocialPost } from '../posts';
import { isOnAir, liveTag } from '../postView';

/** The picture of a live in a list, with its state in place of a preview. */
export function LiveBox({ post, now }: { post: SocialPost; now: number }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.box}>
      <Icon n="video" s={44} c="#ffffff55" />
      <View style={s.foot}>
        <Text style={[s.tag, isOnAir(post) && s.onAir]}>{liveTag(post, now)}</Text>
        {isOnAir(post) && <Text style={s.watch}>Assistir</Text>}
      </View>
    </View>
  );
}

const makeStyles = styles((t) => ({
  box: { alignItems: 'center', justifyContent: 'center', height: 220, backgroundColor: '#16181d' },
  foot: {
    position: 'absolute',
    right: 16,
    bottom: 14,
    left: 16,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  tag: {
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: 6,
    overflow: 'hidden',
    fontFamily: t.font,
    fontSize: 11,
    fontWeight: '800',
    letterSpacing: 0.6,
    color: '#fff',
    backgroundColor: '#3a3a3a',
  },
  onAir: { color: readableOn(t.de), backgroundColor: t.de },
  watch: {
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderRadius: 99,
    overflow: 'hidden',
    fontFamily: t.font,
    fontSize: 13.5,
    fontWeight: '700',
    color: '#16181d',
    backgroundColor: '#fff',
  },
}));
