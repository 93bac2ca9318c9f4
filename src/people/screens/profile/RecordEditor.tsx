import { type ReactNode, useCallback } from 'react';
import { ScrollView, View } from 'react-native';
import { Answered } from '../../../ui/Answered';
import { DISCARD, isSure } from '../../../ui/ask';
import { Botao } from '../../../ui/Botao';
import { Outcome } from '../../../ui/Outcome';
import { TopBar } from '../../../ui/TopBar';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { goBack, useBack } from '../../../ui/useBack';
import { useVisitState } from '../../../ui/useKept';

export interface Editing<T> {
  draft: T;
  /** Keeps its identity, for memoized fields. `change` may be an updater function, which gets the current draft. */
  edit(change: Partial<T> | ((draft: T) => Partial<T>)): void;
}

interface FormProps<T> {
  onBack(): void;
  /** `before` is the record that the draft was made from. Gives the record as it is stored now. */
  save(draft: T, before: T): Promise<T>;
  button: { label: string; name?: string };
  children(editing: Editing<T>): ReactNode;
}

interface Props<T> extends FormProps<T> {
  title: string;
  load(): Promise<T>;
}

/** A screen that edits a record. It is saved whole, so there are no fields until the stored record has loaded. */
export function RecordEditor<T>({ title, load, ...form }: Props<T>) {
  const s = useStyles(makeStyles);
  const answer = useAnswer(load);
  return (
    <View style={s.screen}>
      <TopBar title={title} onBack={goBack} />
      <Answered answer={answer}>{(stored) => <Form stored={stored} {...form} />}</Answered>
    </View>
  );
}

function Form<T>({ stored, onBack, save, button, children }: FormProps<T> & { stored: T }) {
  const s = useStyles(makeStyles);
  const [{ draft, before, isSaved }, setForm] = useVisitState('form', {
    draft: stored,
    before: stored,
    isSaved: false,
  });
  const { busy, error, run, clear } = useAction();

  const edit: Editing<T>['edit'] = useCallback(
    (change) => {
      clear();
      setForm((form) => {
        const changed = change instanceof Function ? change(form.draft) : change;
        return { ...form, draft: { ...form.draft, ...changed }, isSaved: false };
      });
    },
    [clear, setForm],
  );
  const send = async () => {
    setForm({ draft, before, isSaved: false });
    const answer = await save(draft, before);
    // What was typed while the request ran stays, as unsaved.
    setForm((form) =>
      form.draft === draft ? { draft: answer, before: answer, isSaved: true } : { ...form, before: draft },
    );
  };
  // A running request finishes also after the user has left, so there is nothing to discard.
  const leave = async () => {
    if (draft === before || busy || (await isSure({ title: 'Descartar as mudanças?', ...DISCARD }))) onBack();
  };
  useBack(leave, true, { isScreen: true });
  return (
    <>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={s.fields}>
        {children({ draft, edit })}
      </ScrollView>
      <View style={s.foot}>
        <Outcome error={error} note={isSaved ? 'Salvo' : ''} />
        <Botao primary {...button} busy={busy} onPress={() => run(send, 'Não deu para salvar.')} />
      </View>
    </>
  );
}

const makeStyles = styles((t) => ({
  screen: { flex: 1, backgroundColor: t.card },
  fields: { gap: 22, padding: 16, paddingBottom: 28 },
  foot: { gap: 8, paddingHorizontal: 16, paddingVertical: 12, borderTopWidth: 1, borderTopColor: t.bd },
}));
