/*
 * Wraps the given `signOut` in up to two questions, first about unsent things, then about
 * encryption keys. Declining either one resolves the promise without signing out.
 */
import { useMemo } from 'react';
import { holdsSomething } from '../base/holders';
import { isSure } from '../ui/ask';
import type { Account } from './openAccount';

const UNSENT_IS_LOST = {
  title: 'Sair e perder o que não foi enviado?',
  text: 'Você está em uma chamada ou tem algo que ainda não enviou. Isso se perde ao sair.',
  confirm: 'Sair mesmo assim',
};

const KEYS_ARE_LOST = {
  title: 'Sair e perder as mensagens cifradas?',
  text: 'Este aparelho guarda chaves que não estão em nenhum backup, e sair apaga essas chaves. Ao entrar de novo, você não vai conseguir ler aqui as mensagens cifradas de antes.',
  confirm: 'Sair mesmo assim',
};

/**
 * Signs out at the user's request, after a confirmation where something would be lost. A second tap gets the promise of
 * the first.
 */
export function useSignOut(account: Account | null, signOut: () => Promise<void>): () => Promise<void> {
  // `leaving` lives in this closure, so it survives renders but starts empty for another `account`
  // or `signOut`.
  return useMemo(() => {
    let leaving: Promise<void> | undefined;
    const leave = async () => {
      if (holdsSomething() && !(await isSure(UNSENT_IS_LOST))) return;
      // Without an account this is undefined, and the question is skipped.
      if ((await account?.losesKeys()) && !(await isSure(KEYS_ARE_LOST))) return;
      await signOut();
    };
    return () =>
      (leaving ??= leave().finally(() => {
        // Runs after a refusal or a failure too, so that the next tap asks afresh.
        leaving = undefined;
      }));
  }, [account, signOut]);
}
