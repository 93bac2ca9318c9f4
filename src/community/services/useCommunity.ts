import type { Depth } from '../../session/community/communityEvents';
import { useAnswer } from '../../ui/useAnswer';
import { usePolled } from './usePolled';

/**
 * What a channel holds, asked for again and again. An encrypted channel takes long to look through: what it held
 * lately, if anything, shows until it is `whole`.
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
