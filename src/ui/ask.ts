import { cell } from '../base/cell';

export interface Question {
  title: string;
  text?: string;
  /** The confirm button's label. With `danger` it is coloured, for what can't be undone. */
  confirm: string;
  danger?: boolean;
  /** The cancel button's label, "Cancelar" by default; null for a notice, which has only one button. */
  cancel?: string | null;
  /** Adds a text field. */
  input?: { placeholder: string; value?: string; secret?: boolean };
}

export interface Asked extends Question {
  answer(text: string | null): void;
}

/** The open dialog, which `AskHost` draws. */
export const asked = cell<Asked | null>(null);

/**
 * Opens a dialog. Resolves with the typed text ("" without a field), or with null when it is cancelled. A newer dialog
 * cancels the open one.
 */
export function ask(question: Question): Promise<string | null> {
  asked.get()?.answer(null);
  return new Promise((resolve) => {
    asked.set({
      ...question,
      answer: (text) => {
        asked.set(null);
        resolve(text);
      },
    });
  });
}

/** The buttons of a dialog that asks whether to discard unsaved work. */
export const DISCARD = { confirm: 'Descartar', cancel: 'Continuar editando' };

/** Asks for confirmation of something that can't be undone. */
export const isSure = async (question: Pick<Question, 'title' | 'text' | 'confirm' | 'cancel'>): Promise<boolean> =>
  (await ask({ ...question, danger: true })) !== null;

/** Closes a form. With a `question`, since something typed would be lost, it asks that first. */
export const closing = (question: string | false, close: () => void) => async (): Promise<void> => {
  if (!question || (await isSure({ title: question, ...DISCARD }))) close();
};
