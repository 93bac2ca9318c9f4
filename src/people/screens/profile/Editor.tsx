/*
 * Loads a record, lets the caller's fields change a draft of it, and writes the whole draft back.
 * The form is mounted with the loaded record as its first draft and hands the draft and `edit` to
 * the caller's children. After a save the draft becomes what `save` returned.
 */
import type { ReactNode } from 'react';
import { ScrollView, View } from 'react-native';
import { Answered } from '../../../ui/Answered';
import { Botao } from '../../../ui/Botao';
import { Outcome } from '../../../ui/Outcome';
import { TopBar } from '../../../ui/TopBar';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { useVisitState } from '../../../ui/useKept';

export interface Editing<T> {
  draft: T;
  edit(change: Partial<T>): void;
}

interface FormProps<T> {
  /** Gives the record as it is stored now. */
  save(draft: T): Promise<T>;
  button: { label: string; name?: string };
  children(editing: Editing<T>): ReactNode;
}

interface Props<T> extends FormProps<T> {
  title: string;
  onBack(): void;
  load(): Promise<T>;
}

/** A screen that edits a record which is saved whole. So it has no fields until the stored one has come. */
export function Editor<T>({ title, onBack, load, ...form }: Props<T>) {
  const s = useStyles(makeStyles);
  const answer = useAnswer(load);
  return (
    <View style={s.screen}>
      <TopBar title={title} onBack={onBack} />
      <Answered answer={answer}>{(stored) => <Form stored={stored} {...form} />}</Answered>
    </View>
  );
}

function Form<T>({ stored, save, button, children }: FormProps<T> & { stored: T }) {
  const s = useStyles(makeStyles);
  // The draft and its saved flag share one state, so 'Salvo' can't stand beside a draft that has
  // changed since.
  const [{ draft, isSaved }, setForm] = useVisitState('form', { draft: stored, isSaved: false });
  const { busy, error, run, clear } = useAction();

  // Takes down the last error and merges the change into the newest draft. The merge is shallow: a
  // nested object must be passed whole.
  const edit = (change: Partial<T>) => {
    clear();
    setForm((form) => ({ draft: { ...form.draft, ...change }, isSaved: false }));
  };
  const send = async () => {
    // Takes down 'Salvo' while the request runs, but keeps the same draft object. An edit makes a
    // new one, so the comparison by identity below notices typing during the save. If `save`
    // rejects, the draft stays as typed and unsaved.
    setForm({ draft, isSaved: false });
    const answer = await save(draft);
    // What was typed meanwhile stays, and is not saved yet.
    setForm((form) => (form.draft === draft ? { draft: answer, isSaved: true } : form));
  };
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
