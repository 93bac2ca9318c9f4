/** What is known of the account's keys on this device. */
export interface KeyFacts {
  /** The encryption runs on this device. */
  cryptoReady: boolean;
  /** The facts below have been read, or the encryption is known to have failed. */
  loaded: boolean;
  /** The account has a key for its secret storage. */
  hasRecovery: boolean;
  deviceVerified: boolean;
  /** This device can read the account's key backup. */
  hasBackupKey: boolean;
  /** Whether the PIN vault holds an entry; null while that is unknown. */
  hasPin?: boolean | null;
}

export type KeyState = 'sem-cifra' | 'carregando' | 'sem-chave' | 'aparelho-novo' | 'sem-pin' | 'ok';

export const KEY_STATE_TEXT: Record<KeyState, string> = {
  'sem-cifra':
    'A cifra não carregou neste aparelho. As conversas cifradas não abrem aqui; tente recarregar ou outro navegador.',
  carregando: 'Conferindo as chaves da cifra…',
  'sem-chave': 'Ativando a cifra…',
  'sem-pin': 'Preparando o PIN da cifra…',
  'aparelho-novo': 'Digite seu PIN da cifra para ler as mensagens cifradas antigas neste aparelho.',
  ok: 'Cifra ativa. Num aparelho novo, basta o seu PIN para as mensagens cifradas voltarem. Esqueceu? Dá para redefinir pelo e-mail.',
};

export function keyState(facts: KeyFacts): KeyState {
  if (!facts.cryptoReady) return 'sem-cifra';
  if (!facts.loaded) return 'carregando';
  if (!facts.hasRecovery) return 'sem-chave';
  if (!facts.deviceVerified || !facts.hasBackupKey) return 'aparelho-novo';
  return facts.hasPin === false ? 'sem-pin' : 'ok';
}

/** The one state that the user must know of. */
export const avisoDaCifra = (state: KeyState): string | null => (state === 'sem-cifra' ? KEY_STATE_TEXT[state] : null);
