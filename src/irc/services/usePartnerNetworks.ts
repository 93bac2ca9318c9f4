/*
 * Ties the life of the partner networks' service to the session. The module is imported only once
 * the session is prepared; then the service is started, and it is stopped when the session changes
 * or the component goes. While the session is syncing, the service is also told to reassess its
 * state.
 */
import { useEffect, useState } from 'react';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { untilAnswered } from '../../base/promises';
import { onForeground } from '../../platform/foreground';
import { useSession } from '../../ui/useSession';
import type { ServicoOutrasRedes } from './ServicoOutrasRedes';

const load = () => import('./ServicoOutrasRedes');

/** Runs the partner networks' service while somebody is signed in, from the first list of rooms on. */
export function usePartnerNetworks({ session, api }: AppContext): void {
  const isPrepared = useSession(session, (of) => of.prepared);
  const isOnline = useSession(session, (of) => of.getStatus() === 'syncing');
  const [service, setService] = useState<ServicoOutrasRedes>();
  useEffect(() => {
    if (isPrepared) return untilAnswered(load, ({ servicoOutrasRedes }) => setService(servicoOutrasRedes));
  }, [isPrepared]);
  useEffect(() => {
    if (!service || !isPrepared) return;
    ignore(service.inicia(session, api));
    return () => ignore(service.encerra());
  }, [service, isPrepared, session, api]);
  useEffect(() => {
    if (!service || !isOnline) return;
    // Runs at once and again at each return to the foreground. The starting effect stands above
    // this one, so in a shared pass it runs first.
    const again = () => ignore(service.reavalia());
    again();
    return onForeground((front) => front && again());
  }, [service, isOnline]);
}
