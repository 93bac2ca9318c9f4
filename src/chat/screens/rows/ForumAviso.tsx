/*
 * Shows a forum notice as one card that works as a single button and navigates to the place worked
 * out from the room and the notice. Its first text names the author, what happened and when. A
 * reply adds a quote of the text it answers, if that has a body, and the notice's own body follows
 * as a short preview.
 */
import { Pressable, Text, View } from 'react-native';
import { hhmm } from '../../../base/dates';
import { Quote } from '../../../community/screens/forum/Quote';
import type { ChatLine, ForumNotice } from '../../../session/records';
import { avisoForumDestino, avisoForumTitulo } from '../../../text/forumNotice';
import { RichText } from '../../../text/screens/RichText';
import { readableAccent } from '../../../themes/contrast';
import { useFont } from '../../../ui/font';
import { nickInk } from '../../../ui/ink';
import { styles, useStyles } from '../../../ui/theme';
import type { RowContext } from '../../rowContext';

/** A notice in the channel's chat of a new topic or reply in its forum, which opens there. */
export function ForumAviso({ c: { app, roomId, t }, l, forum }: { c: RowContext; l: ChatLine; forum: ForumNotice }) {
  const s = useStyles(makeStyles);
  const f = useFont(app.irc);
  // The name stands on the card, so its colour is adjusted against the card's own background,
  // `sec`. Change the two together.
  const color = readableAccent(nickInk(l.sender, t), { fg: t.fg, card: t.sec });
  // Shared by the spoken label and the visible text, so that both say the same.
  const sentence = avisoForumTitulo(forum);
  return (
    <Pressable
      role="button"
      aria-label={`${l.senderName} ${sentence}. Abrir no fórum`}
      onPress={() => app.nav.push(avisoForumDestino(roomId, forum))}
      style={({ pressed }) => [s.card, pressed && s.pressed]}
    >
      <Text numberOfLines={4} style={s.line}>
        <Text style={{ fontWeight: '700', color }}>{l.senderName}</Text> {sentence} · {hhmm(l.ts)}
      </Text>
      {forum.kind === 'reply' && !!forum.to?.body && <Quote {...forum.to} />}
      {!!forum.body && (
        <View {...INERT} style={s.body}>
          <RichText text={forum.body} t={t} f={f} size={13} />
        </View>
      )}
    </Pressable>
  );
}

/** Links inside the text take neither presses nor the keyboard focus from the card. */
const INERT = { inert: true } as object;

/**
 * A long body is cut at a height of 62, without an ellipsis. `inert` is a web attribute;
 * `pointerEvents` keeps touches off the body on native platforms as well.
 */
const makeStyles = styles((t) => ({
  card: { gap: 4, paddingHorizontal: 10, paddingVertical: 8, borderRadius: 10, backgroundColor: t.sec },
  pressed: { backgroundColor: t.bd },
  line: { fontFamily: t.font, fontSize: 12, lineHeight: 17, color: t.mf },
  body: { maxHeight: 62, overflow: 'hidden', pointerEvents: 'none' },
}));
