/** What a check makes of typed text: the value to keep, or the text that tells the user what is wrong. */
export type Checked<T> = { ok: true; value: T } | { ok: false; error: string };

export const accept = <T>(value: T): Checked<T> => ({ ok: true, value });

export const refuse = (error: string): { ok: false; error: string } => ({ ok: false, error });
