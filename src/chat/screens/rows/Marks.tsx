import type { RowProps } from '../../rowContext';
import { Reactions } from './Reactions';
import { ThreadPill } from './ThreadPill';

/** The reactions to a line and its threads, or those of each photo of an album. */
export function Marks({ c, row: { line, album = [line], threads } }: RowProps) {
  return (
    <>
      {album.map((l) => (
        <Reactions key={l.id} c={c} l={l} />
      ))}
      {threads.map((thread) => (
        <ThreadPill key={thread.id} c={c} thread={thread} />
      ))}
    </>
  );
}
