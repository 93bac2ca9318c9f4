/*
 * Lets the user write a reply to a topic, or to one of its replies, and sends it. What is typed,
 * the reply being answered and the size of the composer are kept together in a draft, so both
 * layouts work on the same state. The parent picks the reply to answer through the ref and is told
 * by `onSent` when the reply has gone out. After sending, only what was added during the request
 * is kept in the fields.
 */
import { type ComponentRef, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { Text, type TextInput, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { richPlain } from '../../../text/richText';
import { fontOf } from '../../../ui/font';
import { IconBtn } from '../../../ui/IconBtn';
import { Outcome } from '../../../ui/Outcome';
import { ReplyInput } from '../../../ui/ReplyInput';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { replyText, type TopicReply } from '../../forum';
import { useDraft } from '../../services/useDraft';
import { SendBtn } from '../form';
import { RichEditor } from './RichEditor';

/**
 * The parent holds this handle because the button for answering is in the list, outside the
 * composer.
 */
export interface ReplyBox {
  /** Makes the text in the composer an answer to this reply. */
  answer(reply: TopicReply): void;
}

interface Props {
  ref: Ref<ReplyBox>;
  app: AppContext;
  roomId: string;
  postId: string;
  /** An error of the screen around it, shown in the same place as the composer's own. */
  error: string;
  onSent(): void;
}

/**
 * `to` holds the whole reply and not just its ID, since its sender and text are shown above the
 * field.
 */
const BLANK: { text: string; to?: TopicReply; isFull?: boolean } = { text: '' };

/** The composer of a topic: one line at first, and the whole editor on request. */
export function ReplyComposer({ ref, app: { session }, roomId, postId, error: other, onSent }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { fields, setFields, change, anexos, sending, error, send } = useDraft(session, roomId, postId, BLANK);
  const { text, to } = fields;
  // Attachments force the whole editor, as the single line has no place to show or manage them.
  const isFull = fields.isFull || anexos.list.length > 0;
  // Keeps the value of the first render. A draft that opens in the whole editor therefore doesn't
  // grab the focus, but switching to that editor later does, because the user asked for it.
  const [wasFull] = useState(isFull);
  // Given to the single-line field only. While the whole editor is shown it is empty, and `answer`
  // then sets the reply without moving the focus.
  const input = useRef<ComponentRef<typeof TextInput>>(null);
  // There is no dependency list, so the handle is renewed on each render and uses the current
  // `change`.
  useImperativeHandle(ref, () => ({
    answer(reply) {
      change({ to: reply });
      input.current?.focus();
    },
  }));

  // `text` and `to` belong to the render in which sending began. The fields can change during the
  // two waits, so they are compared with these values afterwards.
  const reply = async () => {
    // A failure here leaves the text, the attachments and the answered reply as they were, since
    // the clearing comes after it.
    await session.forumReply(roomId, postId, text, await anexos.uploaded(), to?.id);
    anexos.clear();
    setFields((now) => {
      // Removes just what was sent. If "Oi" was sent and the field now holds "Oi, gente", then ",
      // gente" remains. If the beginning itself was edited, the text no longer starts with "Oi"
      // and is kept whole.
      const since = now.text.startsWith(text) ? now.text.slice(text.length).trimStart() : now.text;
      // Another reply picked meanwhile stays picked. The composer shrinks back to one line unless
      // text is left.
      return { text: since, to: now.to === to ? undefined : now.to, isFull: now.isFull && !!since };
    });
    onSent();
  };
  // Attachments alone are enough to send. With neither them nor any text beyond spaces, the
  // expression ends before `send`, which matters for the whole editor, whose button isn't disabled
  // by empty text.
  const submit = () => (text.trim() || anexos.list.length) && send(reply, 'não deu para responder');

  const placeholder = to ? `Responder a ${to.senderName}` : 'Responder no tópico';
  // Both layouts share this, so switching between them loses no text.
  const write = (typed: string) => change({ text: typed });
  return (
    <View style={s.bar}>
      <Outcome error={other || error} />
      {to && (
        <View style={s.row}>
          <Text numberOfLines={1} style={s.answering}>
            Respondendo a <Text style={s.name}>{to.senderName}</Text>: {richPlain(replyText(to))}
          </Text>
          <IconBtn n="x" size={30} label="Cancelar resposta" color={t.mf} onPress={() => change({ to: undefined })} />
        </View>
      )}
      {isFull ? (
        <>
          <RichEditor
            value={text}
            onChange={write}
            placeholder={placeholder}
            anexos={anexos}
            minHeight={44}
            fontSize={14.5}
            autoFocus={!wasFull}
          />
          <SendBtn
            label="Responder"
            name="Enviar resposta"
            busy={sending}
            disabled={anexos.subindo > 0}
            onPress={submit}
          />
        </>
      ) : (
        <View style={s.row}>
          <ReplyInput
            ref={input}
            label="Responder no tópico"
            placeholder={placeholder}
            value={text}
            onChangeText={write}
            onSend={submit}
          />
          <IconBtn
            n="paperclip"
            size={40}
            label="Formatar e anexar"
            color={t.mf}
            onPress={() => change({ isFull: true })}
          />
          <IconBtn
            n="send"
            size={40}
            label="Enviar resposta"
            bg={t.pr}
            color={t.onPr}
            disabled={sending || !text.trim()}
            onPress={submit}
          />
        </View>
      )}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    bar: {
      gap: 8,
      paddingHorizontal: 12,
      paddingVertical: 8,
      borderTopWidth: 1,
      borderTopColor: t.bd,
      backgroundColor: t.card,
    },
    row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    answering: f(13, { flex: 1, color: t.mf }),
    name: { fontWeight: '700', color: t.fg },
  };
});
