import { type Cell, cell } from '../../base/cell';
import { addHolder } from '../../base/holders';
import { keptWith } from '../../base/keptWith';
import { tooLong, units } from '../../base/strings';
import { broughtBack } from '../../chat/composing';
import type { ChatSession } from '../../session/ChatSession';
import { useRefusal } from '../../ui/useAction';
import { useCell } from '../../ui/useCell';
import { REPLY_MAX } from '../postActions';

interface Draft {
  text: string;
  /** The beginning of the text that is being sent; empty once the next answer has begun without it. */
  sending: string;
  busy: boolean;
  error: string;
}

const BLANK: Draft = { text: '', sending: '', busy: false, error: '' };

/** The key of the quick-post box on the home tab. */
export const QUICK_POST = 'quick';

const draftsOf = keptWith((session: ChatSession) => {
  const drafts = new Map<string, Cell<Draft>>();
  session.atEnd(addHolder(() => [...drafts.values()].some((draft) => !!draft.get().text)));
  return drafts;
});

const MENTION_ONLY = /^@\S+\s*$/;

/** What was typed since the text was sent. */
const unsent = ({ text, sending }: Draft): string =>
  sending && text.startsWith(sending) ? text.slice(sending.length).trimStart() : text;

function draftOf(session: ChatSession, key: string): Cell<Draft> {
  const drafts = draftsOf(session);
  if (!drafts.has(key)) drafts.set(key, cell(BLANK));
  return drafts.get(key)!;
}

/** Empties the quick-post box once the text that it handed over has been published from the publish screen. */
export function dropQuickPost(session: ChatSession, handedOn?: string): void {
  const draft = draftOf(session, QUICK_POST);
  if (draft.get().text.trim() === handedOn) draft.set(BLANK);
}

/** When the quick-post box last dropped its text, or began the request that has published it. */
export const quickPostEnd = keptWith((_: ChatSession) => cell(0));

/**
 * The draft of one text box, which outlives it. `key` tells the boxes apart, such as by the id of the post that is
 * answered. A text that is too long, as `excessOf` says, stays whole and can't be sent.
 */
export function usePostDraft(session: ChatSession, key: string, excessOf = (_text: string) => '') {
  const draft = draftOf(session, key);
  const { text, busy, error } = useCell(draft);
  const excess = excessOf(text);
  const refusal = useRefusal();
  const change = (fields: Partial<Draft>) => draft.set({ ...draft.get(), ...fields });

  /**
   * One request at a time. What is typed meanwhile stays, and so does the whole text when `publish` rejects or resolves
   * to false.
   */
  const send = async (publish: (text: string) => Promise<unknown>, otherwise: string): Promise<boolean> => {
    const { text, busy } = draft.get();
    if (busy || !text.trim() || excessOf(text)) return false;
    change({ busy: true, sending: text, error: '' });
    let isSent = false;
    try {
      isSent = (await publish(text.trim())) !== false;
    } catch (failure) {
      change({ error: refusal(failure, otherwise) });
    }
    const now = draft.get();
    const next = isSent && now.sending === text ? unsent(now) : now.text;
    // It is no longer busy when it was dropped meanwhile.
    const comesBack = !isSent && now.busy && !now.sending;
    change({
      text: comesBack ? broughtBack(text, MENTION_ONLY.test(next) ? '' : next) : next,
      sending: '',
      busy: false,
    });
    return isSent;
  };
  return {
    text,
    busy,
    error: excess || error,
    canSend: !!text.trim() && !excess,
    type: (text: string) => change({ text }),
    drop: () => change({ text: '', error: '' }),
    /** Leaves what is being sent out of the field, which gets it back only if that fails. Returns the rest. */
    beginNext(): string {
      const text = unsent(draft.get());
      change({ text, sending: '' });
      return text;
    },
    send,
  };
}

/** The card and the post's screen share one draft; a private reply to a story's author has its own. */
export const useReplyDraft = (session: ChatSession, { id }: { id: string }) =>
  usePostDraft(session, `thread:${id}`, (text) => tooLong(text, REPLY_MAX, units));
