// biome-ignore-all lint/suspicious/noArrayIndexKey: steps back are all alike

import { useCallback, useEffect, useMemo, useState } from 'react';
import { View } from 'react-native';
import type { ProductApi } from '../api/ProductApi';
import { cell } from '../base/cell';
import { NudgeLayer } from '../notify/screens/NudgeLayer';
import { dressPage } from '../platform/browser/page';
import { onAddress } from '../platform/deepLinks';
import type { ChatSession } from '../session/ChatSession';
import { LiftContext } from '../ui/lift';
import { sheetOnDemand } from '../ui/onDemand';
import { LookContext } from '../ui/theme';
import { useBack } from '../ui/useBack';
import { useCell } from '../ui/useCell';
import { CallLayer, CallStrip } from './areas';
import type { AppContext, NavActions, SheetEntry } from './context';
import { AppSheet, Background, Banners, Screen } from './fromTables';
import { type Move, navActions, type Place } from './navigation';
import { TabBar } from './TabBar';
import type { WaitingInvite } from './useWaitingInvite';

const InviteJoinSheet = sheetOnDemand(() => import('../channels/screens/invite/InviteJoinSheet'));

/** Gives the menu that asks for a sheet time to close first. */
const SHEET_DELAY_MS = 250;

/** The app's address alone, without an invitation or anything else. */
const HOME = /^https?:\/\/[^/]+\/?$/;

/** Floats over a tab's screen, which learns its height from `LiftContext`. */
const FOOT = { position: 'absolute', left: 0, right: 0, bottom: 0 } as const;

/** Screens that need their foot for themselves. The room of the call has the voice bar under its head. */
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
  // React draws a cell's change at once: no key or tap in between reaches the screen that the user has left.
  const [place] = useState(() => cell<Place>({ tab: 'inicio', stack: [] }));
  const { tab, stack } = useCell(place);
  const [sheet, setSheet] = useState<SheetEntry>();
  const [irc, setIrc] = useState(false);
  const [footHeight, setFootHeight] = useState(64);
  const move = useCallback<Move>((change) => place.set(change(place.get())), [place]);
  const nav = useMemo(() => navActions(move), [move]);
  const app = useMemo<AppContext>(() => {
    // Not in an effect: those of the screens run first, and ask for it.
    session.product = api;
    const open = (entry: SheetEntry) => void setTimeout(() => setSheet(entry), SHEET_DELAY_MS);
    return {
      session,
      api,
      nav,
      irc,
      setIrc,
      onLogout,
      report: (target) => open({ k: 'report', target }),
      inviteLink: (roomId) => open({ k: 'inviteLink', roomId }),
    };
  }, [session, api, nav, irc, onLogout]);

  useEffect(() => onAddress((address) => HOME.test(address) && nav.tab('inicio')), [nav]);

  const top = stack.at(-1);
  const lift = top ? 0 : footHeight;
  // Scroll padding for the browser: a control that gets the focus is scrolled clear of the tab bar.
  useEffect(() => dressPage({ '--lift': `${lift}px` }), [lift]);
  return (
    <LookContext value={irc ? 'compact' : 'modern'}>
      <NudgeLayer app={app}>
        <Background app={app} top={top} />
        {stack.map((_, depth) => (
          <StepBack key={depth} back={nav.back} />
        ))}
        {!top && <Banners app={app} />}
        <View style={{ flex: 1 }}>
          <LiftContext value={lift}>
            <Screen app={app} tab={tab} top={top} move={move} />
          </LiftContext>
        </View>
        {top && !WITHOUT_VOICE_BAR.includes(top.k) && <CallStrip app={app} />}
        {sheet && <AppSheet app={app} sheet={sheet} onClose={() => setSheet(undefined)} />}
        {invite && (
          <InviteJoinSheet key={invite.code} app={app} {...invite} onDone={onInviteDone} onClose={onInviteDone} />
        )}
        {!top && (
          <View style={FOOT} onLayout={({ nativeEvent }) => setFootHeight(Math.round(nativeEvent.layout.height))}>
            <CallStrip app={app} tight />
            <TabBar session={session} tab={tab} onTab={nav.tab} />
          </View>
        )}
        <CallLayer app={app} />
      </NudgeLayer>
    </LookContext>
  );
}

function StepBack({ back }: Pick<NavActions, 'back'>) {
  useBack(back, true, { isScreen: true });
  return null;
}
