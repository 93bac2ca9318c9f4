/*
 * Shows the devices of the account and carries out renames and sign-outs, asking for
 * authentication in the middle when the service wants it. A press in DeviceList only sets `chosen`
 * or `renamed`, which swaps the list for a prompt; confirming that prompt runs `signOut` or
 * `rename`. During a sign-out the service may call the asker, whose promise stays pending until
 * the question on screen is answered. Results and failures share one `message` above the content,
 * and the list is loaded again after an operation that did not throw.
 */
import { useState } from 'react';
import { Linking, Pressable, Text, TextInput } from 'react-native';
import type { SheetProps } from '../../app/context';
import { ignore } from '../../base/ignore';
import { Answered } from '../../ui/Answered';
import { Field } from '../../ui/form/controls';
import { Outcome } from '../../ui/Outcome';
import { Prompt } from '../../ui/Prompt';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useRefusal } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { useQuestion } from '../../ui/useQuestion';
import { DEVICE_NAME_MAX, type OwnDevice } from '../devices';
import { renameDevice, signOutDevices } from '../services/manageDevices';
import { loadDevices } from '../services/useDevices';
import { DeviceList } from './DeviceList';

/** A step of the authentication before a session ends: the password, or with a `url` a web page of the homeserver. */
interface Question {
  /**
   * Decides which form is shown: PageQuestion if there is an address, PasswordQuestion if not.
   */
  url?: string;
  /** Null gives up. */
  answer(text: string | null): void;
}

/** Where the account is signed in, with new names for the devices and an end to their sessions. */
export function DevicesSheet({ app, open, onClose }: SheetProps) {
  const { client } = app.session;
  const { fg } = useTheme();
  const devices = useAnswer(() => loadDevices(app), open);
  const refusal = useRefusal(open);
  const [message, setMessage] = useState('');
  // Handed to DeviceList to lock its buttons; an empty array means that no sign-out is running.
  const [leaving, setLeaving] = useState<OwnDevice[]>([]);
  const [chosen, setChosen] = useState<OwnDevice[] | null>(null);
  const [renamed, setRenamed] = useState<OwnDevice | null>(null);
  const [question, ask] = useQuestion<Pick<Question, 'url'>, string | null>();

  const visit = (url: string) => ignore(Linking.openURL(url));

  // Clears `chosen` first, so that the confirmation gives way to the list, or to a question if the
  // service asks one.
  const signOut = async (those: OwnDevice[]) => {
    setChosen(null);
    setMessage('');
    setLeaving(those);
    // The two ways in which `signOutDevices` can ask the user to authenticate. `password` resolves
    // to the typed text or null. `fallback` opens the page at once and then waits; any text counts
    // as confirmed and only null as given up, so it resolves to a boolean.
    const asker = {
      password: () => ask({}),
      fallback: async (url: string) => {
        visit(url);
        return (await ask({ url })) !== null;
      },
    };
    try {
      const ids = those.map(({ id }) => id);
      // Two devices give "Sessões encerradas."; a single one is named, as in "Sessão encerrada em
      // Celular."
      const done = those.length > 1 ? 'Sessões encerradas.' : `Sessão encerrada em ${those[0]?.name}.`;
      // The success text needs a truthy result. Without one nothing is announced, but the list is
      // still loaded again.
      if (await signOutDevices(client, ids, asker)) setMessage(done);
      await devices.load();
    } catch (failure) {
      setMessage(refusal(failure));
    } finally {
      // Runs after success and failure alike; otherwise the buttons of the list would stay
      // disabled.
      setLeaving([]);
    }
  };

  const rename = async (device: OwnDevice, name: string) => {
    setMessage('');
    try {
      await renameDevice(client, device.id, name);
      // Reached only once the rename has succeeded. On a failure the form stays open with the
      // typed name, and the reason appears above it.
      setRenamed(null);
      await devices.load();
    } catch (failure) {
      setMessage(refusal(failure));
    }
  };

  // Puts the sheet back to its list for the next opening.
  const close = () => {
    // A sign-out may be waiting for this answer. Null lets it continue as given up; without it the
    // promise would stay pending and `leaving` would not be emptied.
    question?.answer(null);
    setChosen(null);
    setRenamed(null);
    setMessage('');
    onClose();
  };

  // Picks one view, in order of urgency: an open question, then a confirmation, then the rename
  // form, then the list. The question has to come first because a running sign-out is waiting for
  // it.
  const content = () => {
    if (question?.url) return <PageQuestion url={question.url} answer={question.answer} onVisit={visit} />;
    if (question) return <PasswordQuestion answer={question.answer} />;
    if (chosen)
      return (
        <Prompt
          title={chosen.length > 1 ? `Encerrar ${chosen.length} sessões?` : `Encerrar a sessão em ${chosen[0]?.name}?`}
          text="O aparelho sai da sua conta na hora. As conversas cifradas que só estavam nele deixam de abrir lá."
          yes="Encerrar"
          danger
          onYes={() => signOut(chosen)}
          onNo={() => setChosen(null)}
        />
      );
    if (renamed)
      return <RenameForm device={renamed} onSave={(name) => rename(renamed, name)} onCancel={() => setRenamed(null)} />;
    return (
      <Answered answer={devices}>
        {(list) => <DeviceList devices={list} leaving={leaving} onRename={setRenamed} onSignOut={setChosen} />}
      </Answered>
    );
  };

  return (
    <SheetPage
      open={open}
      onClose={close}
      title="Aparelhos conectados"
      text="Onde sua conta está aberta agora. Não reconhece um aparelho? Encerre a sessão dele e troque a senha."
    >
      <Outcome note={message} color={fg} />
      {content()}
    </SheetPage>
  );
}

