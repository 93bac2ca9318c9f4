/*
 * Shows a picture over the whole screen and steps through its album by buttons or swipes. The hook
 * keeps which line and album are shown: a line opens the viewer, null closes it. The body is
 * mounted only while there is a line, so the place in the album and the count of retries start
 * afresh at each opening. Photo then loads the media of the current line and shows the picture, or
 * a text when it is loading, failed or removed.
 */
import { type ReactNode, useCallback, useRef, useState } from 'react';
import { Image, Text, View } from 'react-native';
import { shortWhen } from '../../base/dates';
import type { ChatSession } from '../../session/ChatSession';
import { lineOf } from '../../session/messages/messageActions';
import type { ChatLine } from '../../session/records';
import { Botao } from '../../ui/Botao';
import { IconBtn } from '../../ui/IconBtn';
import { Lightbox } from '../../ui/Lightbox';
import { styles, useStyles } from '../../ui/theme';
import { useSession } from '../../ui/useSession';
import type { RowContext } from '../rowContext';
import { useMedia } from '../services/useMediaSrc';

/**
 * A full-screen viewer (lightbox) for pictures. Returns the viewer, for the screen to render, and the function that
 * opens it.
 */
export function useImageViewer(
  session: ChatSession,
  roomId: string,
): [viewer: ReactNode, openImage: RowContext['openImage']] {
  // Line and album are set together as one object, so closing or opening without an album also
  // drops the album of the picture before.
  const [shown, setShown] = useState<Pick<Props, 'line' | 'album'>>({ line: null });
  // With no dependencies the function keeps its identity, which lets memoised cells that receive
  // it skip rendering.
  const openImage = useCallback<RowContext['openImage']>((line, album) => setShown({ line, album }), []);
  const close = () => setShown({ line: null });
  const viewer = <ImageViewer session={session} roomId={roomId} {...shown} onClose={close} />;
  return [viewer, openImage];
}

interface Props {
  session: ChatSession;
  /** The picture to show, while there is one. */
  line: ChatLine | null;
  /** The pictures that it can be swiped to, itself among them. */
  album?: readonly ChatLine[];
  /** Where it was sent, to tell when it is removed there. */
  roomId?: string;
  onClose(): void;
}

export const ImageViewer = ({ line, ...props }: Props): ReactNode => line && <ViewerBody line={line} {...props} />;

type Shown = Props & { line: ChatLine };

/** The shortest swipe that changes the picture. */
const WIPE = 50;

/**
 * Where there is no visualViewport, as outside a browser, the scale counts as 1 and nothing is
 * taken as zoomed.
 */
const isZoomed = (): boolean => (globalThis.visualViewport?.scale ?? 1) > 1;

function ViewerBody({ session, line: first, album = [first], roomId, onClose }: Shown) {
  const s = useStyles(makeStyles);
  // Read on mount only. indexOf compares by identity, so an album must contain the very object
  // passed as the line, not a copy with the same id.
  const [at, setAt] = useState(album.indexOf(first));
  const [tries, setTries] = useState(0);
  // A ref, since the start of a touch must last until its end but changes nothing on the screen.
  const touch = useRef(0);
  const line = album[at]!;
  // Past either end the album gives undefined and the call does nothing. The buttons are disabled
  // there, but a swipe relies on this check.
  const move = (step: number) => album[at + step] && setAt(at + step);
  return (
    <Lightbox
      label={`Foto ${line.body}`}
      name={line.senderName}
      detail={` · ${shortWhen(line.ts)}`}
      tools={
        album.length > 1 && (
          <>
            <IconBtn n="back" label="Foto anterior" size={44} color="#fff" disabled={!at} onPress={() => move(-1)} />
            <Text accessibilityLiveRegion="polite" style={s.note}>
              {at + 1} de {album.length}
            </Text>
            <IconBtn
              n="chevR"
              label="Próxima foto"
              size={44}
              color="#fff"
              disabled={at === album.length - 1}
              onPress={() => move(1)}
            />
          </>
        )
      }
      onClose={onClose}
    >
      <View
        style={s.stage}
        onTouchStart={({ nativeEvent: { touches, changedTouches } }) => {
          // No swipe: in a browser two fingers pinch to zoom, and one finger pans what is zoomed.
          touch.current = touches.length > 1 || isZoomed() ? Number.NaN : changedTouches[0]!.pageX;
        }}
        onTouchEnd={({ nativeEvent }) => {
          // A touch from 300 to 220 gives -80, which is beyond 50, so move(1) shows the next
          // picture; a swipe to the right shows the previous one. If the start was set to NaN, the
          // difference is NaN too, the comparison is false and nothing moves.
          const way = nativeEvent.changedTouches[0]!.pageX - touch.current;
          if (Math.abs(way) > WIPE) move(-Math.sign(way));
        }}
      >
        <Photo
          key={`${line.id} ${tries}`}
          session={session}
          roomId={roomId}
          line={line}
          onRetry={() => setTries(tries + 1)}
        />
      </View>
    </Lightbox>
  );
}

/**
 * Its key joins the line's id and the number of tries, so another picture or a retry mounts a new
 * Photo, with broken back at false and the media asked for again.
 */
function Photo({ session, roomId, line, onRetry }: Pick<Shown, 'session' | 'roomId' | 'line'> & { onRetry(): void }) {
  const s = useStyles(makeStyles);
  const [broken, setBroken] = useState(false);
  // The line was handed over when the viewer opened, so the removal is looked up in the session
  // instead. Without a roomId there is nowhere to look, and the picture counts as present.
  const isRemoved = useSession(session, (of) => !!roomId && !!lineOf(of, roomId, line.id)?.removed);
  const loaded = useMedia(session, line.media, 0, 0, true);
  if (isRemoved) {
    return (
      <View style={s.waiting}>
        <Text accessibilityLiveRegion="polite" style={s.note}>
          Esta foto foi apagada.
        </Text>
      </View>
    );
  }
  // Comes after the check for removal, so a picture that is deleted while it is open disappears
  // even though it has loaded.
  if (loaded?.address && !broken) {
    return (
      <Image
        source={{ uri: loaded.address }}
        aria-label={line.body}
        resizeMode="contain"
        onError={() => setBroken(true)}
        style={s.stage}
      />
    );
  }
  // While loaded is empty the media is still on its way. Once it is set, getting here means that
  // it has no address or that the image failed to draw, and a retry is offered.
  return (
    <View style={s.waiting}>
      <Text accessibilityLiveRegion="polite" style={s.note}>
        {loaded ? 'Não deu para carregar a foto.' : 'Carregando a foto…'}
      </Text>
      {loaded && <Botao label="Tentar de novo" onPress={onRetry} />}
    </View>
  );
}

const makeStyles = styles((t) => ({
  stage: { flex: 1, width: '100%' },
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 16 },
  note: { fontFamily: t.font, fontSize: 15, color: '#aaa39e' },
}));
