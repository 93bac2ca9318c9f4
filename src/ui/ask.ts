import { cell } from '../base/cell';

export interface Question {
  title: string;
  text?: string;
  /** The button that goes on, in the colour of danger when what follows can't be undone. */
  confirm: string;
  danger?: boolean;
  /** "Cancelar" when absent; null for something that is only told. */
  cancel?: string | null;
  /** Asks for a text too. */
  input?: { placeholder: string; value?: string; secret?: boolean };
}

export interface Asked extends Question {
  answer(text: string | null): void;
}

/** What `AskHost` shows. */
export const asked = cell<Asked | null>(null);

/** Shows a dialog; the answer is the text that was typed ("" without a field), or null when it was turned down. */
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

/** The answers to whether unfinished work may go. */
export const DISCARD = { confirm: 'Descartar', cancel: 'Continuar editando' };

/** Asks before something that can't be undone. */
export const isSure = async (question: Pick<Question, 'title' | 'text' | 'confirm' | 'cancel'>): Promise<boolean> =>
  (await ask({ ...question, danger: true })) !== null;
