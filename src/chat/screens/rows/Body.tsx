/*
 * Chooses how the content of a message is drawn, trying three forms in order: a special card, a
 * media attachment, then text. The first that fits wins. Removed lines skip the attachment and end
 * up as a short notice, and marks for failed or edited lines are added by `Suffix`.
 */
import { Text, View } from 'react-native';
import { captionOf } from '../../../media/fileNames';
import type { ChatLine } from '../../../session/records';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { RowContext } from '../../rowContext';
import { cardOf } from './lineCards';
import { MediaCard } from './MediaCard';
import { MessageText } from './MessageText';
import { Suffix } from './Suffix';

interface Props {
  c: RowContext;
  l: ChatLine;
  /** On the user's own bubble. */
  mine?: boolean;
  /**
   * The text colour for ordinary messages. Captions use the theme's foreground instead, as they
   * stand outside the coloured text.
   */
  color: string;
  lineHeight?: number;
}

/** The content of a line: its card, its attachment or its text. */
export function Body({ c, l, mine, color, lineHeight }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The notice for a removed message is not the sender's text, so it keeps the normal font even
  // when messages are set in monospace.
  const ff = c.opts.monoMessages && !l.removed ? t.mono : undefined;
  // Asked before anything else, so a line that has a card shows neither its attachment nor its
  // body.
  const Card = cardOf(l);
  if (Card) {
    return (
      <View style={s.card}>
        <Card app={c.app} roomId={c.roomId} l={l} />
      </View>
    );
  }
  if (l.media && !l.removed) {
    // An empty caption draws no text block. A failed attachment gets its suffix below the media,
    // whether or not there is a caption.
    const caption = captionOf(l);
    return (
      <View style={s.media}>
        <View style={[s.attachment, l.failed && s.unsent]}>
          <MediaCard c={c} l={l} mine={mine} />
        </View>
        {!!caption && (
          <View style={s.caption}>
            <MessageText
              body={caption}
              ff={ff}
              color={t.fg}
              lineHeight={lineHeight}
              suffix={l.edited && <Suffix l={l} />}
            />
          </View>
        )}
        {l.failed && <Suffix l={l} />}
      </View>
    );
  }
  // A removed emote loses its "* name" prefix and reads just "mensagem apagada". It is still
  // italic, because it counts as quiet.
  const isEmote = l.kind === 'emote' && !l.removed;
  // Quiet lines are set in italics and the muted colour. On the user's own bubble the given
  // `color` stays, since it was chosen for that background.
  const isQuiet = !!(l.removed || l.undecryptable);
  return (
    <>
      {l.question && (
        <View style={s.question}>
          <Text aria-label="Pergunta" style={s.questionText}>
            pergunta
          </Text>
        </View>
      )}
      <MessageText
        body={l.removed ? 'mensagem apagada' : l.body}
        ff={ff}
        color={isQuiet && !mine ? t.mf : color}
        lineHeight={lineHeight}
        mine={mine}
        italic={isEmote || isQuiet}
        prefix={isEmote && `* ${l.senderName} `}
        suffix={(l.failed || (l.edited && !l.removed)) && <Suffix l={l} mine={mine} />}
      />
    </>
  );
}

const makeStyles = styles((t) => ({
  card: { marginVertical: 2 },
  media: { alignItems: 'flex-start', marginTop: 2 },
  attachment: { maxWidth: '100%' },
  caption: { maxWidth: '100%', marginVertical: 4 },
  // A press goes to the line, which is sent again.
  unsent: { pointerEvents: 'none' },
  question: {
    alignSelf: 'flex-start',
    marginBottom: 4,
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 99,
    backgroundColor: t.sec,
  },
  questionText: { fontFamily: t.font, fontSize: 11, fontWeight: '700', color: t.fg },
}));
