/*
 * Draws one reply as a card: avatar, name with its role, age, the quoted post if there is one,
 * text, files and the actions. The data comes in as props, and the sender's power is read from the
 * session. The card changes nothing itself: both actions hand the reply back to the parent, which
 * answers it or marks it as the solution.
 */
import { memo } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { richPlain } from '../../../text/richText';
import { RichText } from '../../../text/screens/RichText';
import { mix } from '../../../themes/contrast';
import { Avatar } from '../../../ui/Avatar';
import { Count } from '../../../ui/Count';
import { fontOf, useFont } from '../../../ui/font';
import { RoleName } from '../../../ui/RoleName';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useSession } from '../../../ui/useSession';
import { replyText, type TopicReply } from '../../forum';
import { Files } from './Files';
import { Quote } from './Quote';

interface Props {
  app: AppContext;
  roomId: string;
  reply: TopicReply;
  /**
   * Ready text instead of a time, so that the passing of time redraws a card only when its words
   * change.
   */
  ago: string;
  isSolution: boolean;
  /** Highlighted, since the screen was opened to show this reply. */
  isLit: boolean;
  onAnswer(reply: TopicReply): void;
  /**
   * Left out for those who may not choose a solution. The button is also absent on the reply that
   * is the solution already.
   */
  onSolve?(reply: TopicReply): void;
}

/**
 * `memo` compares the props one by one, so the parent has to pass the same functions on each
 * render, as `Topico` does with `useCallback`. A new arrow function per render would redraw all
 * the mounted cards each time.
 */
export const Reply = memo(function Reply({ app, roomId, reply, ago, isSolution, isLit, onAnswer, onSolve }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const f = useFont(app.irc);
  const { sender, senderName, body, replyTo, attachments } = reply;
  // Read through `useSession` and not from the reply, which has no such field in use here: the
  // power depends on the room as well as on the sender.
  const power = useSession(app.session, (of) => of.powerOf(roomId, sender));
  // `label` is the short visible word, and `name` is what a screen reader says. The name includes
  // the sender, since a list full of buttons that just say "Responder" couldn't be told apart.
  const action = (label: string, name: string, act: (reply: TopicReply) => void) => (
    <Pressable role="button" aria-label={name} hitSlop={6} onPress={() => act(reply)} style={s.action}>
      <Text style={s.actionText}>{label}</Text>
    </Pressable>
  );
  // The label sums up the whole card in plain text. For a solution by Ana with the age "2 h" it
  // begins "Solução, Ana, 2 h:", followed by the text that `replyText` gives, without formatting.
  return (
    <View
      role="article"
      aria-label={`${isSolution ? 'Solução, ' : ''}${senderName}, ${ago}: ${richPlain(replyText(reply))}`}
      style={[s.reply, isSolution && s.solution, isLit && s.lit]}
    >
      <Avatar id={sender} name={senderName} size={30} />
      <View style={s.words}>
        <View style={s.head}>
          <RoleName power={power} name={senderName} t={t} style={s.name} />
          {isSolution && <Count label="solução" color={t.ok} />}
          <Text style={s.ago}>{ago}</Text>
        </View>
        {replyTo && <Quote {...replyTo} />}
        {!!body && <RichText text={body} t={t} f={f} size={14} />}
        <Files session={app.session} attachments={attachments} />
        <View style={s.actions}>
          {action('Responder', `Responder a ${senderName}`, onAnswer)}
          {onSolve && !isSolution && action('É a solução', `Marcar a resposta de ${senderName} como solução`, onSolve)}
        </View>
      </View>
    </View>
  );
});

/**
 * `lit` is applied after `solution`, so a highlighted solution keeps its coloured border but takes
 * the background of the highlight.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  // The left margin of -6 on `actions` cancels the padding of 6 in each `action`, so the first
  // button's words line up with the text above while its touch area stays wider.
  return {
    reply: {
      flexDirection: 'row',
      gap: 10,
      marginTop: 8,
      marginHorizontal: 12,
      paddingHorizontal: 12,
      paddingTop: 12,
      paddingBottom: 4,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: look === 'compact' ? 4 : t.radius,
      backgroundColor: t.card,
    },
    solution: { borderColor: t.ok, backgroundColor: mix(t.card, t.ok, 0.07) },
    lit: { backgroundColor: mix(t.card, t.wa, 0.14) },
    words: { flex: 1, gap: 6 },
    head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: f(14, { flexShrink: 1, fontWeight: '700' }),
    ago: f(12, { color: t.mf }),
    actions: { flexDirection: 'row', gap: 4, marginLeft: -6, marginTop: -4 },
    action: { justifyContent: 'center', minHeight: 32, paddingHorizontal: 6, borderRadius: 6 },
    actionText: f(12.5, { fontWeight: '700', color: t.prt }),
  };
});
