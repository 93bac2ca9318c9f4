/*
 * Asks the product API for people once the typing rests, and shows an answer only while its query
 * is still the current one.
 */
import { useEffect, useState } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import {
  canSearchPeople,
  type FriendState,
  type PersonHit,
  SEARCH_DEBOUNCE_MS,
  searchErrorText,
  withState,
} from '../search';

interface Answer {
  query: string;
  hits?: PersonHit[];
  error?: string;
}

/** Who is found with `query`, asked for once the typing rests; without `hits` and `error` the answer is on its way. */
export function usePeopleSearch(api: ProductApi, query: string) {
  const [answer, setAnswer] = useState<Answer>({ query: '' });
  useEffect(() => {
    if (!canSearchPeople(query)) return;
    let isWanted = true;
    const timer = setTimeout(async () => {
      const next = await api.searchPeople(query).then(
        (hits): Answer => ({ query, hits }),
        (failure): Answer => ({ query, error: searchErrorText(failure) }),
      );
      if (isWanted) setAnswer(next);
    }, SEARCH_DEBOUNCE_MS);
    // Clearing the timer stops a request that hasn't begun; the flag drops the answer to one
    // already sent.
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [api, query]);

  // With an answer to "an" stored, typing "ana" hides it at once, before the effect asks again.
  const { hits, error = '' } = answer.query === query ? answer : {};
  return {
    hits,
    error,
    changeState: (user: string, state: FriendState) =>
      setAnswer((before) => ({ ...before, hits: before.hits && withState(before.hits, user, state) })),
  };
}
