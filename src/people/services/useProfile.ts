import { useEffect } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import type { Scrap } from '../../api/people';
import { useSession } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import { nameOf } from '../../social/postView';
import { useAnswer } from '../../ui/useAnswer';
import { useKept } from '../../ui/useKept';
import { EMPTY_BIO, EMPTY_EXTRAS, type ProfileBio, type ProfileExtras } from '../profile';

export const useName = (session: ChatSession, userId: string): string =>
  useSession(session, (of) => nameOf(of, userId));

/**
 * An answer that stays with its owner, and shows at once the next time while it is asked for anew. Another `round`
 * asks again.
 */
export function useLastAnswer<T>(owner: object, key: string, ask: () => Promise<T>, round: unknown = '') {
  const [value, keep] = useKept<T | undefined>(owner, key, undefined);
  const { value: fresh, error, load } = useAnswer(async () => ({ key, answer: await ask() }), `${key} ${round}`);
  useEffect(() => {
    if (fresh?.key === key) keep(fresh.answer);
  }, [fresh, key, keep]);
  return { value: fresh?.key === key ? fresh.answer : value, error, load };
}

/** To be shown, not edited: what failed to load counts as empty. */
export function useBio(api: ProductApi, userId: string): ProfileBio | undefined {
  const { value, error } = useLastAnswer(api, `bio ${userId}`, () => api.userBio(userId));
  return value ?? (error ? EMPTY_BIO : undefined);
}

/** To be shown, not edited: what failed to load counts as empty. */
export function useExtras(api: ProductApi, userId: string): ProfileExtras | undefined {
  const { value, error } = useLastAnswer(api, `extras ${userId}`, () => api.profileExtras(userId));
  return value ?? (error ? EMPTY_EXTRAS : undefined);
}

/** What waits for the user's approval, on the own profile. */
export function usePendingScraps(api: ProductApi, isOwn: boolean): [pending: Scrap[], reload: () => Promise<void>] {
  const { value = [], load } = useAnswer(async () => (isOwn ? api.pendingScraps() : []), String(isOwn));
  return [value, load];
}
