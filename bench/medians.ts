import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

setFlagsFromString('--expose-gc');
const collectGarbage: () => void = runInNewContext('gc');

/** Rounds that don't count: in them the JIT compiler is still at work. */
const WARM_UP = 3;

export const median = (times: number[]): number => times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)]!;

/**
 * Interleaves the measurements, so that a busy moment of the machine hits them all, and returns the median of each.
 * Garbage is collected before each, so that none pays for what the one before it left behind.
 */
export async function medians<Name extends string>(
  rounds: number,
  measure: Record<Name, () => Promise<number>>,
): Promise<Record<Name, number>> {
  const names = Object.keys(measure) as Name[];
  const times = new Map(names.map((name) => [name, [] as number[]]));
  for (let round = -WARM_UP; round < rounds; round += 1) {
    for (const name of names) {
      collectGarbage();
      const time = await measure[name]();
      if (round >= 0) times.get(name)!.push(time);
    }
  }
  return Object.fromEntries(names.map((name) => [name, median(times.get(name)!)])) as Record<Name, number>;
}
