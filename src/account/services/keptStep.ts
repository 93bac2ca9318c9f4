import { parseJson, record } from '../../base/json';
import { secureStore } from '../../platform/secureStore';
import type { StepKey } from '../screens/onboarding/Steps';

const KEY = 'bv.firstSteps';

/** The step at which an account left the onboarding, so that it resumes there at the next start. */
export async function keptStep(userId: string): Promise<StepKey | undefined> {
  const kept = record(parseJson((await secureStore.get(KEY).catch(() => null)) ?? ''));
  return kept.userId === userId ? (kept.step as StepKey) : undefined;
}

export const keepStep = (userId: string, step: StepKey): Promise<void> =>
  secureStore.set(KEY, JSON.stringify({ userId, step })).catch(() => {});

export const forgetStep = (): Promise<void> => secureStore.remove(KEY).catch(() => {});
