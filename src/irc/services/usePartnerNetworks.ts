import { useEffect } from 'react';
import { type AppContext, useSession } from '../../app/context';
import { ignore } from '../../base/ignore';

/** Runs the partner networks' service while somebody is signed in, from the first list of rooms on. */
export function usePartnerNetworks({ session, api }: AppContext): void {
  const isSynced = useSession(session, (of) => of.client.isInitialSyncComplete());
  useEffect(() => {
    if (!isSynced) return;
    const loading = import('./ServicoOutrasRedes');
    ignore(loading.then(({ servicoOutrasRedes }) => servicoOutrasRedes.inicia(session, api)));
    return () => ignore(loading.then(({ servicoOutrasRedes }) => servicoOutrasRedes.encerra()));
  }, [isSynced, session, api]);
}
