import type { AppContext } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import type { PublicChannel } from '../../session/rooms/joining';
import { type ChannelSearchEntry, merge } from '../channelSearch';
import { channelListMatch, hasWildcard } from '../discovery';

/** The user's own public channels; undefined until the first sync has brought them. */
export const ownChannels = (session: ChatSession): PublicChannel[] | undefined =>
  session.prepared ? session.ownChannels() : undefined;

/** What was found or listed, and the own channels that it lacks: the directory gives one page only. */
export function withOwn<C extends PublicChannel>(listed: C[], own: C[]): C[] {
  const known = new Set(listed.map(({ roomId }) => roomId));
  return [...listed, ...own.filter(({ roomId }) => !known.has(roomId))];
}

/** The servers know no wildcards: of "*codigo*" they search for "codigo". */
const literalOf = (term: string): string =>
  term.split(/[*?]/).reduce((longest, part) => (part.length > longest.length ? part : longest));

/** The public channels for a text; without one, the largest. */
export async function findChannels(
  { session, api }: Pick<AppContext, 'session' | 'api'>,
  term: string,
): Promise<ChannelSearchEntry[]> {
  const literal = literalOf(term);
  const found = merge(...(await Promise.all([session.publicChannels(literal), api.channels(literal).catch(() => [])])));
  return hasWildcard(term) ? found.filter((channel) => channelListMatch(term, channel)) : found;
}
