/*
 * Starts three overlapping loads against a fake API and settles them in reverse order, to check
 * which answers the cache holds.
 */
import { expect, it } from 'vitest';
import type { ProductApi } from '../../api/ProductApi';
import type { UserSocial } from '../../api/people';
import { loadSocial, socialOf } from './socialCache';

it('keeps what the newest question told of a person, whatever answer comes last', async () => {
  const answers: PromiseWithResolvers<UserSocial>[] = [];
  const userSocial = () => {
    answers.push(Promise.withResolvers());
    return answers.at(-1)!.promise;
  };
  const api = { userSocial } as unknown as ProductApi;
  const loads = ['@bia:x', '@bia:x', '@caio:x'].map((userId) => loadSocial(api, userId));
  for (const n of [2, 1, 0]) {
    answers[n]!.resolve({ followers: n } as UserSocial);
    await loads[n];
  }
  expect(['@bia:x', '@caio:x'].map((userId) => socialOf(api, userId)?.followers)).toEqual([1, 2]);
});
