/*
 * Subscribes a component to the state that the partner networks' service shows.
 */
import { useSyncExternalStore } from 'react';
import { type PartnerServiceState, servicoOutrasRedes } from './ServicoOutrasRedes';

export const useOutrasRedes = (): PartnerServiceState =>
  useSyncExternalStore(servicoOutrasRedes.subscribe, servicoOutrasRedes.mostrado);
