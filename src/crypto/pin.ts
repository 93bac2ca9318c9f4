// Dormant: the PIN of the vault for the account's recovery key (see pinVault.ts), which no screen offers yet.

import { counted, triesLeft } from '../base/strings';
export const PIN_LENGTH = 6;

/** A refusal of the PIN vault. */
export class VaultError extends Error {
  readonly code: string;
  /** Tries that are left, or the seconds to wait. */
  readonly triesLeft?: number;

  constructor(code: string, triesLeft?: number, message = code) {
    super(message);
    this.code = code;
    this.triesLeft = triesLeft;
  }
}

/** Why a PIN is refused; null for a good one. */
export function pinError(pin: string): string | null {
  if (/\D/.test(pin)) return 'Use só números.';
  if (pin.length !== PIN_LENGTH) return `O PIN tem ${PIN_LENGTH} dígitos.`;
  if (/^(.)\1*$/.test(pin)) return 'Evite números repetidos (como 111111).';
  if ('01234567890'.includes(pin) || '09876543210'.includes(pin)) return 'Evite sequências (como 123456).';
  return null;
}

const PINS = 10 ** PIN_LENGTH;
/** Random numbers from here on are rejected: with them the low PINs would be likelier (modulo bias). */
const EVEN_RANGE = 2 ** 32 - (2 ** 32 % PINS);

export function randomPin(): string {
  const [number = 0] = crypto.getRandomValues(new Uint32Array(1));
  const pin = String(number % PINS).padStart(PIN_LENGTH, '0');
  return number < EVEN_RANGE && !pinError(pin) ? pin : randomPin();
}

const ERROR_TEXTS = new Map<string, (n?: number) => string>([
  ['pin_errado', (n = 0) => `PIN errado. ${triesLeft(n)}${n <= 3 ? '; depois disso o cofre é apagado' : ''}.`],
  [
    'cofre_apagado',
    () => 'O PIN foi errado vezes demais e o cofre foi apagado. Confirme por outro aparelho seu, se tiver.',
  ],
  ['sem_cofre', () => 'Sua conta ainda não tem PIN.'],
  ['cofre_existe', () => 'Sua conta já tem PIN.'],
  ['sem_email', () => 'Sua conta não tem e-mail cadastrado. Cadastre em Configurações → Perfil, num aparelho logado.'],
  ['aguarde', (n = 60) => `Espere ${counted(n, 'segundo')} para pedir outro código.`],
  ['codigo_errado', (n = 0) => `Código errado. ${triesLeft(n)}.`],
  ['codigo_expirado', () => 'O código venceu ou foi errado vezes demais. Peça outro.'],
  ['sem_codigo', () => 'Peça o código primeiro.'],
  ['cofre_indisponivel', () => 'O cofre está fora do ar agora. Esta tentativa não contou; tente de novo em instantes.'],
]);

export const vaultErrorText = (error: VaultError): string =>
  ERROR_TEXTS.get(error.code)?.(error.triesLeft) ?? (error.message || 'Não foi possível falar com o servidor.');
