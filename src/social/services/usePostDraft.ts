import { type Cell, cell } from '../../base/cell';
import { addHolder } from '../../base/holders';
import { keptWith } from '../../base/keptWith';
import { tooLong } from '../../base/strings';
import type { ChatSession } from '../../session/ChatSession';
import { useRefusal } from '../../ui/useAction';
import { useCell } from '../../ui/useCell';
import { REPLY_MAX } from '../postActions';

interface Draft {
  text: string;
  busy: boolean;
  error: string;
}

const BLANK: Draft = { text: '', busy: false, error: '' };

/** The key of the box on the home tab. */
export const QUICK_POST = 'quick';

const draftsOf = keptWith((session: ChatSession) => {
  const drafts = new Map<string, Cell<Draft>>();
  session.atEnd(addHolder(() => [...drafts.values()].some((draft) => !!draft.get().text)));
  return drafts;
});

function draftOf(session: ChatSession, key: string): Cell<Draft> {
  const drafts = draftsOf(session);
  if (!drafts.has(key)) drafts.set(key, cell(BLANK));
  return drafts.get(key)!;
}

/** Empties the box on the home tab once the text that it handed to the publish screen has gone out from there. */
export function dropQuickPost(session: ChatSession, handedOn?: string): void {
  const draft = draftOf(session, QUICK_POST);
  if (draft.get().text.trim() === handedOn) draft.set(BLANK);
}

/**
 * What is typed into the box of that key, such as the id of the post that it answers. It outlives the box. A text that
 * is too long, as `excessOf` says, stays whole and can't be sent.
 */
export function usePostDraft(session: ChatSession, key: string, excessOf = (_text: string) => '') {
  const draft = draftOf(session, key);
  const { text, busy, error } = useCell(draft);
  const excess = excessOf(text);
  const refusal = useRefusal();
  const change = (fields: Partial<Draft>) => draft.set({ ...draft.get(), ...fields });

  /** Once at a time. What is typed meanwhile stays, and so does all of it when `publish` fails or gives false. */
  const send = async (publish: (text: string) => Promise<unknown>, otherwise: string): Promise<boolean> => {
    const { text, busy } = draft.get();
    if (busy || !text.trim() || excessOf(text)) return false;
    change({ busy: true, error: '' });
    try {
      if ((await publish(text.trim())) === false) return false;
      const typed = draft.get().text;
      if (typed.startsWith(text)) change({ text: typed.slice(text.length).trimStart() });
      return true;
    } catch (failure) {
      change({ error: refusal(failure, otherwise) });
      return false;
    } finally {
      change({ busy: false });
    }
  };
  return {
    text,
    busy,
    error: excess || error,
    canSend: !!text.trim() && !excess,
    type: (text: string) => change({ text }),
    drop: () => change({ text: '', error: '' }),
    send,
  };
}

/** One text for the card and the post's screen; what is written to a story's author in private is another. */
export const useReplyDraft = (session: ChatSession, { id }: { id: string }) =>
  usePostDraft(session, `thread:${id}`, (text) => tooLong(text, REPLY_MAX));
