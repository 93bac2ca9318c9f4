import { USER_MODES, type UserModeDef } from '../../../src/text/modeTable';
import type { Check } from '../checks';
import { Refusal } from '../request';

/** Applies a change such as "+ix-R"; refuses modes that are not for `who` to set. */
export function changeModes(modes: string, change: string, who: UserModeDef['who']): string {
  const letters = new Set(modes);
  let on = true;
  for (const letter of change.replace(/\s/g, '')) {
    if (letter === '+' || letter === '-') on = letter === '+';
    else if (USER_MODES.find((mode) => mode.letter === letter)?.who !== who)
      throw new Refusal(403, `você não pode mudar o modo ${letter}`);
    // The homeserver would have to keep the account out of everybody's sync.
    else if (on && letter === 'H') throw new Refusal(501, 'este servidor não esconde ninguém (+H)');
    else if (on) letters.add(letter);
    else letters.delete(letter);
  }
  return [...letters].join('');
}

/**
 * Enforces +R, which refuses direct conversations with strangers, and +v, which forbids voice messages. An encrypted
 * message hides whether it is one.
 */
export const userModes: Check = ({ accounts, channels }, { userId, invited, event: { content }, roomsWith }) => {
  const has = (id: string, mode: string) => !!accounts.get(id)?.modes.includes(mode);
  if (content.msgtype === 'm.audio' && has(userId, 'v')) return 'a sua conta está sem mensagens de voz';
  if (invited && content.is_direct && has(invited, 'R') && !roomsWith(invited).some((room) => channels.has(room)))
    return 'esta pessoa só recebe conversa direta de quem está em algum canal com ela';
};
