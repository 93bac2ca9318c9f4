import { addHolder } from '../../base/holders';

/** Whether this is a computer, whose keyboard doesn't cover the page. */
export const AT_DESK = false;

/** Whether a key pressed in a message field sends the message. */
export const isSendKey = (_event: object): boolean => false;

/** Sets the theme's colours as CSS variables of the page; a phone has no page. */
export const dressPage = (_variables: Record<string, string>): void => {};

/** `addHolder`, which in a browser also asks before the page is closed. */
export const askBeforeLeaving = addHolder;
