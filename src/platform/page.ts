/** Gives a browser's page the colours of the theme; a phone has none. */
export const dressPage = (_variables: Record<string, string>): void => {};
