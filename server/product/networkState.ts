import { CHANNEL_EVENT, GLOBAL_EVENT } from '../../src/session/eventTypes';
import type { Check } from './checks';

const SYSTEM_FLAGS = ['system', 'founder_system'];

/** What the network says of a channel nobody else changes. Operators copy it when they write the channel's record. */
export const networkState: Check = (_product, { event: { type, content }, state }) => {
  const isChanged = (flag: string) => !!content[flag] !== !!state(CHANNEL_EVENT)[flag];
  if (type === GLOBAL_EVENT || (type === CHANNEL_EVENT && SYSTEM_FLAGS.some(isChanged)))
    return 'só a equipe da rede muda isso';
};
