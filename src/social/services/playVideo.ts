import { extFor } from '../../media/fileNames';
import { openMedia } from '../../media/services/openMedia';
import type { ChatSession } from '../../session/ChatSession';
import type { Attachment } from '../posts';

const VIDEO = /^video\/(mp4|webm|quicktime|3gpp|ogg)(;|$)/;

/**
 * Opens a post's video in the system's player. Its media type is the author's claim, so only known ones become a file
 * extension: "video/exe" must not name a program.
 */
export function playVideo(session: ChatSession, { media: url, media_type }: Attachment): Promise<void> {
  const mimetype = VIDEO.test(media_type) ? media_type : 'video/mp4';
  return openMedia(session, { url, mimetype, duration: 0 }, `video.${extFor(mimetype)}`);
}
