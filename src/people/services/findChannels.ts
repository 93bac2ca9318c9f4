import type { AppContext } from '../../app/context';
import { type ChannelSearchEntry, merge } from '../channelSearch';
import { channelListMatch } from '../discovery';

/** The public channels for a text; without one, the largest. */
export async function findChannels(
  { session, api }: Pick<AppContext, 'session' | 'api'>,
  term: string,
): Promise<ChannelSearchEntry[]> {
  const [found, largest, listings] = await Promise.all([
    session.publicChannels(term),
    // For a homeserver "sao" is not "são", so the largest are looked through here as well.
    term ? session.publicChannels().catch(() => []) : [],
    api.channels(term).catch(() => []),
  ]);
  const known = new Set(found.map(({ roomId }) => roomId));
  const more = largest.filter((channel) => !known.has(channel.roomId) && channelListMatch(term, channel));
  return merge([...found, ...more], listings);
}
