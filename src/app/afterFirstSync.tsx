// biome-ignore-all lint/correctness/noComponentHookFactories: called once for each, at the top of a module
import type { ComponentType } from 'react';
import { pause } from '../base/promises';
import { Guard } from '../ui/Guard';
import { onDemand } from '../ui/onDemand';
import { useSession } from '../ui/useSession';
import type { AppContext } from './context';

const AGAIN_MS = 3000;

const nothing = () => null;

/** Lazy-loads a component that nobody misses before the first sync, so that the list of rooms comes first. */
export function afterFirstSync<P extends { app: AppContext }>(
  load: () => Promise<{ default: ComponentType<P> }>,
): ComponentType<P> {
  // Retries for ever: nothing on screen shows that the component is missing, so there is no retry button.
  const persist = (): ReturnType<typeof load> => load().catch(() => pause(AGAIN_MS).then(persist));
  const Loading = onDemand(persist, nothing);
  return function AfterFirstSync(props) {
    const { session } = props.app;
    const isSynced = useSession(session, (of) => of.prepared);
    const ring = useSession(session, (of) => of.ringing());
    return (
      <Guard instead={nothing} about={ring}>
        {isSynced && <Loading {...props} />}
      </Guard>
    );
  };
}
