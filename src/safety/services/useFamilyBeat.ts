/*
 * Ties one `UsageBeat` to the session: it starts and stops with the foreground, and what it is
 * answered goes into the lock cell that `familyLockOf` keeps for that session.
 */
import { useEffect, useEffectEvent } from 'react';
import { Platform } from 'react-native';
import type { AppContext } from '../../app/context';
import { inForeground, onForeground } from '../../platform/foreground';
import { beatLabel } from '../familyEntry';
import { familyApiFor, familyLockOf } from './familyApi';
import { UsageBeat } from './UsageBeat';

/** Sends heartbeats while the app is in the foreground. */
export function useFamilyBeat({ session }: AppContext, activeRoom?: string): void {
  // An effect event reads the current room at each beat, so changing rooms doesn't restart the
  // heartbeat.
  const room = useEffectEvent(() => (activeRoom?.startsWith('!') ? activeRoom : undefined));
  useEffect(() => {
    const beat = new UsageBeat(familyApiFor(session), {
      label: beatLabel(Platform.OS),
      room: () => room(),
      visible: inForeground,
      // An untracked account, or a lock without a reason, clears the cell.
      onResult: ({ tracked, lock }) => familyLockOf(session).set(tracked && lock?.reason ? lock : undefined),
    });
    if (inForeground()) beat.start();
    const unfollow = onForeground((front) => (front ? beat.start() : beat.stop()));
    return () => {
      unfollow();
      beat.stop();
    };
  }, [session]);
}
