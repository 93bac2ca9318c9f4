import type { ReactNode } from 'react';
import { View } from 'react-native';
import { EmptyList } from './EmptyList';
import { Failed } from './Failed';
import { Waiting } from './Waiting';

interface Props<T> {
  /** As `useAnswer` gives it. */
  answer: { value?: T; error: string; load(): unknown };
  /** What an empty list says. */
  empty?: string;
  children(value: T): ReactNode;
}

/** The four states of what a server is asked for: waiting, failed, empty, filled. */
export function Answered<T>({ answer: { value, error, load }, empty, children }: Props<T>) {
  if (value === undefined) {
    // Both stand where the list would begin, as an empty one's text does; the room below stays the list's.
    return (
      <View style={{ flexGrow: 1 }}>
        <View>{error ? <Failed text={error} onRetry={load} /> : <Waiting />}</View>
      </View>
    );
  }
  return empty && Array.isArray(value) && !value.length ? <EmptyList text={empty} /> : children(value);
}
