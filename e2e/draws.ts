import type { Page } from '@playwright/test';

declare global {
  interface Window {
    drawn: string[];
  }
}

/** As far as it matters here, React's record of a component on the page. */
interface Fiber {
  tag: number;
  flags: number;
  memoizedProps?: Record<string, { id?: string } | undefined>;
  child?: Fiber;
  sibling?: Fiber;
  alternate?: Fiber;
}

/** Loads the page again and notes each memo component that is drawn, by the id of the record in that property. */
export async function watchDraws(page: Page, property: string): Promise<void> {
  await page.addInitScript((name) => {
    window.drawn = [];
    const PERFORMED_WORK = 1;
    const MEMO = [14, 15];
    const note = (first?: Fiber) => {
      for (let fiber = first; fiber; fiber = fiber.sibling) {
        const id = fiber.memoizedProps?.[name]?.id;
        if (id && MEMO.includes(fiber.tag) && fiber.flags & PERFORMED_WORK) window.drawn.push(id);
        if (fiber.child !== fiber.alternate?.child) note(fiber.child);
      }
    };
    // What React tells its developer tools, in every build.
    Object.assign(window, {
      __REACT_DEVTOOLS_GLOBAL_HOOK__: {
        supportsFiber: true,
        inject: () => 1,
        onCommitFiberUnmount() {},
        onPostCommitFiberRoot() {},
        onCommitFiberRoot: (_: number, { current }: { current: Fiber }) => note(current.child),
      },
    });
  }, property);
  await page.reload();
}

/** What was drawn since the last time. */
export const drawn = (page: Page): Promise<string[]> => page.evaluate(() => window.drawn.splice(0));
