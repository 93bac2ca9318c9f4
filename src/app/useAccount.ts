import { useEffect, useState } from 'react';
import { ignore } from '../base/ignore';
import { onForeground } from '../platform/foreground';
import { inOneTab } from '../platform/oneTab';
import type { Credentials } from '../session/records';
import { loadCreds, saveCreds } from './credentials';
import type { Account } from './openAccount';

interface SignIn {
  /** Undefined until the device's store was read, null when nobody is signed in. */
  creds: Credentials | null | undefined;
  /** Runs for as long as the credentials stand. */
  account: Account | null;
  /** The credentials come from a registration in this run. */
  fresh: boolean;
  signIn(creds: Credentials, registered: boolean): void;
  signOut(): Promise<void>;
}

/** Who is signed in on this device. */
export function useAccount(): SignIn {
  const [{ creds, fresh }, setSaved] = useState<Pick<SignIn, 'creds' | 'fresh'>>({ creds: undefined, fresh: false });
  const [account, setAccount] = useState<Account | null>(null);

  useEffect(() => {
    loadCreds().then((saved) => setSaved({ creds: saved, fresh: false }));
  }, []);

  useEffect(() => {
    if (!creds) return;
    // Two sessions of one device would spoil its keys.
    return inOneTab(creds.deviceId, () => {
      let opened: Account | null = null;
      let gone = false;
      import('./openAccount').then(({ openAccount }) => {
        if (gone) return;
        opened = openAccount(creds);
        setAccount(opened);
      });
      const off = onForeground((front) => front && opened?.session.resume());
      return () => {
        gone = true;
        off();
        opened?.session.stop();
        setAccount(null);
      };
    });
  }, [creds]);

  return {
    creds,
    account,
    fresh,
    signIn(next, registered) {
      ignore(saveCreds(next));
      setSaved({ creds: next, fresh: registered });
    },
    async signOut() {
      await account?.close();
      await saveCreds(null);
      setSaved({ creds: null, fresh: false });
    },
  };
}
