/*
 * Shows the thread of a post below its card and lets the user add to it. `useThread` supplies the
 * replies, while `useReplyDraft` holds the text being typed and the state of sending. A sent reply
 * isn't inserted by hand: the thread is loaded again and the list is drawn from that answer.
 */
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Answered } from '../../ui/Answered';
import { Avatar } from '../../ui/Avatar';
import { Botao } from '../../ui/Botao';
import { fontOf } from '../../ui/font';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles } from '../../ui/theme';
import { REPLY_ERROR, replyPost } from '../postActions';
import type { SocialPost } from '../posts';
import { ago } from '../postView';
import { useName } from '../services/useName';
import { useReplyDraft } from '../services/usePostDraft';
import { useThread } from '../services/useThread';
import { GrowingField } from './GrowingField';
import { LISTED_LINES, PostText } from './PostText';

/**
 * Measured in UTF-16 units of the body. A reply of exactly 200 is still laid out at once; from 201
 * on it gets `LONG_REPLY`.
 */
const LONG = 200;
/** A browser lays out long replies only near the screen, and until then takes them for as high as their lines allow. */
const LONG_REPLY = { contentVisibility: 'auto', containIntrinsicHeight: 'auto 282px' } as object;

/** The replies of a post under its card, with a field for one more. */
export function InlineReplies({ app, post, onClose }: { app: AppContext; post: SocialPost; onClose(): void }) {
  const { session, api } = app;
  const s = useStyles(makeStyles);
  const name = useName(session, post.author);
  const thread = useThread(app, post.id);
  const { text, busy, error, canSend, type, send } = useReplyDraft(session, post);
  // The thread reloads only if `send` resolves to something truthy. Otherwise the list stays as it
  // is, and `error` is shown under the form.
  const reply = async () => (await send((body) => replyPost(api, post.id, body), REPLY_ERROR)) && thread.load();
  // The form stands outside `Answered`, so the field is there whatever state the thread is in.
  return (
    <View style={s.area}>
      <Answered answer={thread}>
        {(loaded) => loaded?.replies.map((one) => <Reply key={one.id} app={app} reply={one} />)}
      </Answered>
      <View style={s.form}>
        <GrowingField
          aria-label="Sua resposta"
          placeholder={`Responder a ${name}…`}
          value={text}
          onChangeText={type}
          from={38}
          to={110}
          style={s.field}
        />
        <Botao small primary label="Responder" disabled={!canSend} busy={busy} onPress={reply} />
      </View>
      <Outcome error={error} />
      <Pressable role="button" hitSlop={8} onPress={onClose} style={s.hide}>
        <Text style={s.muted}>Ocultar respostas</Text>
      </Pressable>
    </View>
  );
}

/**
 * The age is reckoned from the session's server time, so a wrong device clock doesn't distort it
 * directly. It is worked out while rendering and doesn't advance by itself.
 */
function Reply({ app: { session }, reply }: { app: AppContext; reply: SocialPost }) {
  const s = useStyles(makeStyles);
  const name = useName(session, reply.author);
  return (
    <View style={[s.reply, reply.body.length > LONG && LONG_REPLY]}>
      <Avatar id={reply.author} name={name} size={28} />
      <View style={s.words}>
        <Text numberOfLines={1} style={s.name}>
          {name} <Text style={s.muted}>{ago(reply.created, session.serverNow())}</Text>
        </Text>
        <PostText body={reply.body} size={14} numberOfLines={LISTED_LINES} />
      </View>
    </View>
  );
}

/**
 * The field's numbers belong together: one line of 20, two paddings of 8 and two borders of 1 make
 * 38, the `from` height above, and the radius of 19 is half of that. At the maximum of 110 there
 * is room for 92 of text, about four and a half lines. Change one and the others need adjusting.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    area: { gap: 10, marginTop: 4, paddingTop: 12, borderTopWidth: 1, borderTopColor: t.bd },
    reply: { flexDirection: 'row', gap: 10 },
    words: { flex: 1, overflow: 'hidden' },
    name: f(13.5, { fontWeight: '700' }),
    muted: f(13, { fontWeight: '400', color: t.mf }),
    form: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    field: f(14.5, {
      lineHeight: 20,
      paddingHorizontal: 14,
      paddingVertical: 8,
      borderWidth: 1,
      borderColor: t.bd,
      borderRadius: 19,
      backgroundColor: t.bg,
    }),
    hide: { alignSelf: 'flex-start', paddingVertical: 4, borderRadius: 4 },
  };
});
