import { createContext, use } from 'react';

export const LiftContext = createContext(0);

/** Bottom inset: the height of what floats over the screen's foot, such as the tab bar. Lists end above it. */
export const useLift = (): number => use(LiftContext);
