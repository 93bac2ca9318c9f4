// biome-ignore-all lint/suspicious/noArrayIndexKey: the tables never change, and steps back are all alike

import { type ComponentType, createElement, memo, useCallback, useEffect, useMemo, useState } from 'react';
import { View } from 'react-native';
import type { ProductApi } from '../api/ProductApi';
import { CallFoot, CallLayer } from '../calls/screens/CallLayer';
import { CallController } from '../calls/services/CallController';
import { Phone } from '../calls/services/Phone';
import { NudgeLayer } from '../notify/screens/NudgeLayer';
import { dressPage } from '../platform/page';
import type { ChatSession } from '../session/ChatSession';
import { Guard, ScreenGuard } from '../ui/Guard';
import { LiftContext } from '../ui/lift';
import { sheetOnDemand } from '../ui/onDemand';
import { RoomHead } from '../ui/RoomHead';
import { LookContext } from '../ui/theme';
import { useBack } from '../ui/useBack';
import { useIsShown } from '../ui/useIsShown';
import { Visit } from '../ui/useKept';
import { useLate } from '../ui/useLate';
import { Waiting } from '../ui/Waiting';
import { BACKGROUND, BANNERS, type BackgroundHook, ROUTES, SHEETS, TABS } from './areas';
import type { AppContext, NavActions, RouteEntry, SheetEntry, TabKey } from './context';
import { LIVEKIT_URL } from './endpoints';
import { activeRoom, type Move, navActions, type Place, routeKey } from './navigation';
import { TabBar } from './TabBar';
import type { WaitingInvite } from './useWaitingInvite';

const InviteJoinSheet = sheetOnDemand(() => import('../channels/screens/invite/InviteJoinSheet'));

/** The menu that asks for a sheet closes first. */
const SHEET_DELAY_MS = 250;

/** Floats over a tab's screen, which is told its height. */
const FOOT = { position: 'absolute', left: 0, right: 0, bottom: 0 } as const;

/** Screens that need their foot for themselves. */
const WITHOUT_VOICE_BAR = ['room', 'thread', 'topic', 'post', 'story', 'live', 'create'];

interface Props {
  session: ChatSession;
  api: ProductApi;
  onLogout(): Promise<void>;
  invite?: WaitingInvite;
  onInviteDone(): void;
}

/** The signed-in app: its tabs, the screens and sheets over them, and what runs while somebody is signed in. */
export default function Main({ session, api, onLogout, invite, onInviteDone }: Props) {
  const [{ tab, stack }, move] = useState<Place>({ tab: 'inicio', stack: [] });
  const [sheet, setSheet] = useState<SheetEntry>();
  const [irc, setIrc] = useState(false);
  const [footHeight, setFootHeight] = useState(64);
  const nav = useMemo(() => navActions(move), []);
  const phone = useMemo(() => new Phone(session, new CallController(api, LIVEKIT_URL)), [session, api]);
  const app = useMemo<AppContext>(() => {
    const open = (entry: SheetEntry) => void setTimeout(() => setSheet(entry), SHEET_DELAY_MS);
    return {
      session,
      api,
      call: phone.call,
      callState: phone.call.getState,
      startCall: phone.startCall,
      showCall: phone.showCall,
      nav,
      irc,
      setIrc,
      onLogout,
      report: (target) => open({ k: 'report', target }),
      inviteLink: (roomId) => open({ k: 'inviteLink', roomId }),
    };
  }, [session, api, phone, nav, irc, onLogout]);
  const showRoom = useCallback(
    (roomId: string) => {
      // A call's screen would cover it.
      phone.isMinimised.set(true);
      nav.openRoom(roomId);
    },
    [phone, nav],
  );

  const top = stack.at(-1);
  const lift = top ? 0 : footHeight;
  // What gets the keyboard's focus is scrolled clear of the bar.
  useEffect(() => dressPage({ '--lift': `${lift}px` }), [lift]);
  const tabVisit = useMemo(() => ({ tab }), [tab]);
  return (
    <LookContext value={irc ? 'compact' : 'modern'}>
      <NudgeLayer session={session} onOpen={showRoom}>
        {BACKGROUND.map((useWork, place) => (
          <Guard key={place} instead={nothing} about={top}>
            <Running useWork={useWork} app={app} room={activeRoom(top)} />
          </Guard>
        ))}
        {stack.map((_, depth) => (
          <StepBack key={depth} back={nav.back} />
        ))}
        {!top &&
          BANNERS.map((Banner, place) => (
            <Guard key={place} instead={nothing}>
              <Banner app={app} />
            </Guard>
          ))}
        <View style={{ flex: 1 }}>
          <ScreenGuard key={top ? routeKey(top) : tab} onBack={top && nav.back}>
            <LiftContext value={lift}>
              <Visit value={top ?? tabVisit}>
                <Screen tab={tab} top={top} app={app} move={move} />
              </Visit>
            </LiftContext>
          </ScreenGuard>
        </View>
        {top && !WITHOUT_VOICE_BAR.includes(top.k) && <CallFoot app={app} />}
        {sheet && draw(SHEETS[sheet.k], { ...sheet, app, key: routeKey(sheet), onClose: () => setSheet(undefined) })}
        {invite && <InviteJoinSheet key={invite.code} app={app} {...invite} onClose={onInviteDone} />}
        {!top && (
          <View style={FOOT} onLayout={({ nativeEvent }) => setFootHeight(Math.round(nativeEvent.layout.height))}>
            <CallFoot app={app} overTabs />
            <TabBar session={session} tab={tab} onTab={nav.tab} />
          </View>
        )}
        <CallLayer app={app} phone={phone} />
      </NudgeLayer>
    </LookContext>
  );
}

const nothing = () => null;

/** The tables' types see to it that each entry fits its component. */
const draw = (component: unknown, props: object) => createElement(component as ComponentType, props);

const Running = memo(({ useWork, app, room }: { useWork: BackgroundHook; app: AppContext; room?: string }) => {
  useWork(app, room);
  return null;
});

/** A screen leads elsewhere only while it shows: what ends after the user has left it opens and closes nothing. */
function Screen({ tab, top, app, move }: { tab: TabKey; top?: RouteEntry; app: AppContext; move: Move }) {
  const isShown = useIsShown();
  const nav = useMemo(() => navActions((change) => isShown() && move(change)), [isShown, move]);
  const own = useMemo(() => ({ ...app, nav }), [app, nav]);
  if (!top) return draw(TABS[tab].Screen, { app: own });
  return draw(ROUTES[top.k], { ...top, app: own, meanwhile: <Coming onBack={nav.back} /> });
}

/** A screen whose code is slow to come can be left. */
const Coming = ({ onBack }: { onBack(): void }) => (
  <>
    {useLate() && <RoomHead onBack={onBack} title="Carregando…" />}
    <Waiting />
  </>
);

function StepBack({ back }: Pick<NavActions, 'back'>) {
  useBack(back, true, { isScreen: true });
  return null;
}
