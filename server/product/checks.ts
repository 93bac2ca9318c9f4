import type { Answer, Question } from '../question';
import { admission } from './channels/admission';
import { networkState } from './channels/networkState';
import { familyGate, noteRefusal } from './family/gate';
import { countWriting } from './family/usage';
import { userModes } from './people/userModes';
import type { Product } from './product';
import { sanctioned } from './safety/sanctions';
import { isService } from './services';

/** Synchronous and without side effects: a later check may still refuse. */
export type Check = (product: Product, question: Question) => Answer;

/** All that can keep an account from joining, inviting or writing. The first refusal is the answer. */
export const CHECKS: Check[] = [sanctioned, networkState, admission, userModes];

/**
 * The network's own accounts may do everything. A family's rules come last, because they make requests: a guardian is
 * asked only for what an approval would let through.
 */
export function answer(product: Product, question: Question): Answer {
  if (isService(product, question.userId)) return;
  const refusal = CHECKS.values()
    .map((check) => check(product, question))
    .find(Boolean);
  if (refusal) noteRefusal(product, question);
  const held = refusal ?? familyGate(product, question);
  if (!held) countWriting(product, question);
  return held;
}
