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
  /** The place has no margin of its own, so the error message brings one. */
  wide?: boolean;
  children(value: T): ReactNode;
}

/**
 * Draws the four states of a request: waiting, failed, empty, filled. When a reload fails, the stale answer stays,
 * under the error message.
 */
export function Answered<T>({ answer: { value, error, load }, empty, wide, children }: Props<T>) {
  const s = useStyles(makeStyles);
  if (value === undefined) {
    // The inner view keeps the spinner and the error at the top, where an empty list has its text. Without it they
    // would be centred in the whole screen.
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
