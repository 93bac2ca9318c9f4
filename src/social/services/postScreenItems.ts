import type { AppContext } from '../../app/context';
import { type MenuItem, menuOf } from '../../chat/menuItem';
import { standingItems } from '../../chat/services/personItems';
import type { SocialPost } from '../posts';
import { nameOf } from '../postView';
import { postMenuItems } from './postMenuItems';

/** The menu on a post's screen: for somebody else's post, also all that can be done about its author. */
export function postScreenItems(app: AppContext, post: SocialPost, share: () => void): MenuItem[] {
  const { session, nav } = app;
  const ofPost = postMenuItems(app, post, nav.back, share);
  if (post.author === session.userId) return ofPost;
  // Without the report among the post's rows, since the rows about the author have one.
  return menuOf(
    ofPost.filter((row) => row === 'sep' || !row.danger),
    'sep',
    standingItems(app, undefined, post.author, nameOf(session, post.author)),
  );
}
