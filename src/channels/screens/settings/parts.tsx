import type { ComponentProps, ReactNode } from 'react';
import { View } from 'react-native';
import type { AppContext } from '../../../app/context';
import type { RoomEntry } from '../../../session/records';
import type { ModeChange } from '../../../text/modes';
import { Btn, Field } from '../../../ui/settings/controls';
import { Note, Row, Toggle } from '../../../ui/settings/rows';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { useAction } from '../../../ui/useAction';

/** What the hub hands to each of its pages. It draws them again at every change of the session. */
export interface SectionProps {
  app: AppContext;
  room: RoomEntry;
}

/** The page's runner for what must not happen twice: while one change runs, it takes no other. */
export function useRunOnce() {
  const run = useRun();
  const { busy, run: once } = useAction();
  return { busy, run: (action: () => unknown, okText: string) => once(() => run(action, okText)) };
}

/** Changes one mode through the page's runner. */
export function useMode({ app, room }: SectionProps) {
  const run = useRun();
  return (sign: ModeChange['sign'], mode: string, okText: string, arg?: string) =>
    run(() => app.session.setModes(room.id, [{ sign, mode, arg }]), okText);
}

/** "Moderado ligado", after a switch that was off. */
export const flipped = (name: string, wasOn: boolean): string => `${name} ${wasOn ? 'desligado' : 'ligado'}`;

interface ModeToggleProps extends SectionProps {
  mode: 'm' | 't' | 'i' | 'c' | 'M';
  title: string;
  hint: string;
}

export function ModeToggle({ mode, title, hint, ...section }: ModeToggleProps) {
  const change = useMode(section);
  const on = section.app.session.modeFlags(section.room.id)[mode];
  return <Toggle title={title} hint={hint} on={on} onChange={() => change(on ? '-' : '+', mode, flipped(title, on))} />;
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
  /** Whether what is typed can be used. */
  ready: boolean;
  onUse(): void;
  /** More buttons. */
  children?: ReactNode;
}

/** A field with the button that uses it; the keyboard's own key does the same. */
export function FieldLine({ button, primary, ready, onUse, children, ...field }: FieldLineProps) {
  return (
    <Line>
      <Field {...field} onSubmitEditing={() => ready && onUse()} style={{ flex: 1, minWidth: 120 }} />
      <Btn label={button} kind={primary ? 'p' : 'o'} disabled={!ready} onPress={onUse} />
      {children}
    </Line>
  );
}

interface LoadedProps<T> {
  /** As `useAnswer` gives it. */
  answer: { value?: T[]; error: string; load(): unknown };
  empty?: string;
  children(item: T): ReactNode;
}

/** The rows of a list that a server is asked for: waiting, failed, empty or filled. */
export function Loaded<T>({ answer: { value, error, load }, empty, children }: LoadedProps<T>) {
  return (
    <>
      {error ? <NotLoaded error={error} onRetry={load} /> : !value && <Row hint="Carregando…" />}
      {!error && !!empty && value?.length === 0 && <Row hint={empty} />}
      {value?.map(children)}
    </>
  );
}

export function NotLoaded({ error, onRetry }: { error: string; onRetry(): void }) {
  return (
    <Row>
      <View style={{ flex: 1 }}>
        <Note alert>{error}</Note>
      </View>
      <Btn small label="Tentar de novo" onPress={() => onRetry()} />
    </Row>
  );
}

/** The room above a group that has no heading. */
export const Band = () => <View style={{ height: 12 }} />;
