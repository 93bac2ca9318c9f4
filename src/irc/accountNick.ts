import { localpart } from '../text/nick';
import { nickValido } from './codec';

/** The nick that an account has on every partner network; empty when nothing of its name is fit for one. */
export function apelidoDaConta(userId: string): string {
  const nick = localpart(userId)
    .replace(/[^\w\-[\]\\`^{|}]/g, '')
    .slice(0, 30);
  return !nick || nickValido(nick) ? nick : `u${nick}`.slice(0, 30);
}
