/*
 * Shows one post as a square: its first picture, a live's cover, or else its words. A mark in the
 * corner tells lives and videos from photos. Pressing it is left to the parent.
 */
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { fontOf } from '../../ui/font';
import { Icon } from '../../ui/Icon';
import { OpaqueImage } from '../../ui/OpaqueImage';
import { styles, useStyles } from '../../ui/theme';
import type { SocialPost } from '../posts';
import { contentWord, isVideo, mediaOf } from '../postView';
import { usePostMedia } from '../services/usePostMedia';

/**
 * The width and height asked for the picture. The tile's real size comes from its column, not from
 * here.
 */
const SIDE = 130;

/** A post in a grid of three columns. */
export function Tile({ app, post, onPress }: { app: AppContext; post: SocialPost; onPress(): void }) {
  const s = useStyles(makeStyles);
  // Undefined for a post without attachments; further ones aren't shown.
  const [first] = mediaOf(post);
  const isFilm = !!first && isVideo(first);
  const isLive = post.kind === 'live';
  // Drawn for a live or a post without attachments, and only while there is no picture. A photo
  // without its `uri` yet leaves a plain square.
  const text = post.body || contentWord(post);
  // A video asks for no picture, so its tile has just the play mark. A live's cover counts only
  // when there is no attachment.
  const uri = usePostMedia(app.session, isFilm ? undefined : (first?.media ?? post.live_opts?.cover), SIDE, SIDE);
  return (
    <Pressable role="button" aria-label={isLive ? `Live: ${post.body}` : text} onPress={onPress} style={s.tile}>
      {uri && <OpaqueImage aria-hidden source={{ uri }} style={s.picture} />}
      {!uri && (isLive || !first) && (
        <Text numberOfLines={3} style={s.words}>
          {text}
        </Text>
      )}
      {(isLive || isFilm) && (
        <View style={s.mark}>
          <Icon n={isLive ? 'tv' : 'play'} s={14} />
        </View>
      )}
    </Pressable>
  );
}

/**
 * The border has the card's colour and so looks like a gap. A real gap would push the third column
 * off the row, since three thirds already fill it.
 */
const makeStyles = styles((t, look) => ({
  tile: {
    justifyContent: 'center',
    width: `${100 / 3}%`,
    aspectRatio: 1,
    borderWidth: 1,
    borderColor: t.card,
    backgroundColor: t.sec,
  },
  picture: { position: 'absolute', width: '100%', height: '100%' },
  words: fontOf(t, look)(12.5, { paddingHorizontal: 8, fontWeight: '600', textAlign: 'center' }),
  mark: { position: 'absolute', top: 6, right: 6, padding: 5, borderRadius: 99, backgroundColor: 'rgba(0,0,0,0.55)' },
}));
