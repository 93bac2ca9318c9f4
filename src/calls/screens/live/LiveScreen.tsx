/*
 * Shows one live full screen, either as the host's waiting page or as the running live. `useLive`
 * is called only by the second, so the waiting page opens no connection. The controller and the
 * state that it returns are handed down to the guests, the reactions, the chat, the requests and
 * the bar. The first tile with video fills the background, and without one a centred notice tells
 * the status.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { shortCount } from '../../../base/numbers';
import { Darkroom, Pill, Redondo, SHADE, Words } from '../../../media/screens/Darkroom';
import { TrackView } from '../../../platform/calls/TrackView';
import { liveScheduled, liveStartsLabel, type SocialPost } from '../../../social/posts';
import { useName } from '../../../social/services/useName';
import { usePostChannel } from '../../../social/services/usePostChannel';
import { Avatar } from '../../../ui/Avatar';
import { Icon } from '../../../ui/Icon';
import { useAction } from '../../../ui/useAction';
import { useIsLow } from '../../../ui/useIsLow';
import { useVisitState } from '../../../ui/useKept';
import type { LiveState, LiveTile } from '../../live';
import { canReopen, liveNotice } from '../../liveView';
import { useIsFrontCamera } from '../../services/useIsFrontCamera';
import { useLive } from '../../services/useLive';
import { CALL } from '../palette';
import { LiveBar } from './LiveBar';
import { LiveChat } from './LiveChat';
import { FloatingReactions } from './Reactions';
import { StageRequests } from './StageRequests';

interface Props {
  app: AppContext;
  post: SocialPost;
  front?: boolean;
}

export default function LiveScreen(props: Props) {
  const { app, post } = props;
  const isAnnounced = post.author === app.session.userId && liveScheduled(post, app.session.serverNow());
  // Starts from `!isAnnounced`, so a viewer goes straight to the live. The host's button sets it
  // to true, which replaces the waiting page with `OpenLive`; nothing here sets it back to false.
  const [isOpen, setOpen] = useVisitState('open', !isAnnounced);
  return (
    <Darkroom>{isOpen ? <OpenLive {...props} /> : <Announced {...props} onStart={() => setOpen(true)} />}</Darkroom>
  );
}

/** The host's own live before its time: camera and microphone are off, and nobody can watch. */
function Announced({ app, post, onStart }: Props & { onStart(): void }) {
  return (
    <>
      <View style={s.centre}>
        <Words style={s.notice}>
          {`Sua live está agendada para ${liveStartsLabel(post.starts!, app.session.serverNow())}.`}
        </Words>
        <Pill text="Começar agora" hint="Liga câmera e microfone" fill="#fff" onPress={onStart} />
      </View>
      <Head app={app} post={post} />
    </>
  );
}

function OpenLive({ app, post, front }: Props) {
  const { ctl, st, open } = useLive(app, post, front);
  const ending = useAction();
  const end = () =>
    ending.run(async () => {
      // Leaves the screen only when `close` resolves to true. Meanwhile `ending.busy` switches the
      // notice to the closing text and hides the button that reopens.
      if (await ctl.close(true, post.id)) app.nav.back();
    });
  // Gates the requests and the chat, but not the bar, which is rendered whatever the status.
  const isLive = st.status === 'live';
  // A phone in landscape has no room for the guests above the chat.
  const isLow = useIsLow();
  // The order of `st.tiles` decides. With A (no video), B (video) and C (video), B is `large` and
  // C becomes a guest. A is a guest too, unless it is the author's tile, which is never shown
  // small.
  const large = st.tiles.find(({ video }) => video);

  return (
    <>
      {large ? (
        <Picture tile={large} />
      ) : (
        <View style={s.centre}>
          {(st.status === 'connecting' || st.status === 'idle') && <ActivityIndicator aria-hidden color="#fff" />}
          <Words
            role={st.status === 'error' ? 'alert' : 'status'}
            accessibilityLiveRegion={st.status === 'error' ? 'assertive' : 'polite'}
            style={s.notice}
          >
            {ending.busy ? 'Encerrando a live…' : liveNotice(st)}
          </Words>
          {canReopen(st) && !ending.busy && <Pill text="Abrir de novo" fill="#fff" onPress={open} />}
        </View>
      )}
      <Head app={app} post={post} st={st} />
      <View style={[s.guests, isLow && s.aside]}>
        {st.tiles.map(
          (tile) => tile !== large && !tile.author && <Guest key={tile.identity} app={app} tile={tile} small={isLow} />,
        )}
      </View>
      <FloatingReactions ctl={ctl} />
      <View style={s.foot}>
        {isLive && st.host && post.live_opts?.requests && <StageRequests app={app} post={post} ctl={ctl} />}
        {isLive && st.chatOn && <LiveChat app={app} post={post} st={st} ctl={ctl} isLow={isLow} />}
        <LiveBar app={app} post={post} st={st} ctl={ctl} onEnd={end} />
      </View>
    </>
  );
}

