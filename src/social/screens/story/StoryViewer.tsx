/*
 * Shows one story at a time, on a stage with the head above and the foot below. The player decides
 * which group and post are current; the side zones move it, and the foot runs its clock. Reasons
 * to pause are gathered here (the user's pause, a lingering story, a focused sticker, a hidden
 * screen, a photo on its way) and reach the foot as a single `plays` flag. A live is fetched again
 * while it shows, and the result is put back into the player in place of the old post.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Keyboard, Pressable, ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { useMedia } from '../../../chat/services/useMediaSrc';
import { Darkroom, Pill, Redondo, SHADE, Spinner, Trouble, Words } from '../../../media/screens/Darkroom';
import { OpaqueImage } from '../../../ui/OpaqueImage';
import { screenHiders } from '../../../ui/screenHidden';
import { useAction } from '../../../ui/useAction';
import { useBriefly } from '../../../ui/useBriefly';
import { useCell } from '../../../ui/useCell';
import { useLate } from '../../../ui/useLate';
import type { SocialPost, StoryGroup } from '../../posts';
import { isOnAir, isVideo, liveTag } from '../../postView';
import { playVideo } from '../../services/playVideo';
import { markStorySeen } from '../../services/storySeen';
import { useName } from '../../services/useName';
import { usePostChannel } from '../../services/usePostChannel';
import { type StoryPlayer, useStoryPlayer } from '../../services/useStoryPlayer';
import { useThread } from '../../services/useThread';
import { bgColor, storyPollOptions } from '../../stories';
import { overlayLabel } from '../../storyOverlays';
import { stickersOf } from '../../storyPlay';
import { PostText } from '../PostText';
import { GifLayers } from './GifLayers';
import { StoryFigurinhas } from './StoryFigurinhas';
import { StoryFoot } from './StoryFoot';
import { StoryHead } from './StoryHead';

/**
 * How long a reply's confirmation stays on the screen, in milliseconds.
 */
const NOTICE_MS = 2000;

/** Plays stories and shows lives, item after item and group after group. */
export default function StoryViewer({ app, groups, start }: { app: AppContext; groups: StoryGroup[]; start: number }) {
  const player = useStoryPlayer(groups, start, app.nav.back);
  const { group, post } = player;
  // Depends on the group object and not on the post, so stepping through the posts of one
  // unchanged group does not mark it again.
  useEffect(() => {
    if (group) markStorySeen(app.session, group);
  }, [app.session, group]);
  useEffect(() => {
    // Android's back key closes the keyboard, but leaves the focus in a sticker's field, and with it the story paused.
    const closed = Keyboard.addListener('keyboardDidHide', Keyboard.dismiss);
    return () => closed.remove();
  }, []);
  // Showing has no key, so its state, such as the user's pause and the notice, carries over from
  // story to story. Parts that must start afresh are keyed by post.id further down.
  return <Darkroom>{group && post && <Showing app={app} player={player} group={group} post={post} />}</Darkroom>;
}

interface Props {
  app: AppContext;
  player: StoryPlayer;
  group: StoryGroup;
  post: SocialPost;
}

