// Lazy-loaded at sign-in, because it brings the Matrix library and all that builds on it.

import { HOMESERVERS, PRODUCT_API } from '../api/endpoints';
import { ProductApi } from '../api/ProductApi';
import { within } from '../base/promises';
import { forgetPrefs } from '../calls/services/savedPrefs';
import { forgetSeenMarks } from '../community/services/forumSeen';
import { configurarCifra, esquecerCifra } from '../crypto/services/setup';
import { esquecerOutrasRedes } from '../irc/services/deviceKeys';
import { setupMidia } from '../media/services/setupMidia';
import { disablePush } from '../notify/services/push';
import { ChatSession } from '../session/ChatSession';
import type { Credentials } from '../session/records';
import { whenSynced } from '../session/rooms/arrival';

export interface Account {
  session: ChatSession;
  api: ProductApi;
  /** Whether `close` may make encrypted messages unreadable. */
  losesKeys(): Promise<boolean>;
  /** Signs the device out, also when the servers can't be reached. */
  close(): Promise<void>;
}

const START_MS = 4000;

setupMidia();
configurarCifra();

export function openAccount(creds: Credentials): Account {
  forgetSeenMarks();
  const session = new ChatSession(creds, HOMESERVERS);
  const api = new ProductApi(PRODUCT_API, () => session.client.getAccessToken());
  return {
    session,
    api,
    async losesKeys() {
      const isUp = () => session.cryptoReady || session.prepared;
      const started = await within(START_MS, whenSynced(session, isUp));
      // An encryption engine that did not start may have keys in its store all the same.
      return (await session.e2ee.holdsOnlyCopy()) ?? (!started || session.rooms().some(({ encrypted }) => encrypted));
    },
    async close() {
      await disablePush(session, api).catch(() => {});
      await session.logout().catch(() => {});
      await esquecerOutrasRedes();
      await forgetPrefs();
      await esquecerCifra(session.cryptoPrefix);
    },
  };
}
