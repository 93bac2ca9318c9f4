import { useEffect, useEffectEvent } from 'react';
import { Platform } from 'react-native';
import type { AppContext } from '../../app/context';
import { deviceName } from '../../crypto/deviceTrust';
import { inForeground, onForeground } from '../../platform/foreground';
import { familyApiFor, familyLockOf } from './familyApi';
import { UsageBeat } from './UsageBeat';

/** What a guardian reads as the name of this device. */
const label = () => (Platform.OS === 'web' ? deviceName(navigator.userAgent, 'Navegador') : 'Celular Android');

/** Sends heartbeats while the app is in the foreground. */
export function useFamilyBeat({ session }: AppContext, activeRoom?: string): void {
  const room = useEffectEvent(() => (activeRoom?.startsWith('!') ? activeRoom : undefined));
  useEffect(() => {
    const beat = new UsageBeat(familyApiFor(session), {
      label: label(),
      room: () => room(),
      visible: inForeground,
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
