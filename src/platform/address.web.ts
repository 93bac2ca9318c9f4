import type * as native from './address';

export const openedWith: typeof native.openedWith = async () => location.href;

/** In a browser every other address is a page of its own. */
export const onAddress: typeof native.onAddress = () => () => {};

export const returnAddress: typeof native.returnAddress = () => location.href;

/** In the same tab, so that no second sign-in page stays open. */
export const visit: typeof native.visit = async (address) => location.assign(address);

export const showAddress: typeof native.showAddress = (address) => history.replaceState(history.state, '', address);
