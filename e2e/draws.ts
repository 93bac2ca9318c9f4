import type { Page } from '@playwright/test';
import { restart } from './people';

declare global {
  interface Window {
    drawn: string[];
  }
}

/** What matters here of a fiber, React's record of a component on the page. */
interface Fiber {
  tag: number;
  flags: number;
  memoizedProps?: Record<string, { id?: string; roomId?: string } | undefined>;
  child?: Fiber;
  sibling?: Fiber;
  alternate?: Fiber;
}

/**
 * Reloads the page and records each component that renders, by the id of the record in one of these properties. Without
 * any it records them all, by the names of their props.
 */
export async function watchDraws(page: Page, ...properties: string[]): Promise<void> {
  await page.addInitScript((names) => {
    window.drawn = [];
    const PERFORMED_WORK = 1;
    /** The fiber tags of function components, plain and memoized ones. */
    const FUNCTIONS = [0, 14, 15];
    const note = (first?: Fiber) => {
      for (let fiber = first; fiber; fiber = fiber.sibling) {
        const given = fiber.memoizedProps ?? {};
        const id = names.length
          ? names.map((name) => given[name]?.id ?? given[name]?.roomId).find(Boolean)
          : `{ ${Object.keys(given).join(', ')} }`;
        if (id && FUNCTIONS.includes(fiber.tag) && fiber.flags & PERFORMED_WORK) window.drawn.push(id);
        if (fiber.child !== fiber.alternate?.child) note(fiber.child);
      }
    };
    // The hook of React's developer tools, which React calls in every build.
    Object.assign(window, {
      __REACT_DEVTOOLS_GLOBAL_HOOK__: {
        supportsFiber: true,
        inject: () => 1,
        onCommitFiberUnmount() {},
        onPostCommitFiberRoot() {},
        onCommitFiberRoot: (_: number, { current }: { current: Fiber }) => note(current.child),
      },
    });
  }, properties);
  await restart(page);
}

/** What has rendered since the last call, each once. */
export const drawn = async (page: Page): Promise<Set<string>> =>
  new Set(await page.evaluate(() => window.drawn.splice(0)));
