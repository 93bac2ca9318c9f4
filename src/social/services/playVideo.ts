import { extFor } from '../../media/fileNames';
import { openMedia } from '../../media/services/openMedia';
import type { ChatSession } from '../../session/ChatSession';
import type { Attachment } from '../posts';

const VIDEO = /^video\/(mp4|webm|quicktime|3gpp|ogg)(;|$)/;

/** Hands a post's video to the system. Its author names its type, and "video/exe" must not become a program's name. */
export function playVideo(session: ChatSession, { media: url, media_type }: Attachment): Promise<void> {
  const mimetype = VIDEO.test(media_type) ? media_type : 'video/mp4';
  return openMedia(session, { url, mimetype, duration: 0 }, `video.${extFor(mimetype)}`);
}
