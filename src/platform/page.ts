/** Whether there is a keyboard at hand that doesn't cover the page. */
export const AT_DESK = false;

/** Gives a browser's page the colours of the theme; a phone has none. */
export const dressPage = (_variables: Record<string, string>): void => {};
