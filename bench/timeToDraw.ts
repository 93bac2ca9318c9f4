import type { Page } from '@playwright/test';

/** From a press on `control` until `result` is drawn, by the page's own clock. Both are CSS selectors. */
export const timeToDraw = (page: Page, control: string, result: string): Promise<number> =>
  page.evaluate(
    async ({ control, result }) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(control)!.click();
      do await new Promise(requestAnimationFrame);
      while (!document.querySelector(result));
      return performance.now() - start;
    },
    { control, result },
  );
