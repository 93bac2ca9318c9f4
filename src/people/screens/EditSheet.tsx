/*
 * Lets the user edit their nick, presence and status message in a draft, and change their photo at
 * once. The form shows the session's values with the edited fields laid over them; Salvar hands
 * the result to `saveProfile`, which compares it with the session again and sends the differences.
 * The photo takes its own path and does not wait for Salvar, so discarding the draft does not undo
 * it. Both paths share one `useAction`, and so one busy flag and one error.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { SheetProps } from '../../app/context';
import { escolherFoto } from '../../media/services/pickMedia';
import { release } from '../../platform/files/tempFiles';
import { presenceLabel } from '../../session/account/presence';
import type { ChatSession } from '../../session/ChatSession';
import type { PresenceState } from '../../session/records';
import { STATUS_MAX } from '../../text/commandTable';
import { NICK_MAX, nickError } from '../../text/nick';
import { PRESENCE_COLOR } from '../../ui/Avatar';
import { closing } from '../../ui/ask';
import { Botao } from '../../ui/Botao';
import { Field } from '../../ui/form/controls';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { RadioRows } from '../../ui/RadioRows';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useSession } from '../../ui/useSession';

const PRESENCES = (['online', 'unavailable', 'busy', 'offline'] as const).map((value) => ({
  value,
  label: presenceLabel(value),
  lead: <View style={{ width: 12, height: 12, borderRadius: 6, backgroundColor: PRESENCE_COLOR[value] }} />,
}));

interface Shown {
  name: string;
  status: string;
  presence: PresenceState;
}

/** The user's nick, photo, presence and status message. */
export const EditSheet = ({ open, ...props }: SheetProps) => open && <OpenEditSheet {...props} />;

/**
 * Mounted just while the sheet is open, so each opening starts with an empty draft and without the
 * note about a saved photo.
 */
function OpenEditSheet({ app: { session }, onClose }: Omit<SheetProps, 'open'>) {
  const s = useStyles(makeStyles);
  const stored: Shown = {
    name: useSession(session, (of) => of.myName()),
    status: useSession(session, (of) => of.myStatusMsg()),
    presence: useSession(session, (of) => of.myPresence()),
  };
  // Only the fields that were edited: the others follow the account, which may still be loading.
  const [edited, setEdited] = useState<Partial<Shown>>({});
  const edit = (change: Partial<Shown>) => setEdited({ ...edited, ...change });
  // The later spread wins: with `edited` as { status: 'oi' }, the name and the presence still come
  // from the session and keep following it.
  const { name, status, presence } = { ...stored, ...edited };
  const [isPhotoSaved, setPhotoSaved] = useState(false);
  const { busy, error, run } = useAction();
  // Compares values, not whether a field was touched, so typing the old name back counts as no
  // change. This decides whether closing asks before the draft is dropped; while an action is busy
  // the question is not asked.
  const isChanged = name !== stored.name || status !== stored.status || presence !== stored.presence;
  // The status field is locked while invisible, but its text stays in the draft and is still
  // passed on when saving.
  const invisible = presence === 'offline';

  const save = async () => {
    // Blanks around the name and the status are cut here, not while typing, so the user can type a
    // blank in the middle of a message.
    const saved = await run(() => saveProfile(session, { name: name.trim(), status: status.trim(), presence }));
    // After a refusal the sheet stays open with the draft intact and the error shown below the
    // fields.
    if (saved) onClose();
  };
  const changePhoto = () =>
    run(async () => {
      // Takes away the note of an earlier photo, which would otherwise stay on screen if this
      // attempt fails or is cancelled.
      setPhotoSaved(false);
      const photo = await escolherFoto();
      // Picking nothing is not an error: the action ends without a note.
      if (!photo) return;
      // The picked file is released whether the upload works or fails. `finally` passes the
      // failure on, so the note below is then not set and `run` gets the error.
      await session.setMyAvatar(photo.blob).finally(() => release(photo.uri));
      setPhotoSaved(true);
    });

  return (
    <SheetPage
      open
      onClose={closing(isChanged && !busy && 'Descartar as mudanças?', onClose)}
      title="Editar perfil"
      height="78%"
      right={<Botao small primary label="Salvar" busy={busy} onPress={save} />}
    >
      <View style={s.part}>
        <Botao label="Trocar foto" name="Trocar foto do perfil" icon="image" disabled={busy} onPress={changePhoto} />
        <Paragraph>PNG, JPG, WebP ou GIF até 5 MB.</Paragraph>
        <Outcome note={isPhotoSaved ? 'Foto salva. Outros apps a mostram; aqui aparecem as suas iniciais.' : ''} />
      </View>
      <Labelled label="Nome">
        <Field
          label="Nome"
          placeholder="Como você aparece"
          value={name}
          onChangeText={(text) => edit({ name: text })}
          autoCorrect={false}
          maxLength={NICK_MAX}
        />
        <Paragraph>Apelido de 2 a 20 caracteres, sem espaço.</Paragraph>
      </Labelled>
      <Labelled label="Mensagem de status">
        <Field
          label="Mensagem de status"
          placeholder="Ex.: estudando até as 18h"
          value={status}
          onChangeText={(text) => edit({ status: text })}
          autoCapitalize="sentences"
          editable={!invisible}
          maxLength={STATUS_MAX}
        />
        {invisible && <Paragraph>Invisível não mostra mensagem de status.</Paragraph>}
      </Labelled>
      <Labelled label="Presença">
        <RadioRows
          label="Presença"
          value={presence}
          options={PRESENCES}
          onChange={(state) => edit({ presence: state })}
        />
      </Labelled>
      <Outcome error={error} />
    </SheetPage>
  );
}

/** Writes only what changed. A name that was saved stays so when the presence is refused. */
async function saveProfile(session: ChatSession, { name, status, presence }: Shown): Promise<void> {
  // Checked before anything is sent, so an empty name also holds back a changed presence or
  // status.
  if (!name) throw new Error('Seu nome não pode ficar vazio.');
  // The nick rules apply to a new name alone. A user whose present name would break them can still
  // save a presence or a status.
  if (name !== session.myName()) {
    const refusal = nickError(name);
    if (refusal) throw new Error(refusal);
    await session.setMyName(name);
  }
  // Presence and status travel in one call, so a change to either sends both. This runs after the
  // name, and a refused name stops it from being sent.
  if (presence !== session.myPresence() || status !== session.myStatusMsg())
    await session.setMyPresence(presence, status);
}

const makeStyles = styles(() => ({
  part: { gap: 8 },
}));
