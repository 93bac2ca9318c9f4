/**
 * Whether a key was pressed for an IME composition, as by somebody who writes Japanese. In Safari that has ended by then,
 * and only the key's code tells.
 */
export const isComposingKey = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229;
