import type { AppContext } from '../../app/context';
import { useLate } from '../../ui/useLate';
import { useSession } from '../../ui/useSession';
import { Waiting } from '../../ui/Waiting';

/** A server that takes this long gets a word of explanation, also when nothing has failed. */
const SLOW_MS = 8000;

/** A placeholder for the conversations until the first sync has brought them. */
export function FirstSync({ session }: Pick<AppContext, 'session'>) {
  const isAway = useSession(session, (of) => of.isOffline());
  const isSlow = useLate(SLOW_MS);
  if (isAway) return <Waiting text="Sem conexão com o servidor. Tentando de novo…" />;
  return <Waiting text={isSlow ? 'Esperando o servidor responder…' : ''} />;
}
