import type * as native from './deepLinks';

export const openedWith: typeof native.openedWith = async () => location.href;

/** Links to the app, such as invitations, open in this tab: the account would have to move to a new one. */
export const onAddress: typeof native.onAddress = (listener) => {
  const site = (process.env.EXPO_PUBLIC_SITE || location.origin).replace(/\/+$/, '');
  const follow = (event: MouseEvent) => {
    const address = (event.target as Element).closest('a')?.href ?? '';
    const isOurs = address === `${site}/` || address.startsWith(`${site}/c/`);
    if (!isOurs || event.ctrlKey || event.metaKey || event.shiftKey) return;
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
