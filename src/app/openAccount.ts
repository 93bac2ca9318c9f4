// Loaded with the first sign-in, and with it the Matrix library and all that stands on it.
import { ProductApi } from '../api/ProductApi';
import { configurarCifra, esquecerCifra } from '../crypto/setup';
import { setupMidia } from '../media/services/setupMidia';
import { ChatSession } from '../session/ChatSession';
import type { Credentials } from '../session/records';
import { HOMESERVERS, PRODUCT_API } from './endpoints';

export interface Account {
  session: ChatSession;
  api: ProductApi;
  /** Signs the device out, also when the servers can't be reached. */
  close(): Promise<void>;
}

setupMidia();
configurarCifra();

export function openAccount(creds: Credentials): Account {
  const session = new ChatSession(creds, HOMESERVERS);
  session.start();
  return {
    session,
    api: new ProductApi(PRODUCT_API, () => session.client.getAccessToken()),
    async close() {
      await session.logout().catch(() => {});
      await esquecerCifra(session.cryptoPrefix);
    },
  };
}
