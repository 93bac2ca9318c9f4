import { useEffect, useReducer } from 'react';
import { type AppContext, useSession } from '../../app/context';
import { primeSocial } from '../../people/services/socialCache';

/** Draws an open menu again with every change of the session, and once it is known how the person and the user stand. */
export function useMenuFollow({ session, api }: AppContext, personId?: string): void {
  useSession(session);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (personId) primeSocial(api, personId, redraw);
  }, [api, personId]);
}
