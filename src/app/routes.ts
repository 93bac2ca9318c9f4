import { type ComponentType, lazy } from 'react';
import type { AppContext, RouteEntry } from './context';

type Screen<K> = ComponentType<{ app: AppContext } & Omit<Extract<RouteEntry, { k: K }>, 'k'>>;

/** The screen of each route, loaded when it is first opened. */
export const ROUTES: { [K in RouteEntry['k']]: Screen<K> } = {
  room: lazy(() => import('../chat/screens/Room')),
  thread: lazy(() => import('../chat/screens/Thread')),
  photos: lazy(() => import('../chat/screens/Fotos')),
  addFriend: lazy(() => import('../people/screens/AdicionarAmigo')),
  newGroup: lazy(() => import('../channels/screens/NovoGrupo')),
  discover: lazy(() => import('../people/screens/Descobrir')),
  help: lazy(() => import('../text/screens/Ajuda')),
};

/** What makes a screen start afresh: the same route about something else. */
export const routeKey = ({ k, ...about }: RouteEntry): string => [k, ...Object.values(about)].join(' ');
