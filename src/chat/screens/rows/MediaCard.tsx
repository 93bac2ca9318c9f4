/*
 * Shows a line's attachment with one of three cards, chosen by the kind of the line. A picture
 * opens in the viewer, a voice message plays in place, and any other file is fetched and opened on
 * a press. Pictures and files also open the action sheet on a long press. The file and voice cards
 * share their frame, their colours for own messages and the wording of a failure, which replaces
 * their details until a new try.
 */
import { Pressable, Text, View } from 'react-native';
import { besideRetry } from '../../../base/failures';
import { dotted, preview } from '../../../base/strings';
import { mediaName } from '../../../media/fileNames';
import { type AttachmentKind, attachmentKind } from '../../../media/mediaType';
import { openMedia } from '../../../media/services/openMedia';
import { useVoicePlayer } from '../../../media/services/useVoicePlayer';
import { fmtDur, fmtSize, thumbSize } from '../../../media/sizes';
import { cardBars } from '../../../media/voice';
import { onHold } from '../../../platform/views/TapGuard';
import type { ChatLine, LineMedia } from '../../../session/records';
import { mediaNoun } from '../../../text/chatTexts';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useLate } from '../../../ui/useLate';
import type { RowContext } from '../../rowContext';
import { Picture } from '../Picture';

interface Props {
  c: RowContext;
  l: ChatLine;
  /** In the colours of the user's own messages. */
  mine?: boolean;
}

/** A line's attachment: a picture, a voice message or any other file. */
export function MediaCard({ c, l, mine = false }: Props) {
  // A line without media draws nothing; past this point the cards can rely on having it.
  if (!l.media) return null;
  // The line's kind decides, not the file's type: an audio file in a line of another kind gets the
  // file card, where it is still labelled as audio if its type or name says so.
  const Card = l.kind === 'image' ? InlineImage : l.kind === 'audio' ? AudioCard : FileCard;
  return <Card c={c} l={l} media={l.media} mine={mine} />;
}

/**
 * `Required` makes `mine` definite, since its default is filled in before a card is chosen. The
 * media is passed on its own, so that no card has to check for null again.
 */
interface CardProps extends Required<Props> {
  media: LineMedia;
}

/**
 * The size is worked out from the media's record, not from the loaded picture, so the space can be
 * set before the picture arrives. The colours for own messages don't apply here.
 */
function InlineImage({ c, l, media }: CardProps) {
  return (
    <Pressable
      role="button"
      aria-label={`Foto ${l.body}`}
      onPress={() => c.openImage(l)}
      {...onHold(() => c.openSheet(l))}
    >
      <Picture session={c.app.session} media={media} {...thumbSize(media)} />
    </Pressable>
  );
}

/**
 * A full record, so a new attachment kind won't compile until it has a label and an icon.
 */
const KINDS: Record<AttachmentKind, { label: string; icon: IconName }> = {
  photo: { label: 'Foto', icon: 'image' },
  audio: { label: 'Áudio', icon: 'mic' },
  video: { label: 'Vídeo', icon: 'video' },
  document: { label: 'Documento', icon: 'file' },
};

function FileCard({ c, l, media, mine }: CardProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const name = mediaName(l);
  // Both the type and the name are given, and the result sets the label, the icon and the fallback
  // for a missing size.
  const kind = attachmentKind(media.mimetype, name);
  const { label, icon } = KINDS[kind];
  // The size comes first. Without one, a document is described by a noun for its type, while a
  // photo, audio or video has false here, as its label already says what it is.
  const about = fmtSize(media.size) || (kind === 'document' && mediaNoun(media.mimetype, name, l.kind).noun);
  const detail = dotted(label, about, c.encrypted && 'cifrado');
  // One action covers the whole opening. Its `error` has priority over `busy`, and `busy` over the
  // usual detail, in the text under the name. That text is a live region, so a change is read out
  // without moving the focus.
  const { busy, error, run } = useAction();
  return (
    <Pressable
      role="button"
      aria-label={`${label} ${name}, ${detail}`}
      aria-busy={busy}
      onPress={() => run(() => openMedia(c.app.session, media, name), 'não deu para abrir')}
      {...onHold(() => c.openSheet(l))}
      style={({ pressed }) => [s.card, s.file, mine ? s.mine : s.theirs, pressed && s.pressed]}
    >
      <View style={[s.icon, mine && s.mineIcon]}>
        <Icon n={icon} s={19} c={mine ? t.onPr : t.fg} />
      </View>
      <View style={s.text}>
        <Text numberOfLines={1} style={[s.name, mine && s.onMine]}>
          {preview(name)}
        </Text>
        <Text
          aria-live="polite"
          accessibilityLiveRegion={error ? 'polite' : 'none'}
          style={[s.detail, mine && s.onMine]}
        >
          {error ? again(error) : busy ? <Fetching until={detail} /> : detail}
        </Text>
      </View>
    </Pressable>
  );
}

