/*
 * Opens a post on the screen that suits its kind, deletes posts, and builds the menu of a post in
 * a list. The menu depends on whether the user is the author: the author can delete, others can
 * write to the author or report. A deletion goes to the server first, then clears the cached
 * feeds, and last calls the caller's `reload`.
 */
import type { AppContext } from '../../app/context';
import { type MenuItem, menuOf } from '../../chat/menuItem';
import { openDmFor } from '../../people/services/dmGate';
import { isGone } from '../postActions';
import { type SocialPost, storyGroups } from '../posts';
import { nameOf, shownPost } from '../postView';
import { forgetPost } from './feeds';

export function openPost({ session, nav }: Pick<AppContext, 'session' | 'nav'>, listed: SocialPost): void {
  const post = shownPost(listed);
  const groups = post.kind === 'story' ? storyGroups([post], session.userId, session.serverNow()) : [];
  // A story for which `storyGroups` returns no group opens on the plain post screen instead.
  if (groups.length) nav.push({ k: 'story', groups, start: 0 });
  else nav.push({ k: post.kind === 'live' ? 'live' : 'post', post });
}

/**
 * Idempotent: a post that is gone already, as in a retry after a lost response, counts as deleted. A live is ended
 * first.
 */
export async function removePost({ session, api }: AppContext, { id, kind, ended }: SocialPost): Promise<void> {
  // A failure to end the live is swallowed, so that the deletion is still tried.
  if (kind === 'live' && !ended) await api.endLive(id).catch(() => {});
  await api.deletePost(id).catch((failure) => {
    if (!isGone(failure)) throw failure;
  });
  // Reached only once the server has deleted the post or it was gone already; after any other
  // failure the feeds keep it.
  forgetPost(session, id);
}

/** `reload` is called after a deletion. */
export function postMenuItems(
  app: AppContext,
  post: SocialPost,
  reload: () => unknown,
  share?: (post: SocialPost) => void,
): MenuItem[] {
  const { session, nav } = app;
  const { kind, author: userId } = post;
  const isMine = userId === session.userId;
  const name = nameOf(session, userId);
  const room = post.room_id && session.room(post.room_id);
  // When `removePost` rejects, `reload` is not called and the menu row's promise rejects too.
  const remove = async () => {
    await removePost(app, post);
    await reload();
  };
  return menuOf(
    room && { label: `Abrir #${room.name || 'canal'}`, icon: 'hash', onPress: () => nav.openRoom(room.id) },
    {
      label: isMine ? 'Ver meu perfil' : `Ver perfil de ${name}`,
      icon: 'user',
      onPress: () => nav.push({ k: 'profile', userId }),
    },
    share && kind !== 'story' && { label: 'Enviar numa conversa', icon: 'send', onPress: () => share(post) },
    isMine
      ? {
          label: kind === 'live' ? 'Encerrar e apagar' : 'Apagar publicação',
          icon: 'trash',
          danger: true,
          onPress: remove,
        }
      : [
          { label: 'Conversar', icon: 'msg', onPress: () => openDmFor(app, userId, name) },
          {
            label: 'Denunciar perfil',
            icon: 'flag',
            danger: true,
            // `postScreenItems` filters out rows by `danger`, so this flag also keeps the report
            // from showing twice there.
            onPress: () => app.report({ kind: 'user', userId, name }),
          },
        ],
  );
}
