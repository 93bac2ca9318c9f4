import { holdsSomething } from '../../base/holders';
import type * as native from './oneTab';

/** The messages between tabs: one that wants the lock asks its holder to leave, who answers only when it is busy. */
type Word = 'leave' | 'leave anyway' | 'busy';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** The value of each text field when it was first focused. */
const before = new WeakMap<TextField, string>();

const onFocus = ({ target }: FocusEvent) => {
  const field = target as TextField;
  if (field.matches?.('input, textarea') && !before.has(field)) before.set(field, field.value);
};

/** Whether any field on the page holds typed text. Search fields don't count: a search is soon typed again. */
const holdsText = () =>
  [...document.querySelectorAll<TextField>('input:not([enterkeyhint=search]), textarea')].some(
    (field) => !!field.value && field.value !== (before.get(field) ?? field.value),
  );

/** Whether something would be lost with the page. */
export const isBusy = (): boolean => holdsText() || holdsSomething();

/**
 * Leader election: runs in the tab that was opened or focused last, unless the one before holds something unsaved. A
 * Web Lock is the mutex; the messages only make its holder release it.
 */
export const inOneTab: typeof native.inOneTab = (name, run, mayTake) => {
  // Web Locks exist only in a secure context.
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
  /** Queues for the lock and, in a visible tab, asks its holder to release it. */
  const take = (word: Word) => {
    if (leave) return;
    if (!document.hidden) say(word);
    if (queued) return;
    queued = new AbortController();
    // The name of a lock may not begin with a hyphen, as some ids do.
    navigator.locks.request(`tab ${name}`, { signal: queued.signal }, hold).catch(() => {});
  };
  const giveWay = () => {
    leave?.();
    // Leaves the queue, too: else a background tab might get the lock next.
    queued?.abort();
    queued = undefined;
  };
  /** The other tab is busy: only the user can decide that it has to leave. */
  const insist = async () => {
    const ask = mayTake;
    mayTake = undefined;
    if (await ask?.()) take('leave anyway');
  };

  tabs.onmessage = ({ data }: MessageEvent<Word>) => {
    if (data === 'busy') insist();
    else if (data === 'leave' && leave && isBusy()) say('busy');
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
