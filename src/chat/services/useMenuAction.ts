import { useAction } from '../../ui/useAction';
import { useIsShown } from '../../ui/useIsShown';

/** Runs an action of a menu: the menu closes when it succeeds, and stays open with the error when it fails. */
export function useMenuAction(onClose: () => void) {
  const { busy, error, run, clear } = useAction();
  const isShown = useIsShown();
  const act = async (action: () => unknown, otherwise?: string) => {
    const done = await run(async () => action(), otherwise);
    // Whoever closed the menu while it was at work may have opened the next one.
    if (done && isShown()) onClose();
  };
  return { busy, error, act, clear };
}
