import { findChromium } from './chromium';

/** For tests that run side by side: they find the browser in `CHROMIUM`. */
export const setup = () => void findChromium();