/**
 * Confirming with an empty field answers null, which gives up, while submitting an empty field
 * from the keyboard does nothing.
 */
function PasswordQuestion({ answer }: Pick<Question, 'answer'>) {
  const [password, setPassword] = useState('');
  return (
    <Prompt
      title="Confirme que é você"
      text="Para encerrar a sessão de outro aparelho, o servidor pede a sua senha."
      yes="Continuar"
      onYes={() => answer(password || null)}
      onNo={() => answer(null)}
    >
      {/* Takes the nick of a password manager, which would otherwise type it into the search of the settings. */}
      <TextInput autoComplete="username" style={{ display: 'none' }} />
      <Field
        label="Senha"
        placeholder="Senha"
        value={password}
        onChangeText={setPassword}
        onSubmitEditing={() => password && answer(password)}
        autoComplete="current-password"
        secureTextEntry
        autoFocus
      />
    </Prompt>
  );
}

/**
 * The app does not learn from the page whether the user confirmed there, so "Já confirmei" is
 * taken at its word and the service goes on from that. The link opens the same address again
 * without answering the question.
 */
function PageQuestion({ url, answer, onVisit }: Required<Question> & { onVisit(url: string): void }) {
  const s = useStyles(makeStyles);
  return (
    <Prompt
      title="Confirme que é você"
      text="Abrimos uma página do servidor para você confirmar pela conta com que entrou. Depois de confirmar lá, volte aqui."
      yes="Já confirmei"
      onYes={() => answer('')}
      onNo={() => answer(null)}
    >
      <Pressable role="link" style={s.link} onPress={() => onVisit(url)}>
        <Text style={s.label}>Abrir a página de novo</Text>
      </Pressable>
    </Prompt>
  );
}

/**
 * Starts from the current name and keeps the edits to itself until they are saved, so cancelling
 * changes nothing outside the form.
 */
function RenameForm(props: { device: OwnDevice; onSave(name: string): void; onCancel(): void }) {
  const [name, setName] = useState(props.device.name);
  const save = () => props.onSave(name);
  return (
    <Prompt title="Renomear aparelho" yes="Salvar" onYes={save} onNo={props.onCancel}>
      <Field
        label="Nome do aparelho"
        value={name}
        onChangeText={setName}
        onSubmitEditing={save}
        maxLength={DEVICE_NAME_MAX}
        autoCapitalize="sentences"
        autoFocus
      />
    </Prompt>
  );
}

const makeStyles = styles((t) => ({
  link: { alignSelf: 'flex-start', justifyContent: 'center', minHeight: 44 },
  label: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.prt },
}));