function Showing({ app, player, group, post }: Props) {
  const { session, api, nav } = app;
  /** True when the user paused the stories; the id of a story that takes longer, as its video or its text does. */
  const [pausedBy, setPaused] = useState<boolean | string>(false);
  // An id pauses just its own story: with pausedBy "a", moving on to "b" plays at once, while
  // `true` keeps "b" paused too.
  const paused = pausedBy === true || pausedBy === post.id;
  // Keeps `true` if it is already set; replacing it with an id would end the user's own pause at
  // the next story.
  const linger = () => setPaused(pausedBy === true || post.id);
  const page = useRef<ScrollViewInstance>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each story begins at its top
  useEffect(() => page.current?.scrollTo({ y: 0, animated: false }), [post.id]);
  // The cell holds a number, and anything above zero stops the clock while the screen is covered.
  const isHidden = useCell(screenHiders) > 0;
  /** Paused, because the user is busy with a sticker. */
  const [held, setHeld] = useState(false);
  /** Outlives the story: a reply may arrive when the next one shows. */
  const [notice, setNotice] = useBriefly<string>(NOTICE_MS);
  const name = useName(session, post.author);
  const { roomId } = group;
  const isMine = post.author === session.userId;
  const hasVideo = !!post.media && isVideo(post);
  // A video's address is kept out of the photo path, so it is neither loaded as an image nor
  // waited for; the video waits for a tap on its button.
  const photo = hasVideo ? undefined : post.media;
  const shown = useMedia(session, photo ? { url: photo, mimetype: '', duration: 0 } : undefined, 0, 0, true);
  // Nothing in `shown` yet means the photo is still on its way, and the clock waits. A result
  // without an address means that it failed: NoPhoto then shows the error and the clock may run,
  // so a broken photo does not hold up the stories.
  const isComing = !!photo && !shown;
  // Each kind is drawn elsewhere: the GIFs in a layer beneath the head, the labels as plain text,
  // and the interactive ones as stickers that can hold the clock through `held`.
  const { gifs, labels, interactive } = stickersOf(post);

  const channel = usePostChannel(session, roomId);
  // Serves both the head's owner button and the foot's channel button. The foot gets it only once
  // `channel` is known, and otherwise offers a reply or its reactions.
  const openOwner = () => (roomId ? nav.openRoom(roomId) : nav.push({ k: 'profile', userId: post.author }));

  const bg = post.story?.bg;
  // The story's own background wins; without one, a channel's story gets a green ground and a
  // person's a violet one. It also shows while a photo is loading.
  const ground = bg ? bgColor(bg) : roomId ? '#0f3b33' : '#1d1b3a';
  // Later siblings lie on top. Inside the ScrollView the two zones come before the column, which
  // lets touches through wherever no child takes them, so a tap on plain text still moves to
  // another story. On a stage 400 wide each zone takes 140, and the 120 in the middle does
  // nothing.
  return (
    <View style={[s.stage, { backgroundColor: ground }]}>
      {shown?.address && (
        <OpaqueImage
          key={shown.address}
          accessibilityLabel={`Story de ${name}`}
          source={{ uri: shown.address }}
          style={StyleSheet.absoluteFill}
        />
      )}
      <GifLayers key={post.id} session={session} list={gifs} />
      <StoryHead
        app={app}
        group={group}
        channel={channel}
        post={post}
        name={name}
        elapsed={player.elapsed}
        paused={paused}
        onPause={setPaused}
        onOwner={openOwner}
      />
      <ScrollView
        ref={page}
        onScroll={({ nativeEvent }) => nativeEvent.contentOffset.y > 0 && linger()}
        scrollEventThrottle={100}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={s.middle}
      >
        <Pressable role="button" aria-label="Anterior" onPress={player.previous} style={[s.zone, s.left]} />
        <Pressable role="button" aria-label="Próximo" onPress={player.next} style={[s.zone, s.right]} />
        <View key={post.id} style={[s.column, !!photo && s.low]}>
          {photo && !shown?.address && <NoPhoto isComing={isComing} />}
          {hasVideo && <VideoMark app={app} post={post} onPlay={linger} />}
          {post.kind === 'live' && <LiveItem app={app} post={post} host={roomId && name} player={player} />}
          {labels.length > 0 && (
            <View style={[s.labels, s.still]}>
              {labels.map((overlay) => (
                <Words key={overlay.id} style={s.label}>
                  {overlayLabel(overlay)}
                  {overlay.type === 'poll' && (
                    <Words style={s.answers}>{`\n${storyPollOptions(post.story)?.join(' · ')}`}</Words>
                  )}
                </Words>
              ))}
            </View>
          )}
          {interactive.length > 0 && (
            <StoryFigurinhas session={session} api={api} post={post} mine={isMine} onFocus={setHeld} />
          )}
          {post.kind !== 'live' && !!post.body && (
            <View style={[s.box, s.still]}>
              {!!roomId && <Words style={s.strong}>{name}</Words>}
              <PostText body={post.body} size={17} color="#fff" />
            </View>
          )}
          {!!roomId && <Words style={[s.advice, s.still]}>Toque à direita para o próximo destaque</Words>}
        </View>
      </ScrollView>
      <StoryFoot
        key={`foot ${post.id}`}
        app={app}
        player={player}
        post={post}
        name={name}
        plays={!paused && !held && !isHidden && !isComing}
        notice={notice}
        onNotice={setNotice}
        onChannel={channel && openOwner}
      />
    </View>
  );
}

function NoPhoto({ isComing }: { isComing: boolean }) {
  // Holds the spinner back at first, so a photo that loads quickly does not make it flash.
  const isLate = useLate();
  return (
    <View style={[s.instead, s.still]}>
      {isComing ? isLate && <Spinner /> : <Trouble text="Não deu para carregar a foto." />}
    </View>
  );
}

