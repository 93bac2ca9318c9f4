// biome-ignore-all lint/correctness/noComponentHookFactories: called once for each, at the top of a module
import type { ComponentType } from 'react';
import { Guard } from '../ui/Guard';
import { onDemand } from '../ui/onDemand';
import { type AppContext, useSession } from './context';

const nothing = () => null;

/** A component that nobody misses before the first list of rooms, and whose code comes right after it. */
export function afterFirstSync<P extends { app: AppContext }>(
  load: () => Promise<{ default: ComponentType<P> }>,
): ComponentType<P> {
  const Loading = onDemand(load, nothing);
  return function AfterFirstSync(props) {
    const { session } = props.app;
    const isSynced = useSession(session, (of) => of.prepared);
    // Code that did not come is asked for again when the connection is back, and when it rings.
    const occasion = useSession(session, (of) => of.ringing() ?? of.getStatus());
    return (
      <Guard instead={nothing} about={occasion}>
        {isSynced && <Loading {...props} />}
      </Guard>
    );
  };
}
