import type { AppContext } from '../../app/context';
import { ensureDm } from '../../people/services/dmGate';
import { postReplyText } from '../postActions';
import type { SocialPost } from '../posts';
import { nameOf } from '../postView';

/** Answers a post in the conversation with its author; false when there may be none. `label` says what the post is. */
export async function replyInPrivate(app: AppContext, post: SocialPost, label: string, text: string): Promise<boolean> {
  const roomId = await ensureDm(app, post.author, nameOf(app.session, post.author));
  if (!roomId) return false;
  await app.session.sendText(roomId, postReplyText(label, post.body, text));
  return true;
}
