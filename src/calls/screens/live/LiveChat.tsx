/*
 * Draws the live's chat lines and the field that writes new ones. The list is worked out afresh on
 * each render: lines from blocked users are dropped, the rest pass through `marcarVistas` and
 * `chatVisivel`, and `proximaExpiracao` gives the wait until the next change. A timer then renders
 * again, so that a line can go even while the chat is quiet. The field keeps its text in a draft
 * tied to the post and sends through `ctl.sendChat`.
 */
import { useEffect, useReducer, useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { withTurnsClosed } from '../../../base/strings';
import { Redondo, SHADE, Trouble, Words } from '../../../media/screens/Darkroom';
import type { SocialPost } from '../../../social/posts';
import { nameOf } from '../../../social/postView';
import { usePostDraft } from '../../../social/services/usePostDraft';
import { useSession } from '../../../ui/useSession';
import { liveChatExcess } from '../../liveChat';
import { chatVisivel, marcarVistas, proximaExpiracao } from '../../liveView';
import type { Live } from '../../services/useLive';

const EXPIRY_SLACK_MS = 50;

/** Room for the longest text that can be sent, on a phone that stands upright. */
const LINES_MAX = 16;
const LINES_LOW = 4;

interface Props extends Live {
  app: AppContext;
  post: SocialPost;
  /** The window has little height. */
  isLow: boolean;
}

/** The newest chat lines above the field. Each one expires. */
export function LiveChat({ app, post, st, ctl, isLow }: Props) {
  // Made once and handed to `marcarVistas` on each render; a new map per render would lose what it
  // holds about earlier lines.
  const [seen] = useState(() => new Map<string, number>());
  const [, wake] = useReducer((count: number) => count + 1, 0);
  const now = Date.now();
  const blocked = useSession(app.session, (of) => of.blockedUsers());
  const lines = st.chat.filter(({ from }) => !blocked.includes(from));
  const shown = chatVisivel(marcarVistas(lines, seen, now), now);
  const wait = proximaExpiracao(shown, now);
  // There is no dependency list, so each render replaces the timer with one for the current
  // `wait`. With a wait of 2000 the next render comes after 2050 ms; with null there is no timer,
  // and clearing undefined does nothing.
  useEffect(() => {
    const timer = wait === null ? undefined : setTimeout(wake, wait + EXPIRY_SLACK_MS);
    return () => clearTimeout(timer);
  });

  return (
    <>
      <View role="log" aria-label="Chat ao vivo" aria-live="polite" style={s.lines}>
        {shown.map(({ id, from, text }) => (
          <View key={id} style={s.bubble}>
            <Words numberOfLines={isLow ? LINES_LOW : LINES_MAX} style={s.line}>
              <Words style={s.name}>{withTurnsClosed(nameOf(app.session, from))}</Words> {text}
            </Words>
          </View>
        ))}
      </View>
      <Field app={app} post={post} ctl={ctl} />
    </>
  );
}

function Field({ app: { session }, post, ctl }: Omit<Props, 'st' | 'isLow'>) {
  const draft = usePostDraft(session, `live ${post.id}`, liveChatExcess);
  const send = () => draft.send((text) => ctl.sendChat(text, session.myName()), '');
  return (
    <>
      <Trouble text={draft.error} />
      <View style={s.box}>
        <TextInput
          aria-label="Mensagem no chat ao vivo"
          placeholder="Comente na live…"
          placeholderTextColor="#d5d6db"
          enterKeyHint="send"
          blurOnSubmit={false}
          value={draft.text}
          onChangeText={draft.type}
          onSubmitEditing={send}
          style={s.field}
        />
        {!!draft.text.trim() && <Redondo n="send" label="Enviar" disabled={!draft.canSend} onPress={send} />}
      </View>
    </>
  );
}

/**
 * The lines sit at the bottom of a box that may shrink, so when height runs out the overflow is
 * cut at the top, away from the newest line.
 */
const s = StyleSheet.create({
  lines: {
    flexShrink: 1,
    overflow: 'hidden',
    justifyContent: 'flex-end',
    alignItems: 'flex-start',
    gap: 4,
    marginRight: 80,
    pointerEvents: 'none',
  },
  bubble: {
    maxWidth: '100%',
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: 12,
    backgroundColor: SHADE,
  },
  line: { lineHeight: 19, writingDirection: 'ltr' },
  name: { fontWeight: '700' },
  box: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingHorizontal: 16,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,.3)',
    backgroundColor: SHADE,
    fontSize: 15,
    color: '#fff',
  },
});
