import { CHANNEL_EVENT, GLOBAL_EVENT } from '../../../src/session/eventTypes';
import type { Check } from '../checks';

const SYSTEM_FLAGS = ['system', 'founder_system'];

/**
 * Keeps everybody but the network's staff from changing a channel's system flags. Operators, who may write the
 * channel's record, have to send them back unchanged.
 */
export const networkState: Check = (_product, { event: { type, content }, state }) => {
  const isChanged = (flag: string) => !!content[flag] !== !!state(CHANNEL_EVENT)[flag];
  if (type === GLOBAL_EVENT || (type === CHANNEL_EVENT && SYSTEM_FLAGS.some(isChanged)))
    return 'só a equipe da rede muda isso';
};
