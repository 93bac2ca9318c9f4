import { useEffect } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import type { AppContext } from '../../app/context';
import { keptWith } from '../../base/keptWith';
import { useAnswer } from '../../ui/useAnswer';
import { useCell } from '../../ui/useCell';
import { createIrcGatewayStore, type IrcGatewayStore } from '../gateway';

const alwaysOn = createIrcGatewayStore(async () => ({ enabled: true }));
const storeOf = keptWith((api: Pick<ProductApi, 'ircStatus'>) => createIrcGatewayStore(() => api.ircStatus()));

export const ircGatewayStore = (api?: Pick<ProductApi, 'ircStatus'>): IrcGatewayStore =>
  api ? storeOf(api) : alwaysOn;

/** False once the server has said that the staff switched the gateway off. It is asked once. */
export function useIrcEnabled(api?: ProductApi): boolean {
  const store = ircGatewayStore(api);
  useEffect(() => {
    store.load();
  }, [store]);
  return useCell(store);
}

/** The account's passwords, read anew at every opening. */
export const useAppPasswords = ({ api }: AppContext, open: boolean) => useAnswer(() => api.appPasswords(), open);
