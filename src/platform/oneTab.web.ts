import type * as native from './oneTab';

/**
 * `run` gives what ends it. It runs in the tab that was opened or looked at last, and ends there when another tab takes
 * over.
 */
export const inOneTab: typeof native.inOneTab = (name, run) => {
  // Absent where the page came over an insecure connection.
  if (!navigator.locks) return run();
  const tabs = new BroadcastChannel(name);
  const over = new AbortController();
  let waiting = false;
  let leave: (() => void) | undefined;

  const hold = () =>
    new Promise<void>((resolve) => {
      waiting = false;
      const end = run();
      leave = () => {
        leave = undefined;
        end();
        resolve();
      };
    });
  const take = () => {
    if (leave) return;
    if (!document.hidden) tabs.postMessage('leave');
    if (waiting) return;
    waiting = true;
    // No name may begin with a hyphen, as some ids do.
    navigator.locks.request(`tab ${name}`, { signal: over.signal }, hold).catch(() => {});
  };

  tabs.onmessage = () => leave?.();
  document.addEventListener('visibilitychange', () => document.hidden || take(), over);
  window.addEventListener('focus', take, over);
  take();
  return () => {
    over.abort();
    tabs.close();
    leave?.();
  };
};
