import { addHolder } from '../base/holders';

/** Whether there is a keyboard at hand that doesn't cover the page. */
export const AT_DESK = false;

/** Whether a key that was pressed in a message sends it. */
export const isSendKey = (_event: object): boolean => false;

/** Gives a browser's page the colours of the theme; a phone has none. */
export const dressPage = (_variables: Record<string, string>): void => {};

/** As `addHolder`, and a browser asks before it leaves the page. */
export const askBeforeLeaving = addHolder;
