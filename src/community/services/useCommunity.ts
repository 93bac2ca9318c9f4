import type { Depth } from '../../session/community/communityEvents';
import { useAnswer } from '../../ui/useAnswer';
import { usePolled } from '../../ui/usePolled';

/**
 * Polls the events or topics of a channel. Reading the whole history of an encrypted channel takes long, so the result
 * of its recent part shows first, until the answer is `whole`.
 */
export function useCommunity<T extends object>(
  ask: (depth: Depth) => Promise<T>,
  ms: number,
  otherwise: string,
  about: string,
) {
  const { value: all, ...polled } = usePolled(() => ask('whole'), ms, otherwise, about);
  const { value: recent } = useAnswer(() => ask('recent'), about);
  const hasRecent = !!recent && Object.values(recent).flat().length > 0;
  return { ...polled, value: all ?? (hasRecent ? recent : undefined), whole: !!all };
}
