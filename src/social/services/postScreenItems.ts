import type { AppContext } from '../../app/context';
import { type MenuItem, menuOf } from '../../chat/menuItem';
import { personItems } from '../../chat/services/personItems';
import type { SocialPost } from '../posts';
import { nameOf } from '../postView';
import { postMenuItems } from './postMenuItems';

/** The post's own rows bring these. */
const TWICE = ['Ver perfil', 'Conversar'];

/** The menu on a post's screen: for somebody else's post, also all that can be done about its author. */
export function postScreenItems(app: AppContext, post: SocialPost, share: () => void): MenuItem[] {
  const { session, nav } = app;
  const ofPost = postMenuItems(app, post, nav.back, share);
  if (post.author === session.userId) return ofPost;
  const ofAuthor = personItems(app, undefined, post.author, nameOf(session, post.author), nav.openRoom);
  return menuOf(
    ofPost.filter((row) => row === 'sep' || !row.danger),
    'sep',
    ofAuthor.filter((row) => row === 'sep' || !TWICE.includes(row.label)),
  );
}