/**
 * Draws nothing for a tile without video. Only the local camera is mirrored, and only when it
 * faces front; a mirrored screen would show its text reversed. A screen is fitted whole, while a
 * camera fills the frame and may be cropped. Guests set `above`, because they lie over the large
 * picture.
 */
function Picture({ tile: { video, local, screen }, above }: { tile: LiveTile; above?: boolean }) {
  // A hook has to run on every render, so a remote tile or a screen passes undefined instead of
  // skipping the call.
  const isFront = useIsFrontCamera(local && !screen ? video : undefined);
  return (
    video && (
      <TrackView track={video} mirror={local && !screen && isFront} fit={screen ? 'contain' : 'cover'} above={above} />
    )
  );
}

/**
 * Serves both pages. The waiting page passes no `st` and so gets no tag. Reconnecting takes
 * precedence over the viewer count, and the second line falls back to the author's name when there
 * is no channel.
 */
function Head({ app: { session, nav }, post, st }: Props & { st?: LiveState }) {
  const name = useName(session, post.author);
  const channel = usePostChannel(session, post.room_id);
  return (
    <View style={s.head}>
      <Avatar id={post.author} name={name} size={34} />
      <View style={s.titles}>
        <Words role="heading" numberOfLines={1} style={s.title}>
          {post.body || 'Live'}
        </Words>
        <Words numberOfLines={1} style={s.under}>
          {channel ? `#${channel.name}` : name}
        </Words>
      </View>
      {st?.reconnecting ? (
        <Words role="alert" accessibilityLiveRegion="assertive" style={[s.tag, s.offAir]}>
          Reconectando…
        </Words>
      ) : (
        st?.status === 'live' && <Words style={s.tag}>{`AO VIVO · ${shortCount(st.viewers)}`}</Words>
      )}
      <Redondo n="x" size={40} label="Fechar" onPress={nav.back} />
    </View>
  );
}

/**
 * Without video the avatar stands in for the picture. A microphone that is off shows as an icon
 * and is also told in the group's label.
 */
function Guest({ app: { session }, tile, small }: { app: AppContext; tile: LiveTile; small: boolean }) {
  const name = useName(session, tile.identity);
  return (
    <View
      role="group"
      aria-label={`${name} na tela${tile.mic ? '' : ', sem microfone'}`}
      style={[s.guest, small && s.small]}
    >
      {tile.video ? <Picture tile={tile} above /> : <Avatar id={tile.identity} name={name} size={44} />}
      <View style={s.guestLine}>
        {!tile.mic && <Icon n="micOff" s={12} c="#fff" />}
        <Words numberOfLines={1} style={s.guestName}>
          {name}
        </Words>
      </View>
    </View>
  );
}

/**
 * The guests ignore touches, and `foot`, which fills the remaining height, lets touches outside
 * its children pass through. `guests` normally takes a row of the column; `aside` lifts it out of
 * the flow, so that it uses no height on a low window.
 */
const s = StyleSheet.create({
  centre: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center', gap: 16, padding: 32 },
  notice: { fontSize: 16, lineHeight: 23, textAlign: 'center' },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 10, backgroundColor: SHADE },
  titles: { flex: 1 },
  title: { fontSize: 15, fontWeight: '700' },
  under: { fontSize: 12 },
  tag: {
    paddingHorizontal: 8,
    paddingVertical: 4,
    borderRadius: 6,
    backgroundColor: CALL.live,
    fontSize: 12,
    fontWeight: '800',
  },
  offAir: { color: CALL.bg, backgroundColor: CALL.weak },
  guests: { flexDirection: 'row', justifyContent: 'flex-end', gap: 8, padding: 10, pointerEvents: 'none' },
  aside: { position: 'absolute', top: 60, right: 0, left: 0 },
  guest: {
    alignItems: 'center',
    justifyContent: 'center',
    width: '28%',
    maxWidth: 150,
    aspectRatio: 3 / 4,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,.5)',
    backgroundColor: CALL.tile,
    overflow: 'hidden',
  },
  small: { maxWidth: 80 },
  guestLine: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    left: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 4,
    backgroundColor: SHADE,
  },
  guestName: { flexShrink: 1, fontSize: 12, fontWeight: '600' },
  foot: { flex: 1, justifyContent: 'flex-end', gap: 8, padding: 10, paddingTop: 0, pointerEvents: 'box-none' },
});
