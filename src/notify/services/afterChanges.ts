import type { ChatSession } from '../../session/ChatSession';

/** Does `work` once the session has not changed for that long, after each run of changes; nothing is drawn for it. */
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
