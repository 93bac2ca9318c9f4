/*
 * Draws a live as a dark panel of fixed height: its cover or an icon, and a foot with its state.
 * The call to watch or return is plain text without a handler of its own, so a press is left to
 * whatever surrounds the box.
 */
import { Image, Text, View } from 'react-native';
import type { ChatSession } from '../../session/ChatSession';
import { readableOn } from '../../themes/contrast';
import { Icon } from '../../ui/Icon';
import { styles, useStyles } from '../../ui/theme';
import type { SocialPost } from '../posts';
import { isOnAir, liveTag } from '../postView';
import { usePostMedia } from '../services/usePostMedia';

interface Props {
  session: ChatSession;
  post: SocialPost;
  /**
   * Handed in by the parent, so the tag is only as current as the last render.
   */
  now: number;
}

/** The cover of a live in a list, with its state. */
export function LiveBox({ session, post, now }: Props) {
  const s = useStyles(makeStyles);
  // Whoever broadcasts doesn't watch: it opens their camera and microphone.
  const isMine = post.author === session.userId;
  // The hook runs even without a cover, since hooks must keep their order; the icon shows until
  // there is an address.
  const cover = usePostMedia(session, post.live_opts?.cover, 640, 360);
  return (
    <View style={s.box}>
      {cover ? (
        <Image aria-label="Capa da live" source={{ uri: cover }} style={s.cover} />
      ) : (
        <Icon n="video" s={44} c="#ffffff55" />
      )}
      <View style={s.foot}>
        <Text style={[s.tag, isOnAir(post) && s.onAir]}>{liveTag(post, now)}</Text>
        {isOnAir(post) && <Text style={s.watch}>{isMine ? 'Voltar para a live' : 'Assistir'}</Text>}
      </View>
    </View>
  );
}

/**
 * The cover is positioned absolutely and never changes the height, and the foot comes later in the
 * tree, so it paints on top. Most colours are fixed for the dark panel; `onAir` follows the theme
 * and derives a readable text colour from it.
 */
const makeStyles = styles((t) => ({
  box: { alignItems: 'center', justifyContent: 'center', height: 220, backgroundColor: '#16181d' },
  cover: { position: 'absolute', width: '100%', height: '100%' },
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
