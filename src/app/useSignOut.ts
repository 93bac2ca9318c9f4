import { useMemo } from 'react';
import { ask, type Question } from '../ui/ask';
import type { Account } from './openAccount';

const KEYS_ARE_LOST: Question = {
  title: 'Sair e perder as mensagens cifradas?',
  text: 'Este aparelho guarda chaves que não estão em nenhum backup, e sair apaga essas chaves. Ao entrar de novo, você não vai conseguir ler aqui as mensagens cifradas de antes.',
  confirm: 'Sair mesmo assim',
  danger: true,
};

/** The user's own way out: it asks first where keys would be lost, and two taps do what one does. */
export function useSignOut(account: Account | null, signOut: () => Promise<void>): () => Promise<void> {
  return useMemo(() => {
    let leaving: Promise<void> | undefined;
    const leave = async () => {
      const losesKeys = await account?.losesKeys();
      if (!losesKeys || (await ask(KEYS_ARE_LOST)) !== null) await signOut();
    };
    return () =>
      (leaving ??= leave().finally(() => {
        leaving = undefined;
      }));
  }, [account, signOut]);
}
