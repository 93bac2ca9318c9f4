import type { AppContext } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import type { PublicChannel } from '../../session/rooms/joining';
import { type ChannelSearchEntry, isBeyondDirectory, merge } from '../channelSearch';
import { channelListMatch, hasWildcard } from '../discovery';

type Sources = Pick<AppContext, 'session' | 'api'>;

/** The user's own channels; undefined until the first sync has brought them. */
export const ownChannels = (session: ChatSession): PublicChannel[] | undefined =>
  session.prepared ? session.ownChannels() : undefined;

/** So many open channels are added to those that the directory gives. */
export const MOST_ADDED = 60;

/** The public channels for a text, which the directory finds only in its own spelling; without one, all that are listed. */
export const listChannels = async ({ session, api }: Sources, term = ''): Promise<ChannelSearchEntry[]> =>
  merge(...(await Promise.all([session.publicChannels(term), api.channels(term).catch(() => [])])));

/** The servers know no wildcards: of "*codigo*" they search for "codigo". */
const literalOf = (term: string): string =>
  term.split(/[*?]/).reduce((longest, part) => (part.length > longest.length ? part : longest));

/** The public channels for a text; without one, the largest. */
export async function findChannels(sources: Sources, term: string): Promise<ChannelSearchEntry[]> {
  const listed = await listChannels(sources, literalOf(term));
  const all = hasWildcard(term) ? listed.filter((channel) => channelListMatch(term, channel)) : listed;
  const added = term ? all.filter(isBeyondDirectory).slice(0, MOST_ADDED) : [];
  return [...all.filter((channel) => !isBeyondDirectory(channel)), ...added];
}
