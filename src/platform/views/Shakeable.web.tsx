/*
 * Animates the document's body from 0 through the offsets, evenly spaced over `ms`, so that
 * `Shakeable` needs no wrapper or listener.
 */
import type * as native from './Shakeable';

/** Moves the whole page, modals included. */
export const shake: typeof native.shake = async (offsets, ms) => {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  document.body.animate({ transform: [0, ...offsets].map((offset) => `translateX(${offset}px)`) }, ms);
};

export const Shakeable: typeof native.Shakeable = ({ children }) => children;
