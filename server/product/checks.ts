import type { Answer, Question } from '../question';
import type { Product } from './product';

/** It answers at once and changes nothing: a later check may still refuse. */
export type Check = (product: Product, question: Question) => Answer;

/** All that can keep an account from joining, inviting or writing. The first refusal is the answer. */
export const CHECKS: Check[] = [];

/** The network's own accounts may do everything. */
export function answer(product: Product, question: Question): Answer {
  if (Object.values(product.services).some(({ userId }) => userId === question.userId)) return;
  return CHECKS.values()
    .map((check) => check(product, question))
    .find(Boolean);
}
