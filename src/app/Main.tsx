import { type ComponentType, createElement, lazy, Suspense, useEffect, useMemo, useState } from 'react';
import { View } from 'react-native';
import type { ProductApi } from '../api/ProductApi';
import { ignore } from '../base/ignore';
import { CifraBanner } from '../crypto/screens/CifraBanner';
import type { ChatSession } from '../session/ChatSession';
import { LookContext } from '../ui/theme';
import { useBack } from '../ui/useBack';
import { Waiting } from '../ui/Waiting';
import { type AppContext, type NavActions, type RouteEntry, type TabKey, useSession } from './context';
import { ROUTES, routeKey } from './routes';
import { TabBar } from './TabBar';

const FRIENDS_MS = 60_000;

const TABS = {
  conversas: lazy(() => import('../chat/screens/Conversas')),
  canais: lazy(() => import('../chat/screens/Canais')),
  voce: lazy(() => import('../people/screens/Voce')),
};

interface Props {
  session: ChatSession;
  api: ProductApi;
  onLogout(): Promise<void>;
}

/** The signed-in app: its tabs, the screens on top of them, and what runs for as long as somebody is signed in. */
export default function Main({ session, api, onLogout }: Props) {
  const [tab, setTab] = useState<TabKey>('conversas');
  const [stack, setStack] = useState<RouteEntry[]>([]);
  const [irc, setIrc] = useState(false);
  const [cifraSeen, setCifraSeen] = useState(false);
  const nav = useMemo(() => navActions(setTab, setStack), []);
  const app = useMemo<AppContext>(
    () => ({ session, api, nav, irc, setIrc, onLogout }),
    [session, api, nav, irc, onLogout],
  );
  useSignedIn(session, api);

  const top = stack.at(-1);
  const Tab = TABS[tab];
  return (
    <LookContext value={irc ? 'compact' : 'modern'}>
      {!top && <CifraBanner session={session} dismissed={cifraSeen} onDismiss={() => setCifraSeen(true)} />}
      <View style={{ flex: 1 }}>
        {stack.map((_, depth) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: each stands for one step back
          <StepBack key={depth} back={nav.back} />
        ))}
        <Suspense fallback={<Waiting />}>
          {top ? (
            createElement(ROUTES[top.k] as ComponentType, { ...top, app, key: routeKey(top) } as never)
          ) : (
            <Tab app={app} />
          )}
        </Suspense>
      </View>
      {!top && <TabBar session={session} tab={tab} onTab={nav.tab} />}
    </LookContext>
  );
}

function StepBack({ back }: Pick<NavActions, 'back'>) {
  useBack(back);
  return null;
}

/** The screens that show something of one room. */
const OF_ROOM = new Set<RouteEntry['k']>(['room', 'thread', 'photos']);

const navActions = (
  setTab: (tab: TabKey) => void,
  setStack: (change: (stack: RouteEntry[]) => RouteEntry[]) => void,
): NavActions => ({
  push: (entry) => setStack((stack) => [...stack, entry]),
  back: () => setStack((stack) => stack.slice(0, -1)),
  openRoom: (id) => setStack((stack) => [...stack.filter(({ k }) => !OF_ROOM.has(k)), { k: 'room', id }]),
  tab: (key) => {
    setTab(key);
    setStack(() => []);
  },
});

/** Hands the product API to the session and keeps friends, bots and invitations up to date. */
function useSignedIn(session: ChatSession, api: ProductApi): void {
  useEffect(() => {
    session.product = api;
    const friends = () => ignore(session.refreshFriends(api));
    friends();
    ignore(api.botUsers().then((ids) => session.setBots(ids)));
    ignore(api.appBotUsers().then((ids) => session.setAppBots(ids)));
    const timer = setInterval(friends, FRIENDS_MS);
    return () => clearInterval(timer);
  }, [session, api]);

  const invites = useSession(session, (of) => of.inviteKey());
  useEffect(() => {
    if (invites) ignore(session.acceptInvites());
  }, [session, invites]);
}
