/*
 * Builds the rows of a person's menu from what the session and the social cache hold at that
 * moment, without waiting for data. Rows that don't apply reach menuOf as falsy values. Pressing a
 * row calls the session, the product API or the navigation, and the menu has to be built again to
 * show the change. The friendship rows come from a table by state, and their operations go through
 * one shared handler.
 */
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import type { FriendState } from '../../people/search';
import {
  canOpenDmWith,
  DM_NEEDS_FRIEND_TITLE,
  dmNeedsFriendText,
  sendFriendRequest,
} from '../../people/services/dmGate';
import { primeSocial, socialOf } from '../../people/services/socialCache';
import { type MenuItem, menuOf, menuSection } from '../menuItem';
import { moderationItems } from './moderationItems';
import { operPersonItems, verifyItems } from './operItems';

/** The menu of a person, as seen in a room or outside of any. */
export function personItems(
  app: AppContext,
  roomId: string | undefined,
  userId: string,
  name: string,
  openRoom: (roomId: string) => void,
  modes?: string,
): MenuItem[] {
  const { session } = app;
  const isOther = userId !== session.userId;
  // For the user's own entry, only the profile and, in a room, the whois row remain.
  return menuOf(
    profileItem(app, userId),
    isOther && talkItem(app, userId, name, openRoom),
    roomId && { label: 'Quem é', icon: 'info', hint: '/whois', onPress: () => session.whois(roomId, userId) },
    isOther && standingItems(app, roomId, userId, name, modes),
  );
}

export const profileItem = ({ session, nav }: AppContext, userId: string): MenuItem => ({
  label: userId === session.userId ? 'Ver meu perfil' : 'Ver perfil',
  icon: 'user',
  onPress: () => nav.push({ k: 'profile', userId }),
});

/** Actions on somebody else: friendship, blocking, reports, and the moderation that the user's role allows. */
export function standingItems(
  app: AppContext,
  roomId: string | undefined,
  userId: string,
  name: string,
  modes?: string,
): MenuItem[] {
  const { session } = app;
  const isBlocked = session.hasBlocked(userId);
  return menuOf(
    socialItems(app, userId),
    verifyItems(app, userId),
    {
      label: isBlocked ? 'Desbloquear perfil' : 'Bloquear perfil',
      icon: 'block',
      danger: !isBlocked,
      // Sets the state that the label promised when the menu was built, rather than toggling
      // whatever holds at the press.
      onPress: () => session.setBlocked(userId, !isBlocked),
    },
    {
      label: 'Denunciar',
      icon: 'flag',
      danger: true,
      onPress: () => app.report({ kind: 'user', userId, name, roomId }),
    },
    roomId && menuSection('Moderação', moderationItems(session, roomId, userId, name)),
    operPersonItems(app, roomId, userId, name, modes),
  );
}

/** Opens the private conversation, or offers to ask for the friendship that it takes. */
export function talkItem(app: AppContext, userId: string, name: string, openRoom: (roomId: string) => void): MenuItem {
  const row = { label: 'Conversar', icon: 'msg' } as const;
  // openRoom runs only once openDm has given the room's id; when that fails, the rejection reaches
  // whoever runs the action.
  if (canOpenDmWith(app, userId)) return { ...row, onPress: async () => openRoom(await app.session.openDm(userId)) };
  return {
    ...row,
    hint: 'só amigos',
    ask: {
      title: DM_NEEDS_FRIEND_TITLE,
      noField: true,
      text: dmNeedsFriendText(name),
      confirm: 'Enviar pedido de amizade',
      run: () => sendFriendRequest(app, userId),
    },
  };
}

interface FriendshipStep {
  label: string;
  change: 'requestFriend' | 'acceptFriend' | 'removeFriend';
}

/**
 * removeFriend serves three cases: it withdraws the user's own request, ends a friendship and, in
 * socialItems, declines a request.
 */
const FRIENDSHIP: Record<FriendState, FriendshipStep> = {
  none: { label: 'Adicionar amigo', change: 'requestFriend' },
  outgoing: { label: 'Cancelar pedido de amizade', change: 'removeFriend' },
  incoming: { label: 'Aceitar amizade', change: 'acceptFriend' },
  friends: { label: 'Desfazer amizade', change: 'removeFriend' },
};

function socialItems({ session, api }: AppContext, userId: string): MenuItem[] {
  const known = session.isFriend(userId) ? 'friends' : 'none';
  // The cached state wins over the session's. Without a cache entry, a friend known to the session
  // still gets 'Desfazer amizade', but the follow row reads 'Seguir' even when the user already
  // follows.
  const { verified, following, friend = known } = socialOf(api, userId) ?? {};
  const change = (operation: FriendshipStep['change'] | 'follow' | 'unfollow') => async () => {
    // A failed call throws here, so the two steps below are skipped and the error reaches whoever
    // pressed the row.
    await api[operation](userId);
    primeSocial(api, userId);
    // Not awaited: the press counts as done without the refreshed friend list.
    ignore(session.refreshFriends(api));
  };
  const friendship = FRIENDSHIP[friend];
  return menuOf(
    verified && { label: 'Verificado pela gestão da rede', header: true },
    following
      ? { label: 'Deixar de seguir', icon: 'check', onPress: change('unfollow') }
      : { label: 'Seguir', icon: 'star', onPress: change('follow') },
    { label: friendship.label, icon: 'users', danger: friend === 'friends', onPress: change(friendship.change) },
    friend === 'incoming' && { label: 'Recusar pedido de amizade', icon: 'x', onPress: change('removeFriend') },
  );
}
