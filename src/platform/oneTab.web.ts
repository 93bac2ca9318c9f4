import { holdsSomething } from '../base/holders';
import type * as native from './oneTab';

/** A tab that wants to run asks the one that does to leave. That one answers when it is busy, and only then. */
type Word = 'leave' | 'leave anyway' | 'busy';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** What each text field held when it was first entered. */
const before = new WeakMap<TextField, string>();

const onFocus = ({ target }: FocusEvent) => {
  const field = target as TextField;
  if (field.matches?.('input, textarea') && !before.has(field)) before.set(field, field.value);
};

/** Whether any form that shows holds typed text. A search is soon typed again. */
const holdsText = () =>
  [...document.querySelectorAll<TextField>('input:not([enterkeyhint=search]), textarea')].some(
    (field) => !!field.value && field.value !== (before.get(field) ?? field.value),
  );

/**
 * It runs in the tab that was opened or looked at last, unless the one before holds something. A lock keeps it to one
 * tab; what the tabs say to each other only makes the one that has the lock let go of it.
 */
export const inOneTab: typeof native.inOneTab = (name, run, mayTake) => {
  // Absent where the page came over an insecure connection.
  if (!navigator.locks) return run();
  const tabs = new BroadcastChannel(name);
  const say = (word: Word) => tabs.postMessage(word);
  const over = new AbortController();
  let queued: AbortController | undefined;
  let leave: (() => void) | undefined;

  /** Runs for as long as this tab has the lock. */
  const hold = () =>
    new Promise<void>((resolve) => {
      queued = undefined;
      mayTake = undefined;
      const end = run();
      leave = () => {
        leave = undefined;
        end();
        resolve();
      };
    });
  /** Waits in line for the lock, and in the tab that the user sees, asks for it. */
  const take = (word: Word) => {
    if (leave) return;
    if (!document.hidden) say(word);
    if (queued) return;
    queued = new AbortController();
    // No name may begin with a hyphen, as some ids do.
    navigator.locks.request(`tab ${name}`, { signal: queued.signal }, hold).catch(() => {});
  };
  const giveWay = () => {
    leave?.();
    // Else a tab that nobody looks at might be the next.
    queued?.abort();
    queued = undefined;
  };
  /** The other tab is busy: only the user can say that it has to leave. */
  const insist = async () => {
    const ask = mayTake;
    mayTake = undefined;
    if (await ask?.()) take('leave anyway');
  };

  tabs.onmessage = ({ data }: MessageEvent<Word>) => {
    if (data === 'busy') insist();
    else if (data === 'leave' && leave && (holdsText() || holdsSomething())) say('busy');
    else giveWay();
  };
  const look = () => document.hidden || take('leave');
  document.addEventListener('visibilitychange', look, over);
  window.addEventListener('focus', look, over);
  document.addEventListener('focusin', onFocus, over);
  take('leave');
  return () => {
    over.abort();
    tabs.close();
    giveWay();
  };
};
