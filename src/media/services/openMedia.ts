import { besideRetry, refusalOf } from '../../base/failures';
import { openFile } from '../../platform/files/openFile';
import type { ChatSession } from '../../session/ChatSession';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import type { LineMedia } from '../../session/records';
import { ask } from '../../ui/ask';
import { frontScreen } from '../../ui/useBack';

/** Downloads a received file and hands it to the system, which shows it unless the user has gone to another screen. */
export async function openMedia(session: ChatSession, media: LineMedia, name: string): Promise<void> {
  const { url, file, mimetype } = media;
  const screen = frontScreen();
  const address = await session.mediaUrl(url, file, mimetype, name);
  // Somebody else may be signed in by now.
  if (session.stopped) revokeLocalMedia(address);
  else await openFile(address, mimetype, name, screen === frontScreen());
}

/** As `openMedia`, for places with no room for an error: a dialog tells of it, and offers a retry. */
export async function downloadMedia(session: ChatSession, media: LineMedia, name: string): Promise<void> {
  const failure = await openMedia(session, media, name).then(
    () => undefined,
    (error) => refusalOf(error, 'não deu para abrir'),
  );
  if (failure === undefined || session.stopped) return;
  const title = `Não deu para abrir “${name}”`;
  const again = await ask({ title, text: besideRetry(failure), confirm: 'Tentar de novo', cancel: 'Fechar' });
  if (again !== null) await downloadMedia(session, media, name);
}
