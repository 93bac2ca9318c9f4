/*
 * Keeps the update on offer in React state and exposes a way to install it. The effect asks
 * `checarAtualizacao`, throttled by `podeChecar`, and `apply` hands what was found to
 * `aplicarAtualizacao` with the platform's own actions. Where `installed` is empty no check runs,
 * so `update` stays null.
 */
import { useEffect, useState } from 'react';
import { Linking } from 'react-native';
import { PRODUCT_API } from '../../api/endpoints';
import { bundleService, installed } from '../../platform/appBundle';
import { onForeground } from '../../platform/foreground';
import { useAction } from '../../ui/useAction';
import type { AppUpdate } from '../inboxItems';
import { aplicarAtualizacao, checarAtualizacao, podeChecar } from './update';

export interface Atualizacao {
  update: AppUpdate | null;
  busy: boolean;
  /** Why the last try failed. */
  error: string;
  apply(): Promise<unknown>;
}

/** Checks for an update of the app at the start, and when the app returns to the foreground. */
export function useAtualizacao(): Atualizacao {
  const [update, setUpdate] = useState<AppUpdate | null>(null);
  const { busy, error, run } = useAction();

  useEffect(() => {
    if (!installed) return;
    const { platform: plataforma, version: versaoApp } = installed;
    let last = 0;
    const check = async () => {
      if (!podeChecar(last, Date.now())) return;
      // Set before the wait, so a return to the foreground during a check doesn't start a second
      // one. A check that finds nothing uses up the interval too.
      last = Date.now();
      const found = await checarAtualizacao({
        apiBase: PRODUCT_API,
        plataforma,
        versaoApp,
        checarOta: bundleService?.check,
      });
      // A later check without a result leaves the earlier offer in place.
      if (found) setUpdate(found);
    };
    check();
    return onForeground((front) => front && check());
  }, []);

  return {
    update,
    busy,
    error,
    apply: () =>
      run(async () => {
        // Call `apply` only while `update` is set: the assertion doesn't check it.
        const failure = await aplicarAtualizacao(update!, {
          baixar: async () => bundleService?.fetch(),
          recarregar: async () => bundleService?.reload(),
          abrir: (url) => Linking.openURL(url),
        });
        // Failures arrive as a returned message, so it is thrown to make `run` see one.
        if (failure) throw new Error(failure);
      }),
  };
}
