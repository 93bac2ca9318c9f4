import { useEffect, useReducer } from 'react';
import type { AppContext } from '../../app/context';
import { primeSocial } from '../../people/services/socialCache';
import { useSession } from '../../ui/useSession';

/** Renders an open menu again at every change of the session, and once the friendship with the person has loaded. */
export function useMenuFollow({ session, api }: AppContext, personId?: string): void {
  useSession(session);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (personId) primeSocial(api, personId, redraw);
  }, [api, personId]);
}
