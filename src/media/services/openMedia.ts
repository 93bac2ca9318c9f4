import { openFile } from '../../platform/openFile';
import type { ChatSession } from '../../session/ChatSession';
import type { LineMedia } from '../../session/records';

/** Downloads a received file and hands it to the system. */
export async function openMedia(session: ChatSession, media: LineMedia, name: string): Promise<void> {
  const { url, file, mimetype } = media;
  await openFile(await session.mediaUrl(url, file, mimetype, name), mimetype, name);
}
