/*
 * Draws the opening post of a topic: category, title, author with the facts, state, text, files
 * and, for those allowed, the button that marks it resolved. It keeps no state of its own, so a
 * change of the topic shows once the parent passes in a new one.
 */
import { Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { answersText } from '../../../chat/timelineRows';
import { RichText } from '../../../text/screens/RichText';
import { Avatar } from '../../../ui/Avatar';
import { Botao } from '../../../ui/Botao';
import { fontOf, useFont } from '../../../ui/font';
import { Tag } from '../../../ui/Tag';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import type { ForumTopic } from '../../forum';
import { dayTime } from '../../forumTexts';
import { Files } from './Files';

interface Props {
  app: AppContext;
  topic: ForumTopic;
  /**
   * Without a name, or with an empty one, the whole row is left out, so no gap remains above the
   * title.
   */
  category?: string;
  /** For those who may mark it resolved, and open it again. */
  onResolve?(): void;
}

/** The opening post of a topic. */
export function TopicHead({ app: { session, irc }, topic, category, onResolve }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const f = useFont(irc);
  const { title, body, sender, senderName, ts, replies, resolved, attachments } = topic;
  // Used twice: joined by commas behind the author's name for screen readers, and by dots in the
  // visible line. The time is worded relative to the server's clock, not the device's.
  const facts = [dayTime(ts, session.serverNow()), answersText(replies.length)];
  // `!!` turns an empty text into false. A bare string directly in a `View` is not allowed in
  // React Native, and a topic may well have no text. The button only reports the press: whether
  // that resolves or reopens the topic is decided by the parent from the same `resolved` that
  // picks the label here.
  return (
    <View style={s.head}>
      {!!category && (
        <View style={s.row}>
          <Tag label={category} />
        </View>
      )}
      <Text role="heading" aria-level={2} selectable style={s.title}>
        {title}
      </Text>
      <View role="group" aria-label={[senderName, ...facts].join(', ')} style={s.row}>
        <Avatar id={sender} name={senderName} size={24} />
        <Text style={s.facts}>
          <Text style={s.author}>{senderName}</Text> · {facts.join(' · ')}
        </Text>
      </View>
      {resolved && (
        <View style={s.row}>
          <Tag label="Resolvido" icon="check" tone="ok" />
        </View>
      )}
      {!!body && <RichText text={body} t={t} f={f} />}
      <Files session={session} attachments={attachments} />
      {onResolve && (
        <View style={s.row}>
          <Botao small icon="check" label={resolved ? 'Reabrir tópico' : 'Marcar como resolvido'} onPress={onResolve} />
        </View>
      )}
    </View>
  );
}

/**
 * `facts` needs `minWidth: 0` beside its flex, so that a long name wraps next to the avatar
 * instead of pushing the row wider.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    head: {
      gap: 10,
      marginBottom: 4,
      padding: 16,
      borderBottomWidth: 1,
      borderBottomColor: t.bd,
      backgroundColor: t.card,
    },
    row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    title: f(22, { fontFamily: t.display, fontWeight: '700', letterSpacing: -0.3 }),
    facts: f(13, { flex: 1, minWidth: 0, color: t.mf }),
    author: { fontWeight: '700', color: t.fg },
  };
});