/**
 * The words invite another tap, so what takes the tap must remain while they show: the file card
 * is itself the button, and the voice card keeps its play button beside them.
 */
const again = (failure: string) => `${besideRetry(failure)} · toque para tentar de novo`;

/** Says that a file is downloading only after a moment, so that fast downloads don't flicker. */
const Fetching = ({ until }: { until: string }) => (useLate() ? 'baixando…' : until);

/**
 * The card is a plain view, and the round button is its one control. The button is 30 wide, and a
 * hit slop of 8 on each side makes 46 to touch.
 */
function AudioCard({ c, media, mine }: CardProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // On an error the bars and the duration give way to the message, but the button stays. The bars
  // are hidden from screen readers, which get the button's label and the duration.
  const { playing, error, toggle } = useVoicePlayer(c.app.session, media);
  return (
    <View style={[s.card, s.voice, mine ? s.mine : s.theirs]}>
      <Pressable
        role="button"
        aria-label={playing ? 'Pausar áudio' : 'Tocar áudio'}
        onPress={toggle}
        hitSlop={8}
        style={[s.play, mine && s.minePlay]}
      >
        <Icon n={playing ? 'pause' : 'play'} s={16} c={mine ? t.pr : t.onPr} />
      </Pressable>
      {error ? (
        <Text role="alert" accessibilityLiveRegion="assertive" style={[s.detail, s.trouble, mine && s.onMine]}>
          {again(error)}
        </Text>
      ) : (
        <>
          <View aria-hidden style={s.wave}>
            {cardBars(media.waveform).map((height, bar) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a bar is known by its place
              <View key={bar} style={[s.bar, mine && s.mineBar, { height }]} />
            ))}
          </View>
          <Text style={[s.duration, mine && s.onMine]}>{fmtDur(media.duration)}</Text>
        </>
      )}
    </View>
  );
}

/**
 * A single corner's radius wins over the general one whatever their order, so the file's 16 and
 * the voice card's 18 hold for three corners and 6 for the one at the sender's side. On own
 * messages the play button swaps its colours, since the usual disc would vanish against a card of
 * the same colour. The bars have no height here; each gets its own when drawn.
 */
const makeStyles = styles((t) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    borderWidth: 1,
    borderColor: t.bd,
    backgroundColor: t.card,
  },
  theirs: { borderBottomLeftRadius: 6 },
  mine: { borderColor: t.pr, borderBottomRightRadius: 6, backgroundColor: t.pr },
  pressed: { opacity: 0.75 },
  file: { maxWidth: 300, padding: 10, paddingRight: 14, borderRadius: 16 },
  icon: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 36,
    height: 36,
    borderRadius: 10,
    backgroundColor: t.sec,
  },
  mineIcon: { backgroundColor: `${t.onPr}24` },
  text: { flexShrink: 1, gap: 1 },
  name: { fontFamily: t.font, fontSize: t.textSize, fontWeight: '700', color: t.fg },
  detail: { fontFamily: t.font, fontSize: 12, color: t.mf },
  onMine: { color: t.onPr },
  trouble: { flex: 1 },
  voice: {
    width: 230,
    paddingVertical: 9,
    paddingHorizontal: 11,
    borderRadius: 18,
  },
  play: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 30,
    height: 30,
    borderRadius: 15,
    backgroundColor: t.pr,
  },
  minePlay: { backgroundColor: t.onPr },
  wave: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', height: 20 },
  bar: { width: 3, borderRadius: 2, backgroundColor: t.mf, opacity: 0.8 },
  mineBar: { backgroundColor: t.onPr },
  duration: { fontFamily: t.font, fontSize: 11.5, fontVariant: ['tabular-nums'], color: t.mf },
}));
