// What the areas give to a room's composer, a line each.

import { creationEntries, creationLine } from '../../community/screens/creationTools';
import { useZembarooCards, zembarooLine } from '../../community/screens/zembaroo/tools';
import { partnerJoinLine } from '../../irc/services/partnerTalks';
import { attachEntries, gifEntry, MediaSheets } from '../../media/screens/attachTools';
import { agendarEntry, agendarLine } from '../../notify/screens/agendarTools';
import { AliasesSheet } from '../../text/screens/AliasesSheet';
import type { ComposerContext, LocalCommand, SendEntry } from '../services/composerContext';

/** The first that takes a line keeps it from the session. */
export const LOCAL_COMMANDS: LocalCommand[] = [zembarooLine, agendarLine, creationLine, partnerJoinLine];

/** The menu "Mandar", from the top down. */
export const SEND_MENU: SendEntry[] = [attachEntries, agendarEntry, gifEntry, creationEntries];

/** What listens or waits beside the composer for as long as it shows. */
export function Companions({ c }: { c: ComposerContext }) {
  useZembarooCards(c);
  return <MediaSheets c={c} />;
}

/** Hands a line to the session, and opens what its answer asks for. */
export async function submit({ app, roomId, text, threadOf, reply, open }: ComposerContext): Promise<void> {
  const answered = threadOf ?? reply?.id;
  const { error, openRoom, list, watch, aliases } = await app.session.submit(roomId, text, answered);
  if (error) throw new Error(error);
  if (openRoom) app.nav.openRoom(openRoom);
  if (list !== undefined) app.nav.push({ k: 'search', typed: list });
  if (watch) app.nav.push({ k: 'watch', room: watch });
  if (aliases) open((onClose) => <AliasesSheet app={app} open onClose={onClose} />);
}
