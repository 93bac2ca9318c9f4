/*
 * Shows the attachments of a post as a single square. `Media` takes the first that `mediaOf`
 * returns and counts the others; `MediaBox` turns one attachment into a thumbnail or, for a video,
 * a play sign on a dark ground. `MediaBox` needs no post, so it also serves a caller that has just
 * an attachment.
 */
import { Text, View } from 'react-native';
import type { ChatSession } from '../../session/ChatSession';
import { Icon } from '../../ui/Icon';
import { OpaqueImage } from '../../ui/OpaqueImage';
import { styles, useStyles } from '../../ui/theme';
import type { Attachment, SocialPost } from '../posts';
import { isVideo, mediaOf } from '../postView';
import { usePostMedia } from '../services/usePostMedia';

export const PHOTO = 'Foto da publicação';
/**
 * The width and height requested for the thumbnail; the size on screen comes from the styles.
 */
const SIDE = 720;
/** In a wide window a square would be higher than the screen. */
export const TALLEST = 560;

/** The first picture of a post, and how many more it has. */
export function Media({ session, post }: { session: ChatSession; post: SocialPost }) {
  const s = useStyles(makeStyles);
  // With three attachments the first is drawn and the label reads "+2"; with one there is no
  // label.
  const [first, ...further] = mediaOf(post);
  // Comes after `useStyles`, so the order of hooks is the same with and without media.
  if (!first) return null;
  return (
    <View>
      <MediaBox session={session} item={first} />
      {further.length > 0 && <Text style={s.further}>{`+${further.length}`}</Text>}
    </View>
  );
}

/** A square with a cropped thumbnail. For a video nothing is fetched. */
export function MediaBox({ session, item }: { session: ChatSession; item: Attachment }) {
  const s = useStyles(makeStyles);
  // A video passes undefined instead of skipping the hook, which must run on every render.
  const uri = usePostMedia(session, isVideo(item) ? undefined : item.media, SIDE, SIDE);
  return (
    <View style={[s.box, isVideo(item) && s.dark]}>
      {uri && <OpaqueImage aria-label={PHOTO} source={{ uri }} style={s.picture} />}
      {isVideo(item) && (
        <View style={s.disc}>
          <Icon n="play" s={24} fill="#fff" />
        </View>
      )}
    </View>
  );
}

/**
 * The picture lies absolutely in the box, so its arrival doesn't move the layout; until then the
 * plain background shows.
 */
const makeStyles = styles((t) => ({
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    width: '100%',
    maxHeight: TALLEST,
    aspectRatio: 1,
    backgroundColor: t.sec,
  },
  dark: { backgroundColor: '#0d0f14' },
  picture: { position: 'absolute', width: '100%', height: '100%' },
  disc: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 52,
    height: 52,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.35)',
    borderRadius: 26,
    backgroundColor: 'rgba(0,0,0,0.45)',
  },
  further: {
    position: 'absolute',
    top: 12,
    right: 12,
    paddingHorizontal: 9,
    paddingVertical: 3,
    borderRadius: 99,
    overflow: 'hidden',
    fontFamily: t.font,
    fontSize: 12.5,
    fontWeight: '700',
    color: '#fff',
    backgroundColor: 'rgba(0,0,0,0.55)',
  },
}));
