import type { ReactNode } from 'react';
import { View } from 'react-native';
import { EmptyList } from './EmptyList';
import { Failed } from './Failed';
import { Outcome } from './Outcome';
import { styles, useStyles } from './theme';
import { Waiting } from './Waiting';

interface Props<T> {
  /** As `useAnswer` gives it. */
  answer: { value?: T; error: string; load(): unknown };
  /** What an empty list says. */
  empty?: string;
  /** It has the screen's whole width, without a margin of its own. */
  wide?: boolean;
  children(value: T): ReactNode;
}

/**
 * The four states of what a server is asked for: waiting, failed, empty, filled. When it is asked for again and doesn't
 * answer, what it said before stays, under a word on the failure.
 */
export function Answered<T>({ answer: { value, error, load }, empty, wide, children }: Props<T>) {
  const s = useStyles(makeStyles);
  if (value === undefined) {
    // Both stand where the list would begin, as an empty one's text does; the room below stays the list's.
    return (
      <View style={{ flexGrow: 1 }}>
        <View>{error ? <Failed text={error} onRetry={load} /> : <Waiting />}</View>
      </View>
    );
  }
  return (
    <>
      {!!error && (
        <View style={wide && s.margin}>
          <Outcome error={error} />
        </View>
      )}
      {empty && Array.isArray(value) && !value.length ? <EmptyList text={empty} /> : children(value)}
    </>
  );
}

const makeStyles = styles(() => ({ margin: { paddingHorizontal: 16, paddingVertical: 8 } }));
