/*
 * Shows the attachments of a post, each as a photo or as a file card. Both kinds turn the
 * attachment into a media description with attachmentMedia and pass it on with the session. A
 * photo loads a preview by itself and downloads when pressed, while a file is fetched only when
 * its card is pressed.
 */
import { useState } from 'react';
import { Image, Pressable, Text, View } from 'react-native';
import { useMediaSrc } from '../../../chat/services/useMediaSrc';
import { downloadMedia, openMedia } from '../../../media/services/openMedia';
import { fmtSize } from '../../../media/sizes';
import type { ChatSession } from '../../../session/ChatSession';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import type { ForumAttachment } from '../../forum';
import { attachmentMedia, isPhoto, photoHeight } from '../../forumAttachments';

/** The attachments of a topic or a reply. */
export function Files({ session, attachments = [] }: { session: ChatSession; attachments?: ForumAttachment[] }) {
  // A post without attachments falls back to an empty array and renders nothing.
  return attachments.map((att, place) => {
    // The choice is between components, not function calls, because each one has hooks of its own
    // and the number of attachments may differ between renders.
    const Shown = isPhoto(att) ? Photo : FileCard;
    // biome-ignore lint/suspicious/noArrayIndexKey: they never move, and two may be the same file
    return <Shown key={place} session={session} att={att} />;
  });
}

interface Props {
  session: ChatSession;
  att: ForumAttachment;
}

/**
 * The box, its gradient and the name badge are there before the picture is, so there is something
 * to see and press while it loads or if it never does.
 */
function Photo({ session, att }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const uri = useMediaSrc(session, attachmentMedia(att), 400, 300);
  // The width is 0 until the first layout, and the height is derived from it. The new height
  // causes another layout, but with the same width, so the state does not change again and there
  // is no loop.
  const [width, setWidth] = useState(0);
  // Turns true once the picture has loaded. Until then the badge uses the theme's text colour on
  // the gradient. Afterwards it is white on a dark ground, to stay readable over any photo, and
  // the picture gets a white backing for its transparent areas.
  const [shows, setShows] = useState(false);
  const color = shows ? '#fff' : t.fg;
  return (
    <Pressable
      role="button"
      aria-label={`Foto ${att.name}`}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      onPress={() => downloadMedia(session, attachmentMedia(att), att.name)}
      style={[s.photo, { height: photoHeight(att, width) }]}
    >
      {!!uri && <Image source={{ uri }} onLoad={() => setShows(true)} style={[s.picture, shows && s.opaque]} />}
      <View style={[s.badge, shows && s.onPicture]}>
        <Icon n="image" s={13} c={color} />
        <Text numberOfLines={1} style={[s.badgeText, { color }]}>
          {att.name}
        </Text>
      </View>
    </Pressable>
  );
}

/**
 * An error takes the place of the size in the same line, so the card keeps its height. That line
 * is a live region, so the failure is read out. Pressing the card again retries.
 */
function FileCard({ session, att }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { error, run } = useAction();
  // Rounds the stated size and lifts a negative one to zero before formatting: 1023.6 becomes
  // 1024, and -5 becomes 0.
  const size = fmtSize(Math.max(0, Math.round(att.size)));
  return (
    <Pressable
      role="button"
      aria-label={`Abrir ${att.name}, ${size}`}
      onPress={() => run(() => openMedia(session, attachmentMedia(att), att.name), 'não deu para abrir')}
      style={s.file}
    >
      <Icon n="file" s={22} c={t.prt} />
      <View style={s.words}>
        <Text numberOfLines={1} style={s.name}>
          {att.name}
        </Text>
        <Text
          aria-live="polite"
          accessibilityLiveRegion={error ? 'polite' : 'none'}
          style={[s.size, !!error && s.error]}
        >
          {error || size}
        </Text>
      </View>
      <Icon n="download" s={18} c={t.mf} />
    </Pressable>
  );
}

/**
 * The picture is positioned absolutely, so it fills the box without affecting its height, and the
 * hidden overflow clips it to the round corners. The hex suffixes are alphas: 33 is 20%, 0d about
 * 5% and a6 about 65%.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    photo: {
      alignItems: 'flex-start',
      justifyContent: 'flex-end',
      maxWidth: 480,
      padding: 8,
      borderRadius: t.radiusSm,
      backgroundImage: `linear-gradient(135deg, ${t.pr}33, ${t.pr}0d)`,
      overflow: 'hidden',
    },
    picture: { position: 'absolute', inset: 0 },
    opaque: { backgroundColor: '#fff' },
    badge: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 5,
      maxWidth: '100%',
      paddingHorizontal: 8,
      paddingVertical: 4,
      borderRadius: 8,
    },
    onPicture: { backgroundColor: '#000000a6' },
    badgeText: f(12, { flexShrink: 1, fontWeight: '600' }),
    file: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      maxWidth: 480,
      padding: 10,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: t.radiusSm,
      backgroundColor: t.card,
    },
    words: { flex: 1 },
    name: f(14, { fontWeight: '600' }),
    size: f(12, { color: t.mf }),
    error: { color: t.de },
  };
});
