// Draws the entries of the tables in areas.ts, each in an error boundary of its own.
// biome-ignore-all lint/suspicious/noArrayIndexKey: the tables never change

import { type ComponentType, createElement, memo, useMemo } from 'react';
import { Guard, ScreenGuard } from '../ui/Guard';
import { TopBar } from '../ui/TopBar';
import { useIsShown } from '../ui/useIsShown';
import { Visit } from '../ui/useKept';
import { useLate } from '../ui/useLate';
import { Waiting } from '../ui/Waiting';
import { BACKGROUND, BANNERS, type BackgroundHook, ROUTES, SHEETS, TABS } from './areas';
import type { AppContext, RouteEntry, SheetEntry, TabKey } from './context';
import { activeRoom, type Move, navActions, routeKey } from './navigation';

const nothing = () => null;

/** The cast is safe: the tables' types match each entry with its component. */
const draw = (component: unknown, props: object) => createElement(component as ComponentType, props);

interface ScreenProps {
  app: AppContext;
  tab: TabKey;
  top?: RouteEntry;
  move: Move;
}

/** The topmost route, or else the tab. */
export function Screen(props: ScreenProps) {
  const { app, tab, top } = props;
  const tabVisit = useMemo(() => ({ tab }), [tab]);
  return (
    <ScreenGuard key={top ? routeKey(top) : tab} onBack={top && app.nav.back}>
      <Visit value={top ?? tabVisit}>
        <Shown {...props} />
      </Visit>
    </ScreenGuard>
  );
}

/**
 * Gives the screen a `nav` that works only while it shows: async work that ends after the user has left must not
 * navigate.
 */
function Shown({ app, tab, top, move }: ScreenProps) {
  const isShown = useIsShown();
  const nav = useMemo(() => navActions((change) => isShown() && move(change)), [isShown, move]);
  const own = useMemo(() => ({ ...app, nav }), [app, nav]);
  if (!top) return draw(TABS[tab].Screen, { app: own });
  return draw(ROUTES[top.k], { ...top, app: own, meanwhile: <Coming onBack={nav.back} /> });
}

/** The loading state of a screen, with a way back for when its code is slow to load. */
const Coming = ({ onBack }: { onBack(): void }) => (
  <>
    {useLate() && <TopBar onBack={onBack} title="Carregando…" />}
    <Waiting />
  </>
);

export const AppSheet = ({ sheet, ...props }: { app: AppContext; sheet: SheetEntry; onClose(): void }) =>
  draw(SHEETS[sheet.k], { ...sheet, ...props, key: routeKey(sheet) });

export const Banners = ({ app }: { app: AppContext }) =>
  BANNERS.map((Banner, place) => (
    <Guard key={place} instead={nothing}>
      <Banner app={app} />
    </Guard>
  ));

export const Background = ({ app, top }: { app: AppContext; top?: RouteEntry }) =>
  BACKGROUND.map((useWork, place) => (
    <Guard key={place} instead={nothing} about={top}>
      <Running useWork={useWork} app={app} room={activeRoom(top)} />
    </Guard>
  ));

const Running = memo(({ useWork, app, room }: { useWork: BackgroundHook; app: AppContext; room?: string }) => {
  useWork(app, room);
  return null;
});
