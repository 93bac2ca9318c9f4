/*
 * Draws one entry of the gallery as a square tile or a card, depending on the tab. A photo is
 * handed back to the screen through onPhoto, videos and files go to downloadMedia, and a link gets
 * its press behaviour from leadingTo. Files and links share the Posted card and differ in their
 * icons and texts. Names are shortened with preview for display, while the labels for screen
 * readers keep them whole.
 */
import { memo, type ReactNode } from 'react';
import { Pressable, type PressableProps, Text, View } from 'react-native';
import { shortWhen } from '../../base/dates';
import { dotted, preview } from '../../base/strings';
import { mediaName } from '../../media/fileNames';
import { downloadMedia } from '../../media/services/openMedia';
import { fmtSize } from '../../media/sizes';
import type { ChatSession } from '../../session/ChatSession';
import type { ChatLine } from '../../session/records';
import { cardStyle } from '../../ui/card';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { leadingTo } from '../../ui/Link';
import { styles, useStyles, useTheme } from '../../ui/theme';
import type { GalleryTab, Shared } from '../gallery';
import { Picture } from './Picture';

/**
 * Besides the line, a link entry brings its url and text, which the other kinds of cell leave
 * unread.
 */
interface Props extends Shared {
  session: ChatSession;
  tab: GalleryTab;
  /**
   * Called with the line alone. For the image viewer that means an album of just this photo, so no
   * stepping to its neighbours. The function should keep its identity between renders, or the memo
   * below has no effect.
   */
  onPhoto(line: ChatLine): void;
}

/** One thing that was posted in a conversation; pressing it opens it. */
export const GalleryCell = memo(function GalleryCell(props: Props) {
  // The table picks among components declared at module level, so the same tab gives the same
  // component at each render. One created in here would be mounted anew each time and lose its
  // state.
  const Cell = { fotos: PhotoTile, videos: VideoTile, arquivos: FileRow, links: LinkRow }[props.tab];
  return <Cell {...props} />;
});

/**
 * The caller must pass a line that has media: the assertion silences the compiler and checks
 * nothing.
 */
const open = (session: ChatSession, line: ChatLine) => downloadMedia(session, line.media!, mediaName(line));

/**
 * Picture is asked for a square of SIDE, but the style stretches it over the tile, whose real
 * width comes from the row.
 */
function PhotoTile({ session, line, onPhoto }: Props) {
  const s = useStyles(makeStyles);
  return (
    <Pressable
      role="button"
      aria-label={`Foto de ${line.senderName}, ${shortWhen(line.ts)}`}
      onPress={() => onPhoto(line)}
      style={s.tile}
    >
      <Picture session={session} media={line.media} width={SIDE} height={SIDE} style={s.wide} />
    </Pressable>
  );
}

/**
 * Draws no still of the video, just a play sign and the file name on a dark ground.
 */
function VideoTile({ session, line }: Props) {
  const s = useStyles(makeStyles);
  const name = mediaName(line);
  return (
    <Pressable role="button" aria-label={`Vídeo ${name}`} onPress={() => open(session, line)} style={[s.tile, s.video]}>
      <View style={s.play}>
        <Icon n="play" s={18} c="#fff" />
      </View>
      <Text numberOfLines={1} style={s.caption}>
        {preview(name)}
      </Text>
    </Pressable>
  );
}

/**
 * The detail is put together once because it is both shown and read out as part of the label.
 */
function FileRow({ session, line }: Props) {
  const s = useStyles(makeStyles);
  const name = mediaName(line);
  const detail = dotted(fmtSize(line.media?.size), line.senderName, shortWhen(line.ts));
  return (
    <Posted
      role="button"
      aria-label={`Arquivo ${name}, ${detail}`}
      icon="file"
      end="download"
      onPress={() => open(session, line)}
    >
      <Text numberOfLines={1} style={s.name}>
        {preview(name)}
      </Text>
      <Text numberOfLines={1} style={s.detail}>
        {detail}
      </Text>
    </Posted>
  );
}

/**
 * The address is left out of the detail when the link's text already is the address: the detail
 * then has two parts, sender and time, and otherwise three.
 */
function LinkRow({ line, url = '', text = '' }: Props) {
  const s = useStyles(makeStyles);
  return (
    <Posted {...leadingTo(url)} aria-label={text} icon="link">
      <Text numberOfLines={1} style={[s.name, s.link]}>
        {preview(text)}
      </Text>
      <Text numberOfLines={1} style={s.detail}>
        {[...(text === url ? [] : [preview(url)]), line.senderName, shortWhen(line.ts)].join(' · ')}
      </Text>
    </Posted>
  );
}

interface PostedProps extends PressableProps {
  icon: IconName;
  end?: IconName;
  children: ReactNode;
}

/**
 * The style comes after the spread, so it replaces a style among the passed props. The children
 * sit in a view that takes the free width, which pushes the end icon to the right edge.
 */
function Posted({ icon, end, children, ...press }: PostedProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <Pressable {...press} style={({ pressed }) => [s.card, pressed && s.pressed]}>
      <Icon n={icon} s={20} c={t.mf} />
      <View style={s.text}>{children}</View>
      {end && <Icon n={end} s={18} c={t.mf} />}
    </Pressable>
  );
}

/**
 * The size at which a photo is requested, not the one at which it is laid out.
 */
const SIDE = 180;

/**
 * Tiles share the width of their row equally, and aspectRatio makes their height follow. The video
 * tile has fixed colours in both its ground and its caption, so the two stay readable together
 * under any theme.
 */
const makeStyles = styles((t) => ({
  tile: { flex: 1, aspectRatio: 1, borderRadius: 12 },
  wide: { width: '100%', height: '100%' },
  video: { alignItems: 'center', justifyContent: 'center', backgroundColor: '#24211f', overflow: 'hidden' },
  play: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 40,
    height: 40,
    borderRadius: 20,
    backgroundColor: '#ffffff33',
  },
  caption: {
    position: 'absolute',
    bottom: 6,
    left: 8,
    right: 8,
    fontFamily: t.font,
    fontSize: 11.5,
    color: '#f2efec',
  },
  card: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 56,
    paddingHorizontal: 14,
    paddingVertical: 8,
    ...cardStyle(t),
  },
  pressed: { backgroundColor: t.sec },
  text: { flex: 1, gap: 2 },
  name: { fontFamily: t.font, fontSize: t.textSize, fontWeight: '700', color: t.fg },
  link: { color: t.prt },
  detail: { fontFamily: t.font, fontSize: 12.5, color: t.mf },
}));
