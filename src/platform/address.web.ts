import type * as native from './address';

export const openedWith: typeof native.openedWith = async () => location.href;

/** An invitation that is followed from the app opens in it: in another tab the account would have to move there. */
export const onAddress: typeof native.onAddress = (listener) => {
  const site = process.env.EXPO_PUBLIC_SITE || location.origin;
  const follow = (event: MouseEvent) => {
    const address = (event.target as Element).closest('a')?.href;
    if (!address?.startsWith(`${site.replace(/\/+$/, '')}/c/`) || event.ctrlKey || event.metaKey || event.shiftKey)
      return;
    event.preventDefault();
    listener(address);
  };
  addEventListener('click', follow, { capture: true });
  return () => removeEventListener('click', follow, { capture: true });
};

export const returnAddress: typeof native.returnAddress = () => location.href;

/** In the same tab, so that no second sign-in page stays open. */
export const visit: typeof native.visit = async (address) => location.assign(address);

export const showAddress: typeof native.showAddress = (address) => history.replaceState(history.state, '', address);
