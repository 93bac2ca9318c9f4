// What each area adds to a room's composer, one entry each.

import { creationEntries, creationLine } from '../../community/screens/creationTools';
import { useZembarooCards, zembarooLine } from '../../community/screens/zembaroo/tools';
import { attachEntries, gifEntry, MediaSheets } from '../../media/screens/attachTools';
import { agendarEntry, agendarLine } from '../../notify/screens/agendarTools';
import { AliasesSheet } from '../../text/screens/AliasesSheet';
import type { ComposerContext, LocalCommand, SendEntry } from '../services/composerContext';

/** Tried in this order. The first that takes a line keeps it from the session. */
export const LOCAL_COMMANDS: LocalCommand[] = [zembarooLine, agendarLine, creationLine];

/** The menu "Mandar", from the top down. */
export const SEND_MENU: SendEntry[] = [attachEntries, agendarEntry, gifEntry, creationEntries];

/** Listeners and sheets of other areas that live as long as the composer is mounted. */
export function Companions({ c }: { c: ComposerContext }) {
  useZembarooCards(c);
  return <MediaSheets c={c} />;
}

/** Submits the text, and opens the screen or sheet that the result asks for. */
export async function submitLine(c: ComposerContext): Promise<void> {
  const { app, text, threadOf, reply, onClearReply, submit, open } = c;
  onClearReply?.();
  // A command stays in its thread, but is no reply: the conversation would leave it out.
  const answered = threadOf ?? (text.trim().startsWith('/') ? undefined : reply?.id);
  const { error, list, watch, aliases } = await submit(text, answered);
  if (error) throw new Error(error);
  if (list !== undefined) app.nav.push({ k: 'search', typed: list });
  if (watch) app.nav.push({ k: 'watch', room: watch });
  if (aliases) open((onClose) => <AliasesSheet app={app} open creates={aliases === 'generator'} onClose={onClose} />);
}
