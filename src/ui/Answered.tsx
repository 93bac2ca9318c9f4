import type { ReactNode } from 'react';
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
  if (value === undefined) return error ? <Failed text={error} onRetry={load} /> : <Waiting />;
  return empty && Array.isArray(value) && !value.length ? <EmptyList text={empty} /> : children(value);
}
