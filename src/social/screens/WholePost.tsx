// biome-ignore-all lint/suspicious/noArrayIndexKey: a post's attachments never change, and may repeat a file

import { useEffect, useState } from 'react';
import { ActivityIndicator, Image, Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { WholePhoto } from '../../media/screens/WholePhoto';
import type { ChatSession } from '../../session/ChatSession';
import { fontOf } from '../../ui/font';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import type { Attachment, SocialPost } from '../posts';
import { isVideo, mediaOf, POST_GONE } from '../postView';
import { playVideo } from '../services/playVideo';
import { openPost } from '../services/postMenuItems';
import { useName } from '../services/useName';
import { usePostChannel } from '../services/usePostChannel';
import { usePostMedia } from '../services/usePostMedia';
import { useVerified } from '../services/useVerified';
import { ChannelLink } from './ChannelLink';
import { MediaBox, PHOTO, TALLEST } from './Media';
import { PollView } from './PollView';
import { PostActions } from './PostActions';
import { PostText } from './PostText';
import { QuoteBox } from './QuoteBox';
import { VerifiedBadge } from './VerifiedBadge';

interface Props {
  app: AppContext;
  post: SocialPost;
  /**
   * This and `onShare` go straight to the row of buttons; nothing else here calls them.
   */
  onReply(): void;
  onShare(): void;
}

/** A post with nothing left out. Its buttons stand under its pictures, or, without any, under its words. */
export function WholePost({ app, post, onReply, onShare }: Props) {
  const { session, api } = app;
  // `quoted` is the post that this one repeats. When `repost_of` is set and `quoted` is missing, a
  // line saying that it is gone takes the place of the box.
  const { author, body, quoted } = post;
  const s = useStyles(makeStyles);
  const name = useName(session, author);
  const channel = usePostChannel(session, post.room_id);
  // The hook takes a list of authors and gives back a lookup, which is asked at once for the only
  // one.
  const isVerified = useVerified(api, [author])(author);
  // Besides the pictures, this decides the layout: with at least one item the buttons come before
  // the name and the body is set at 15; with none the body grows to 17 and the buttons close the
  // post.
  const media = mediaOf(post);
  // Made once and placed in one of two spots by opposite conditions, so the post has exactly one
  // row of buttons.
  const actions = <PostActions app={app} post={post} size="big" onReply={onReply} onShare={onShare} />;
  return (
    <View style={s.post}>
      {media.map((item, at) =>
        isVideo(item) ? (
          <Video key={at} session={session} item={item} />
        ) : (
          <Photo key={at} session={session} item={item} />
        ),
      )}
      <View style={s.rest}>
        {media.length > 0 && actions}
        <View style={s.line}>
          <Text numberOfLines={1} style={s.name}>
            {name}
          </Text>
          {isVerified && <VerifiedBadge />}
          {channel && (
            <View style={s.channel}>
              <ChannelLink app={app} channel={channel} size={22} />
            </View>
          )}
        </View>
        {!!body && <PostText selectable body={body} size={media.length ? 15 : 17} style={s.body} />}
        <PollView app={app} post={post} />
        {!!post.repost_of &&
          (quoted ? (
            <Pressable role="button" aria-label="Abrir a publicação" onPress={() => openPost(app, quoted)}>
              <QuoteBox app={app} post={quoted} />
            </Pressable>
          ) : (
            <Text style={s.gone}>{POST_GONE}</Text>
          ))}
        {!media.length && actions}
      </View>
    </View>
  );
}

/** A whole picture, from its own file. */
function Photo({ session, item }: { session: ChatSession; item: Attachment }) {
  const s = useStyles(makeStyles);
  // Empty until the picture is there. The grey box is drawn meanwhile, so the page already has
  // room for it.
  const uri = usePostMedia(session, item.media, 0, 0, true);
  // Called without waiting for `uri`, as a hook must run on every render; it copes with null
  // itself.
  const aspectRatio = useShape(uri);
  return <View style={[s.photo, { aspectRatio }]}>{uri && <WholePhoto uri={uri} label={PHOTO} />}</View>;
}

/** A picture's aspect ratio, clamped to what fits a page; a square until the picture's size is known. */
function useShape(uri: string | null): number {
  // Starts as a square, which is also what remains if the size can't be read.
  const [shape, setShape] = useState(1);
  // Measures again for each new `uri`. The ratio is held between 0.6 and 3: a picture of 1000 ×
  // 4000 gives 0.25 and becomes 0.6, one of 4000 × 1000 gives 4 and becomes 3. A ratio of zero or
  // NaN counts as 1, because NaN would pass through both `Math.max` and `Math.min`. A failed
  // reading is ignored and leaves the shape as it was.
  useEffect(() => {
    if (uri)
      Image.getSize(
        uri,
        (w, h) => setShape(Math.min(Math.max(w / h || 1, 0.6), 3)),
        () => {},
      );
  }, [uri]);
  return shape;
}

/** A video, which opens in the system's player. */
function Video({ session, item }: { session: ChatSession; item: Attachment }) {
  const s = useStyles(makeStyles);
  // Each video has its own action, so the spinner and the failure stay with the one that was
  // pressed. The text of `error` isn't shown; it only decides whether the fixed sentence appears
  // under the video.
  const { busy, error, run } = useAction();
  return (
    <>
      <Pressable
        role="button"
        aria-label="Abrir o vídeo"
        aria-busy={busy}
        onPress={() => run(() => playVideo(session, item))}
      >
        <MediaBox session={session} item={item} />
        {busy && <ActivityIndicator aria-hidden color="#fff" style={s.fetching} />}
      </Pressable>
      {!!error && (
        <View style={s.failure}>
          <Outcome error="Não deu para abrir o vídeo." />
        </View>
      )}
    </>
  );
}

/**
 * A photo fills the width and takes its height from the ratio, but no more than `TALLEST`. In the
 * line with the name, both the name and the channel may shrink, and the automatic margin keeps the
 * channel at the far end.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    post: { gap: 2, borderBottomWidth: 1, borderBottomColor: t.bd },
    photo: { width: '100%', maxHeight: TALLEST, backgroundColor: t.sec },
    rest: { gap: 8, paddingHorizontal: 16, paddingVertical: 10 },
    line: { flexDirection: 'row', alignItems: 'center', minHeight: 24 },
    name: f(15, { flexShrink: 1, fontWeight: '700' }),
    channel: { flexShrink: 1, marginLeft: 'auto', paddingLeft: 12 },
    body: { overflow: 'hidden' },
    gone: f(13.5, { color: t.mf }),
    fetching: { position: 'absolute', bottom: 24, alignSelf: 'center' },
    failure: { paddingHorizontal: 16, paddingTop: 8 },
  };
});