/** Opens the story's video in the system's player. */
function VideoMark({ app, post, onPlay }: Pick<Props, 'app' | 'post'> & { onPlay(): void }) {
  const { busy, error, run } = useAction();
  const play = () => {
    // Comes first, so that the story is already paused when the player opens. The pause is tied to
    // the story's id, and so it remains after the video until the user continues or moves on.
    onPlay();
    // `media` is certain to be set here, because the button is rendered only when hasVideo holds.
    run(() => playVideo(app.session, { media: post.media!, media_type: post.media_type! }));
  };
  return (
    <>
      <Redondo n="play" size={84} label="Abrir o vídeo" disabled={busy} onPress={play} />
      <Trouble text={error} />
    </>
  );
}

interface LiveProps extends Pick<Props, 'app' | 'player' | 'post'> {
  /** Who broadcasts, when the live is a channel's. */
  host?: string;
}

/** Fetches the live's post again: it may have begun or ended since the stories were opened. */
function LiveItem({ app, player, post, host }: LiveProps) {
  const { session, nav } = app;
  // Undefined means no answer yet, and null means an answer without a thread; the effect below
  // treats the two differently.
  const { value: thread } = useThread(app, post.id);
  // The default applies when the thread came back null: the live is then kept in its place, but
  // marked as ended. Being an effect event, it reads the newest post and player without making
  // them dependencies.
  const learn = useEffectEvent((now: SocialPost = { ...post, ended: true }) => player.replace(post.id, now));
  // Must depend on the thread alone. The replace hands this component a new post, and an effect
  // that followed the post would run again after its own update.
  useEffect(() => {
    if (thread !== undefined) learn(thread?.post);
  }, [thread]);
  // Changes only the button's text; the author and a viewer are taken to the same live screen.
  const isMine = post.author === session.userId;
  return (
    <View style={[s.box, s.live]}>
      <Words style={[s.tag, s.still, isOnAir(post) && s.onAir]}>{liveTag(post, session.serverNow())}</Words>
      <Words style={[s.title, s.still]}>{post.body || 'Live'}</Words>
      {!!host && <Words style={s.still}>{`com ${host}`}</Words>}
      <Pill
        text={isMine ? 'Voltar para a live' : 'Assistir'}
        fill="#fff"
        onPress={() => nav.push({ k: 'live', post })}
      />
    </View>
  );
}

/**
 * `box-none` lets a view's children take touches but not the view itself, and `still` shuts out
 * the children as well. Anything laid over the zones needs one of the two, or it would swallow the
 * taps that change the story.
 */
const s = StyleSheet.create({
  stage: { flex: 1, alignSelf: 'center', width: '100%', maxWidth: 480, overflow: 'hidden' },
  middle: { flexGrow: 1 },
  zone: { position: 'absolute', top: 0, bottom: 0, width: '35%', boxShadow: 'none', outlineOffset: -2 },
  left: { left: 0 },
  right: { right: 0 },
  column: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
    padding: 16,
    pointerEvents: 'box-none',
  },
  low: { justifyContent: 'flex-end' },
  instead: { flexGrow: 1, justifyContent: 'center' },
  still: { pointerEvents: 'none' },
  labels: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8, maxWidth: '100%' },
  label: {
    maxWidth: '100%',
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: 10,
    backgroundColor: '#fff',
    fontSize: 15,
    fontWeight: '700',
    textAlign: 'center',
    color: '#111',
  },
  answers: { fontWeight: '400', color: '#111' },
  box: {
    maxWidth: '100%',
    gap: 4,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderRadius: 16,
    backgroundColor: SHADE,
  },
  strong: { fontWeight: '700' },
  advice: { paddingHorizontal: 10, paddingVertical: 4, borderRadius: 12, backgroundColor: SHADE, fontSize: 12 },
  // Beside its button, a touch reaches the zones beneath.
  live: { alignItems: 'center', gap: 14, minWidth: 260, paddingVertical: 24, pointerEvents: 'box-none' },
  tag: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 6,
    backgroundColor: '#3a3a3a',
    fontSize: 12,
    fontWeight: '700',
  },
  onAir: { backgroundColor: '#d1343a' },
  title: { maxWidth: '100%', fontSize: 22, fontWeight: '700', textAlign: 'center' },
});
