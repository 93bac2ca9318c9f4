// What settings pages put together from rows and controls.

import type { ComponentProps, ReactNode } from 'react';
import { View } from 'react-native';
import { Failed } from '../Failed';
import { Btn, Field } from '../form/controls';
import { Row } from '../form/rows';
import { useAction } from '../useAction';
import { Waiting } from '../Waiting';
import { useRun } from './SettingsScreen';

/** `useRun` for what must not happen twice, such as on a double tap: while one change runs, it ignores others. */
export function useRunOnce() {
  const run = useRun();
  const { busy, run: once } = useAction();
  return { busy, run: (action: () => unknown, okText: string) => once(() => run(action, okText)) };
}

/** Controls beside each other; `end` puts them at the right. */
export function Line({ end, children }: { end?: boolean; children: ReactNode }) {
  const justifyContent = end ? 'flex-end' : 'flex-start';
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent, gap: 8 }}>
      {children}
    </View>
  );
}

interface FieldLineProps extends ComponentProps<typeof Field> {
  button: string;
  primary?: boolean;
  /** Whether the typed text is valid. */
  ready: boolean;
  onUse(): void;
  /** More buttons. */
  children?: ReactNode;
}

/** A field with the button that submits it; the keyboard's Enter key does the same. */
export function FieldLine({ button, primary, ready, onUse, children, ...field }: FieldLineProps) {
  return (
    <Line>
      <Field {...field} onSubmitEditing={() => ready && onUse()} style={{ flex: 1, minWidth: 120 }} />
      <Btn label={button} kind={primary ? 'p' : 'o'} disabled={!ready} onPress={onUse} />
      {children}
    </Line>
  );
}

interface AnsweredRowsProps<T> {
  /** As `useAnswer` gives it. */
  answer: { value?: T[]; error: string; load(): unknown };
  empty?: string;
  children(item: T): ReactNode;
}

/** `Answered` for the rows of a `Group`. */
export function AnsweredRows<T>({ answer: { value, error, load }, empty, children }: AnsweredRowsProps<T>) {
  return (
    <>
      {error ? <Failed text={error} onRetry={load} /> : !value && <Waiting text="Carregando…" />}
      {!error && !!empty && value?.length === 0 && <Row hint={empty} />}
      {value?.map(children)}
    </>
  );
}

/** Spacing above a group that has no heading. */
export const Band = () => <View style={{ height: 12 }} />;
