import type { ChatSession } from '../../session/ChatSession';

/** Debounced: does `work` once the session has not changed for `ms`. Causes no redraw. */
export function afterChanges(session: ChatSession, ms: number, work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const unsubscribe = session.subscribe(() => {
    clearTimeout(timer);
    timer = setTimeout(work, ms);
  });
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}
