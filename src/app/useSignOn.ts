import { useEffect, useEffectEvent, useState } from 'react';
import { HOMESERVER } from '../api/endpoints';
import { ignore } from '../base/ignore';
import { onAddress, openedWith, returnAddress, showAddress, visit } from '../platform/deepLinks';
import { DEVICE_NAME } from '../platform/deviceName';
import {
  fetchSsoProviders,
  loginTokenFromUrl,
  loginWithToken,
  type SsoBrand,
  type SsoProvider,
  ssoProviderFor,
  ssoRedirectUrl,
  withoutLoginToken,
} from '../session/connection/singleSignOn';
import type { Credentials } from '../session/records';
import { ask } from '../ui/ask';
import { explainSso } from './signIn';
import { markStarted, takeToken } from './signOnMarks';

export interface SignOn {
  /** Undefined until the homeserver has answered; a tap on a provider asks again. */
  providers: SsoProvider[] | undefined;
  /** The button that waits for the providers, or "token" while the sign-in is completed. */
  busy: SsoBrand | 'token' | undefined;
  message: string;
  enterWith(brand: SsoBrand, label: string): Promise<void>;
}

/** Single sign-on (SSO): signs in through a provider's page, which redirects back to the app with a login token. */
export function useSignOn(onDone: (creds: Credentials) => Promise<void>, firstMessage = ''): SignOn {
  const [providers, setProviders] = useState<SsoProvider[]>();
  const [busy, setBusy] = useState<SignOn['busy']>();
  const [message, setMessage] = useState(firstMessage);

  const arrived = useEffectEvent(async (address: string | null) => {
    const token = address && loginTokenFromUrl(address);
    if (!token) return;
    showAddress(withoutLoginToken(address));
    const known = await takeToken(token);
    if (known === 'tried') return;
    if (known === 'unexpected' && (await ask(STRANGE_LINK)) === null) return;
    setBusy('token');
    setMessage('');
    try {
      await onDone(await loginWithToken(HOMESERVER, token, DEVICE_NAME));
    } catch (failure) {
      setMessage(explainSso(failure));
    } finally {
      setBusy(undefined);
    }
  });

  useEffect(() => {
    ignore(fetchSsoProviders(HOMESERVER).then(setProviders));
    openedWith().then((address) => arrived(address));
    return onAddress((address) => arrived(address));
  }, []);

  return {
    providers,
    busy,
    message,
    async enterWith(brand, label) {
      setMessage('');
      setBusy(brand);
      let known = providers;
      try {
        known ??= await fetchSsoProviders(HOMESERVER);
        setProviders(known);
      } catch (failure) {
        return setMessage(explainSso(failure));
      } finally {
        setBusy(undefined);
      }
      const provider = ssoProviderFor(known, brand);
      if (!provider) return setMessage(`Entrar com ${label} ainda não está ativo neste servidor.`);
      await markStarted();
      await visit(ssoRedirectUrl(HOMESERVER, provider.id, returnAddress())).catch(() =>
        setMessage('Não deu para abrir o navegador.'),
      );
    },
  };
}

/** Protects from login CSRF: a link that somebody sent could sign the user in to a stranger's account. */
const STRANGE_LINK = {
  title: 'Entrar com o acesso que este link trouxe?',
  confirm: 'Entrar',
  cancel: 'Agora não',
};
