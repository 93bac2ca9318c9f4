import { useEffect } from 'react';
import { type AppContext, useSession } from '../../app/context';
import { ignore } from '../../base/ignore';
import { onForeground } from '../../platform/foreground';
import type { ServicoOutrasRedes } from './ServicoOutrasRedes';

const tell = (act: (service: ServicoOutrasRedes) => Promise<void>) =>
  ignore(import('./ServicoOutrasRedes').then(({ servicoOutrasRedes }) => act(servicoOutrasRedes)));

/** Runs the partner networks' service while somebody is signed in, from the first list of rooms on. */
export function usePartnerNetworks({ session, api }: AppContext): void {
  const isSynced = useSession(session, (of) => of.client.isInitialSyncComplete());
  const isOnline = useSession(session, (of) => of.getStatus() === 'syncing');
  useEffect(() => {
    if (!isSynced) return;
    tell((service) => service.inicia(session, api));
    return () => tell((service) => service.encerra());
  }, [isSynced, session, api]);
  useEffect(() => {
    if (!isSynced || !isOnline) return;
    const again = () => tell((service) => service.reavalia());
    again();
    return onForeground((front) => front && again());
  }, [isSynced, isOnline]);
}
