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
  // The author's rows have a report of their own.
  return menuOf(
    ofPost.filter((row) => row === 'sep' || !row.danger),
    'sep',
    standingItems(app, undefined, post.author, nameOf(session, post.author)),
  );
}
