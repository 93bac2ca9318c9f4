import { glanceOf } from './lookalikes';
import { handleOf } from './nick';

interface Named {
  id: string;
  name: string;
  /** Whose name it is, where the entry is a conversation. */
  dmUserId?: string;
}

/** Disambiguates the people of a list whose names look the same: their accounts, by user id, are shown too. */
export function namesakes(list: readonly Named[], me: string): ReadonlyMap<string | undefined, string> {
  const first = new Map<string, string>();
  const accounts = new Map<string, string>();
  for (const { id, name, dmUserId: userId = id } of list) {
    // Neither channels nor the people of partner networks have an account.
    if (!userId.startsWith('@')) continue;
    const look = glanceOf(name);
    const other = first.get(look) ?? userId;
    first.set(look, other);
    if (other !== userId) for (const one of [other, userId]) accounts.set(one, handleOf(one, me));
  }
  return accounts;
}
