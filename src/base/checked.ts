/** Result of validating typed text: the value to keep, or the error message for the user. */
export type Checked<T> = { ok: true; value: T } | { ok: false; error: string };

export const accept = <T>(value: T): Checked<T> => ({ ok: true, value });

export const refuse = (error: string): { ok: false; error: string } => ({ ok: false, error });

/** Unwraps the value, or throws the error message, for callers that show whatever is thrown. */
export function accepted<T>(checked: Checked<T>): T {
  if (!checked.ok) throw new Error(checked.error);
  return checked.value;
}
