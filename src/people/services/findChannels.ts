import type { AppContext } from '../../app/context';
import { type ChannelSearchEntry, merge } from '../channelSearch';

/** The public channels for a text; without one, the largest. */
export const findChannels = async (
  { session, api }: Pick<AppContext, 'session' | 'api'>,
  term: string,
): Promise<ChannelSearchEntry[]> =>
  merge(...(await Promise.all([session.publicChannels(term), api.channels(term).catch(() => [])])));
