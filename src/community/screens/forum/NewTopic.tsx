/*
 * Renders the sheet in which a new forum topic is written and published. Title, text, category and
 * attachments all come from one draft: the controls write to it through `change`, and the render
 * derives from it what may be sent. Publishing waits for the uploads, creates the post, drops the
 * draft and only then tells the caller. Closing the sheet itself leaves the draft alone, while
 * "Cancelar" drops it.
 */
import type { AppContext } from '../../../app/context';
import { tooLong, units } from '../../../base/strings';
import { closing } from '../../../ui/ask';
import { Botao } from '../../../ui/Botao';
import { Field } from '../../../ui/form/controls';
import { Outcome } from '../../../ui/Outcome';
import { useIsShown } from '../../../ui/useIsShown';
import type { CommunitySettings } from '../../features';
import { TOPIC_TITLE_MAX } from '../../forum';
import { tituloDoTopico } from '../../forumAttachments';
import { useDraft } from '../../services/useDraft';
import { Buttons, Choices, FormSheet, SendBtn } from '../form';
import { RichEditor } from './RichEditor';

interface Props {
  app: AppContext;
  roomId: string;
  forum: CommunitySettings['forum'];
  /** The category that is chosen at first; empty for none. */
  category: string;
  onClose(): void;
  /** Called also when the sheet was closed meanwhile, but then without `postId`. */
  onPublished(postId?: string): void;
}

/**
 * `category` is missing here on purpose: undefined means that nothing was chosen yet, which
 * differs from the empty string of "Nenhuma".
 */
const BLANK: { title: string; text: string; category?: string } = { title: '', text: '' };

/** Only "Cancelar" discards the draft: a tap beside the sheet is easily a slip. */
export function NewTopic({ app: { session }, roomId, forum, category: atFirst, onClose, onPublished }: Props) {
  // The topic has no post ID while it is being written, so the room's ID also stands where
  // `ReplyComposer` passes the ID of its topic.
  const { fields, change, anexos, sending, error, send, drop } = useDraft(session, roomId, roomId, BLANK);
  // The default steps in only for undefined. With "dicas" chosen at first, picking "Nenhuma"
  // stores an empty string, and that stays instead of falling back to "dicas".
  const { text, category = atFirst } = fields;
  // The title sent is derived from the typed one and the attachments, and "Publicar" is disabled
  // while it is empty. The length check below looks at the typed title alone.
  const title = tituloDoTopico(fields.title, anexos.list);
  const excess = tooLong(fields.title, TOPIC_TITLE_MAX, units);
  const isShown = useIsShown();

  const publish = () =>
    send(async () => {
      // The uploads are awaited before `forumPost` is called. If either fails, the two lines below
      // don't run, so the draft is kept for another try.
      const postId = await session.forumPost(roomId, title, text, category, await anexos.uploaded());
      drop();
      // Asked after the waiting, since the sheet may have been closed during the request.
      onPublished(isShown() ? postId : undefined);
    }, 'não deu para publicar');
  // Spaces alone count as blank, and so does a draft in which only the category was changed.
  // `closing` then gets false in place of the question.
  const isBlank = !fields.title.trim() && !text.trim() && !anexos.list.length;
  const cancel = closing(!isBlank && 'Descartar este tópico?', () => {
    drop();
    onClose();
  });

  const foot = (
    <>
      <Outcome error={error} />
      <Buttons>
        <Botao label="Cancelar" disabled={sending} onPress={cancel} />
        <SendBtn
          flex
          label="Publicar"
          busyLabel="Publicando…"
          busy={sending}
          disabled={!title || !!excess || anexos.subindo > 0}
          onPress={publish}
        />
      </Buttons>
    </>
  );
  return (
    <FormSheet icon="forum" title={`Novo tópico em ${forum.label.toLowerCase()}`} onClose={onClose} foot={foot}>
      <Field
        label="Título"
        placeholder="Título"
        value={fields.title}
        onChangeText={(typed) => change({ title: typed })}
        excess={excess}
        autoCapitalize="sentences"
        autoFocus
      />
      <RichEditor
        value={text}
        onChange={(typed) => change({ text: typed })}
        placeholder="Texto (opcional): use a barra para formatar"
        minHeight={120}
        anexos={anexos}
      />
      {forum.categories.length > 0 && (
        <Choices
          label="Categoria"
          options={[
            { value: '', label: 'Nenhuma' },
            ...forum.categories.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={category}
          onChange={(id) => change({ category: id })}
        />
      )}
    </FormSheet>
  );
}
