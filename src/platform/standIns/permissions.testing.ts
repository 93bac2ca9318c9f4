import { beforeEach } from 'vitest';

type Right = 'camera' | 'microphone' | 'library' | 'notifications';

/** The permissions that the user refuses. */
export const refused = new Set<Right>();
const granted = new Set<Right>();
const refusals = new Map<Right, number>();

beforeEach(() => {
  for (const table of [refused, granted, refusals]) table.clear();
});

/** Android asks twice for a permission, and then no more. */
export function permission(right: Right) {
  const read = async () => ({ granted: granted.has(right), canAskAgain: (refusals.get(right) ?? 0) < 2 });
  async function ask() {
    if (refused.has(right)) refusals.set(right, (refusals.get(right) ?? 0) + 1);
    else if ((await read()).canAskAgain) granted.add(right);
    return read();
  }
  return { read, ask };
}
