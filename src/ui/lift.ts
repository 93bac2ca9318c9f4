import { createContext, use } from 'react';

export const LiftContext = createContext(0);

/** The height of what floats over the screen's foot, such as the tab bar. A list ends, and a button stands, above it. */
export const useLift = (): number => use(LiftContext);
