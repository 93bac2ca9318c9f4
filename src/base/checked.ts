/** What a check makes of typed text: the value to keep, or the text that tells the user what is wrong. */
export type Checked<T> = { ok: true; value: T } | { ok: false; error: string };

export const accept = <T>(value: T): Checked<T> => ({ ok: true, value });

export const refuse = (error: string): { ok: false; error: string } => ({ ok: false, error });

/** The value that passed; a refusal is thrown, for whoever shows failures. */
export function accepted<T>(checked: Checked<T>): T {
  if (!checked.ok) throw new Error(checked.error);
  return checked.value;
}
