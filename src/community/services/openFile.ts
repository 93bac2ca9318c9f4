/*
 * Opens a forum attachment by way of its media form; one without a `url` is passed over without an
 * error.
 */
import { openMedia } from '../../media/services/openMedia';
import type { ChatSession } from '../../session/ChatSession';
import type { ForumAttachment } from '../forum';
import { mediaOf } from '../forumAttachments';

export async function openFile(session: ChatSession, attachment: ForumAttachment): Promise<void> {
  const media = mediaOf(attachment);
  if (media.url) await openMedia(session, media, attachment.name);
}
