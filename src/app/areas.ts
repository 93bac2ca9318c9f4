// The navigator's registry: each area's screens, tabs, sheets, banners and background work, a line each.

import { type ComponentType, useEffect } from 'react';
import { ignore } from '../base/ignore';
import { useUnsentGuard } from '../chat/services/useUnsentGuard';
import { CifraBanner } from '../crypto/screens/CifraBanner';
import { usePartnerNetworks } from '../irc/services/usePartnerNetworks';
import { useNotifications } from '../notify/services/useNotifications';
import { useFriendsAndBots, useInvitations } from '../people/services/useKeepingUp';
import { FamilyLockBar } from '../safety/screens/FamilyLockBar';
import { NoticeBanner } from '../safety/screens/NoticeBanner';
import { useFamilyBeat } from '../safety/services/useFamilyBeat';
import type { RoomEntry } from '../session/records';
import type { IconName } from '../ui/iconPaths';
import { type OnDemand, onDemand, sheetOnDemand } from '../ui/onDemand';
import { useSession } from '../ui/useSession';
import { afterFirstSync } from './afterFirstSync';
import type { AppContext, RouteEntry, SheetEntry, TabKey } from './context';

type WithApp = { app: AppContext };
type About<Entry, K> = Omit<Extract<Entry, { k: K }>, 'k'>;

export const ROUTES: { [K in RouteEntry['k']]: OnDemand<WithApp & About<RouteEntry, K>> } = {
  room: onDemand(() => import('../chat/screens/Room')),
  thread: onDemand(() => import('../chat/screens/Thread')),
  photos: onDemand(() => import('../chat/screens/Fotos')),
  forum: onDemand(() => import('../community/screens/forum/Forum')),
  topic: onDemand(() => import('../community/screens/forum/Topico')),
  events: onDemand(() => import('../community/screens/events/Eventos')),
  event: onDemand(() => import('../community/screens/events/Eventos')),
  channelFeed: onDemand(() => import('../community/screens/activity/ChannelFeed')),
  create: onDemand(() => import('../social/screens/create/Publicar')),
  story: onDemand(() => import('../social/screens/story/StoryViewer')),
  live: onDemand(() => import('../calls/screens/live/LiveScreen')),
  profile: onDemand(() => import('../people/screens/profile/PerfilSocial')),
  voceMenu: onDemand(() => import('../people/screens/Voce')),
  post: onDemand(() => import('../social/screens/PostScreen')),
  saved: onDemand(() => import('../social/screens/Salvos')),
  inbox: onDemand(() => import('../notify/screens/inbox/Entrada')),
  bioEdit: onDemand(() => import('../people/screens/profile/BioEditar')),
  extrasEdit: onDemand(() => import('../people/screens/profile/PerfilExtrasEditar')),
  scrapSettings: onDemand(() => import('../people/screens/profile/ScrapConfig')),
  addFriend: onDemand(() => import('../people/screens/AdicionarAmigo')),
  newGroup: onDemand(() => import('../channels/screens/NovoGrupo')),
  createChannel: onDemand(() => import('../channels/screens/create/CriarCanal')),
  channelSettings: onDemand(() => import('../channels/screens/settings/ConfigCanal')),
  discover: onDemand(() => import('../channels/screens/discover/Descobrir')),
  search: onDemand(() => import('../people/screens/search/Buscar')),
  watch: onDemand(() => import('../safety/screens/Assistir')),
  help: onDemand(() => import('../text/screens/Ajuda')),
};

export interface Tab {
  label: string;
  /** Without one the tab shows the account's picture. */
  icon?: IconName;
  /** The rooms whose unread messages its badge counts. */
  counts?(room: RoomEntry): boolean;
  Screen: OnDemand<WithApp>;
}

/** In the order of the bar. */
export const TABS: Record<TabKey, Tab> = {
  inicio: { label: 'Início', icon: 'home', Screen: onDemand(() => import('../social/screens/home/Inicio')) },
  conversas: {
    label: 'Conversas',
    icon: 'msg',
    counts: () => true,
    Screen: onDemand(() => import('../chat/screens/Conversas')),
  },
  busca: {
    label: 'Busca',
    icon: 'search',
    Screen: onDemand(async () => ({ default: (await import('../people/screens/search/Buscar')).BuscarTab })),
  },
  canais: {
    label: 'Canais',
    icon: 'hash',
    counts: ({ kind }) => kind === 'channel',
    Screen: onDemand(() => import('../chat/screens/Canais')),
  },
  voce: {
    label: 'Você',
    Screen: onDemand(async () => ({ default: (await import('../people/screens/profile/PerfilSocial')).OwnProfile })),
  },
};

/** Open over any screen, one at a time. */
export const SHEETS: { [K in SheetEntry['k']]: OnDemand<WithApp & About<SheetEntry, K> & { onClose(): void }> } = {
  inviteLink: sheetOnDemand(() => import('../channels/screens/invite/InviteLinkSheet')),
  report: sheetOnDemand(() => import('../safety/screens/ReportSheet')),
};

/** The ring and the call over everything, and the bar of a minimized call. */
export const CallLayer = afterFirstSync(() => import('../calls/screens/CallLayer'));
export const CallStrip = afterFirstSync(() => import('../calls/screens/CallStrip'));

/** Above the tabs' screens, from the top down. */
export const BANNERS: ComponentType<WithApp>[] = [NoticeBanner, CifraBanner, FamilyLockBar];

/**
 * Runs while somebody is signed in, each in a component of its own that draws nothing. A result goes into a `Cell`,
 * and only what shows it is drawn again.
 */
export type BackgroundHook = (app: AppContext, activeRoom?: string) => unknown;

export const BACKGROUND: BackgroundHook[] = [
  useFriendsAndBots,
  useInvitations,
  useUnsentGuard,
  useFamilyBeat,
  usePartnerNetworks,
  useNotifications,
  useChatAhead,
];

/** Prefetches the chat's code after the first sync, so that it opens without a wait, even offline. */
function useChatAhead({ session }: AppContext): void {
  const isSynced = useSession(session, (of) => of.prepared);
  useEffect(() => {
    if (!isSynced) return;
    const screens = [ROUTES.room, TABS.conversas.Screen, TABS.canais.Screen, ROUTES.thread, ROUTES.photos];
    for (const screen of screens) ignore(screen.fetch());
  }, [isSynced]);
}
