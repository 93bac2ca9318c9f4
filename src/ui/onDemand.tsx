// biome-ignore-all lint/correctness/noComponentHookFactories: called once for each, at the top of a module
import { type ComponentType, type FunctionComponent, type ReactNode, useEffect, useState } from 'react';
import { loadCode } from '../base/promises';
import { Failed } from './Failed';
import { Guard, NOT_OPENED } from './Guard';
import { focusPage } from './keepFocus';
import { Sheet } from './Sheet';
import { useLate } from './useLate';
import { Waiting } from './Waiting';

type Load<P> = () => Promise<{ default: ComponentType<P> }>;

/** The caller may give a fallback of its own for the time until the code has loaded. */
type Pending<P> = P & { meanwhile?: ReactNode };

export type OnDemand<P> = FunctionComponent<Pending<P>> & { fetch(): Promise<unknown> };

/**
 * Lazy loading (code splitting): the component's code loads when it is first drawn, or ahead of that with `fetch`. A
 * failed load is thrown to the `Guard` around it, which can retry. React's `lazy` would cache that failure for good,
 * and holds its fallback for 300 ms. Without a `meanwhile` of its own it is a page.
 */
export function onDemand<P extends object>(load: Load<P>, meanwhile?: (props: P) => ReactNode): OnDemand<P> {
  let loaded: ComponentType<P> | undefined;
  const fetch = async () => {
    loaded ??= (await loadCode(load)).default;
    return loaded;
  };
  function Loading(props: Pending<P>) {
    const [{ Loaded, failure }, setState] = useState<{ Loaded?: ComponentType<P>; failure?: unknown }>({
      Loaded: loaded,
    });
    useEffect(() => {
      if (Loaded) return;
      fetch().then(
        (component) => setState({ Loaded: component }),
        (error) => setState({ failure: error }),
      );
    }, [Loaded]);
    useEffect(() => {
      if (Loaded && !meanwhile) focusPage();
    }, [Loaded]);
    if (failure) throw failure;
    return Loaded ? <Loaded {...props} /> : (props.meanwhile ?? (meanwhile ? meanwhile(props) : <Waiting />));
  }
  return Object.assign(Loading, { fetch });
}

interface Closable {
  onClose(): void;
}

/** `onDemand` for a sheet or another layer that is mounted only while open: it also loads and fails in a sheet. */
export function sheetOnDemand<P extends Closable>(load: Load<P>): OnDemand<P> {
  const Loading = onDemand(load, ({ onClose }) => <LateSheet onClose={onClose} />);
  const Guarded = (props: P) => (
    <Guard
      instead={(retry) => (
        <Sheet open label="Não deu para abrir" height="auto" onClose={props.onClose}>
          <Failed text={NOT_OPENED} onRetry={retry} onBack={props.onClose} />
        </Sheet>
      )}
    >
      <Loading {...props} />
    </Guard>
  );
  return Object.assign(Guarded, { fetch: Loading.fetch });
}

function LateSheet({ onClose }: Closable) {
  return (
    <Sheet open={useLate()} label="Carregando…" height="auto" onClose={onClose}>
      <Waiting />
    </Sheet>
  );
}
