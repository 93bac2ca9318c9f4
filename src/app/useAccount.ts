import { useCallback, useEffect, useState } from 'react';
import { loadCreds, SIGNING_OUT, saveCreds } from '../account/services/credentials';
import { SIGNED_OUT } from '../base/failures';
import { ignore } from '../base/ignore';
import { loadCode } from '../base/promises';
import { inOneTab } from '../platform/browser/oneTab';
import { fetchEngine } from '../platform/cryptoEngine';
import { onForeground } from '../platform/foreground';
import { secureStore } from '../platform/secureStore';
import type { Credentials } from '../session/records';
import { ask, type Question } from '../ui/ask';
import type { Account } from './openAccount';
import { endSignIn } from './signIn';

/** Why a signed-in account doesn't run yet: another tab holds it, its code is loading, or that failed. */
export type Holdup = 'tab' | 'loading' | 'failed';

interface Saved {
  /** Undefined until the device's store was read, null when nobody is signed in. */
  creds: Credentials | null | undefined;
  /** Why nobody is signed in any more, when that was not the user's doing. */
  reason?: string;
  /** The user asked for the account in this tab. */
  wanted?: boolean;
}

interface SignIn extends Saved {
  /** The account was registered just now, and has not been interrupted since. */
  fresh: boolean;
  /** Runs for as long as the credentials stand. */
  account: Account | null;
  holdup: Holdup;
  /** Tries again to run the account here. */
  retry(): void;
  /** Tells whether it counts: if another tab has signed in meanwhile, that stands, and this one is ended. */
  signIn(creds: Credentials, registered: boolean): Promise<boolean>;
  signOut(): Promise<void>;
}

const TAKES_OVER: Question = {
  title: 'Usar o Vorla aqui?',
  text: 'A outra aba está em uma chamada ou tem algo que você ainda não enviou. Isso se perde se você continuar aqui.',
  confirm: 'Usar aqui',
  danger: true,
};

const mayTake = async () => (await ask(TAKES_OVER)) !== null;

/** Credentials that the device's secure store has not taken, or not yet. They count until the app closes. */
const unsaved = new WeakSet<Credentials>();

/** Who is signed in on this device. */
export function useAccount(): SignIn {
  const [saved, setSaved] = useState<Saved>({ creds: undefined });
  const [fresh, setFresh] = useState(false);
  const [state, setState] = useState<Account | Holdup>('tab');
  const account = typeof state === 'string' ? null : state;

  useEffect(() => {
    loadCreds().then((creds) => setSaved({ creds }));
  }, []);

  /** Goes on with the sign-in of another tab, if there is one now. */
  const followOtherTab = useCallback(async () => {
    const creds = secureStore.isShared && (await loadCreds());
    if (creds) setSaved({ creds });
    return !!creds;
  }, []);
  useEffect(() => {
    if (saved.creds === null) return onForeground((front) => front && followOtherTab());
  }, [saved.creds, followOtherTab]);

  useEffect(() => {
    const { creds } = saved;
    if (!creds) return;
    // Runs in one tab at a time: two clients with the same device id would corrupt its encryption keys.
    const runHere = () => {
      let opened: Account | undefined;
      let gone = false;
      const open = async () => {
        // Another tab may have signed out, or in as somebody else.
        const now = unsaved.has(creds) ? creds : await loadCreds();
        if (gone) return;
        if (now?.accessToken !== creds.accessToken) return setSaved({ creds: now });
        // In parallel: the first sync waits for the engine.
        ignore(fetchEngine());
        const { openAccount } = await loadCode(() => import('./openAccount'));
        if (gone) return;
        opened = openAccount(creds);
        if (creds.accessToken === SIGNING_OUT) return setSaved(await end(opened));
        opened.session.onSignedOut(() => end(opened, SIGNED_OUT).then(setSaved));
        opened.session.startAnew = () => !gone && setSaved({ ...saved });
        opened.session.start();
        setState(opened);
      };
      setState('loading');
      open().catch((failure) => {
        console.warn('a conta não abriu', failure);
        if (!gone) setState('failed');
      });
      const off = onForeground((front) => front && opened?.session.resume());
      return () => {
        gone = true;
        off();
        opened?.session.stop();
        setState('tab');
        setFresh(false);
      };
    };
    return inOneTab(creds.deviceId, runHere, saved.wanted ? mayTake : undefined);
  }, [saved]);

  return {
    ...saved,
    fresh,
    account,
    holdup: typeof state === 'string' ? state : 'loading',
    retry: () => setSaved({ ...saved, wanted: true }),
    async signIn(creds, registered) {
      if (await followOtherTab()) {
        endSignIn(creds);
        return false;
      }
      unsaved.add(creds);
      ignore(saveCreds(creds).then(() => unsaved.delete(creds)));
      setSaved({ creds });
      setFresh(registered);
      return true;
    },
    signOut: useCallback(() => end(account).then(setSaved), [account]),
  };
}

async function end(account?: Account | null, reason?: string): Promise<Saved> {
  if (account && secureStore.isShared) ignore(saveCreds({ ...account.session.creds, accessToken: SIGNING_OUT }));
  await account?.close();
  const now = await loadCreds();
  // Another tab may have finished this sign-out sooner, and somebody else may have signed in there.
  if (account && now && now.deviceId !== account.session.creds.deviceId) return { creds: now };
  await saveCreds(null);
  return { creds: null, reason };
}
