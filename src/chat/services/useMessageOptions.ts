import { useMemo, useSyncExternalStore } from 'react';
import { type MessageOptions, messageOptionsOf, messageOptionsPatch } from '../messageOptions';

/** Stores the account's layout preferences. */
export interface LayoutSource {
  subscribe(listener: () => void): () => void;
  layoutPrefs(): unknown;
  setLayoutPrefs(patch: Record<string, unknown>): Promise<void>;
}

/** How the account wants its messages drawn. The object keeps its identity until an option changes. */
export function useMessageOptions(session: LayoutSource): MessageOptions {
  const prefs = useSyncExternalStore(session.subscribe, () => session.layoutPrefs());
  const { nickAvatars, monoMessages } = messageOptionsOf(prefs);
  return useMemo(() => ({ nickAvatars, monoMessages }), [nickAvatars, monoMessages]);
}

export const setMessageOption = (session: LayoutSource, options: Partial<MessageOptions>): Promise<void> =>
  session.setLayoutPrefs(messageOptionsPatch(options));
