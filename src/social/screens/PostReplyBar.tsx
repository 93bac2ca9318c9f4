/*
 * Draws the field under a post and sends what is typed in it. The draft, its error and its busy
 * state come from `useReplyDraft`; this component adds the mention, the notice after sending and
 * the choice of where the answer goes. The parent drives it through the ref, whose `begin` edits
 * the draft and focuses the field. Button and keyboard both end in `submit`.
 */
import { type ComponentRef, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { type TextInput, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { localpart } from '../../text/nick';
import { Avatar } from '../../ui/Avatar';
import { IconBtn } from '../../ui/IconBtn';
import { Outcome } from '../../ui/Outcome';
import { ReplyInput } from '../../ui/ReplyInput';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useKept } from '../../ui/useKept';
import { canThread, REPLY_ERROR, replyPost } from '../postActions';
import type { SocialPost } from '../posts';
import { replyInPrivate } from '../services/replyInPrivate';
import { useReplyDraft } from '../services/usePostDraft';

export interface ReplyField {
  /** Focuses the field; with a person, puts a mention of them before what is typed, in the place of the last one. */
  begin(userId?: string): void;
}

interface Props {
  ref: Ref<ReplyField>;
  app: AppContext;
  post: SocialPost;
  /** The author's name. */
  name: string;
  onSent(): void;
}

/** Where a post is answered: in its thread, or, where there are none, in the private conversation with its author. */
export function PostReplyBar({ ref, app, post, name, onSent }: Props) {
  const { session, api } = app;
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { text, busy, error, canSend, type, send, beginNext } = useReplyDraft(session, post);
  // Turns the placeholder into a confirmation. A placeholder shows only in an empty field, so the
  // notice never covers a draft.
  const [wasSent, setWasSent] = useState(false);
  // The mention that `begin` put in last, with its trailing space. The key contains the post's id,
  // so that posts don't share it.
  const [mention, setMention] = useKept(session, `mention ${post.id}`, '');
  const input = useRef<ComponentRef<typeof TextInput>>(null);
  // Typing and `begin` both change the text through here, which ends the confirmation of the last
  // answer.
  const write = (typed: string) => {
    setWasSent(false);
    type(typed);
  };
  // Has no dependency list, so the handle is renewed after each render. `begin` reads `mention`,
  // and a handle kept from the first render would not recognize later mentions and would pile them
  // up.
  useImperativeHandle(ref, () => ({
    begin(userId) {
      if (userId) {
        const next = `@${localpart(userId)} `;
        const typed = beginNext();
        write(next + (typed.startsWith(mention) ? typed.slice(mention.length) : typed));
        setMention(next);
      }
      input.current?.focus();
    },
  }));

  // `onSent` waits for the reply to be accepted, since the parent loads the thread again on it. A
  // rejection goes on to `send`.
  const inThread = async (body: string) => {
    await replyPost(api, post.id, body);
    onSent();
  };
  // Doesn't call `onSent`: a private message adds nothing to the thread.
  const inPrivate = (body: string) => replyInPrivate(app, post, 'publicação', body);
  // The confirmation is set only when `send` resolves to a truthy value.
  const submit = async () => (await send(canThread(api) ? inThread : inPrivate, REPLY_ERROR)) && setWasSent(true);

  const label = `Responder a ${name}`;
  const sent = canThread(api) ? 'Resposta publicada' : `Enviado para ${name} na conversa`;
  return (
    <View style={s.bar}>
      <Outcome error={error} />
      <View style={s.row}>
        <Avatar id={session.userId} name={session.myName()} size={32} />
        <ReplyInput
          ref={input}
          label={label}
          placeholder={wasSent ? sent : label}
          value={text}
          onChangeText={write}
          onSend={submit}
        />
        {!!text.trim() && (
          <IconBtn
            n="send"
            size={40}
            label="Enviar"
            bg={t.pr}
            color={t.onPr}
            disabled={busy || !canSend}
            onPress={submit}
          />
        )}
      </View>
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: { gap: 8, paddingHorizontal: 16, paddingVertical: 8, borderTopWidth: 1, borderTopColor: t.bd },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
}));
