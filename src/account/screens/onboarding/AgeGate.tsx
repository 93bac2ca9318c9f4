import { type ReactNode, useEffect, useState } from 'react';
import type { ProductApi } from '../../../api/ProductApi';
import type { ChatSession } from '../../../session/ChatSession';
import { onDemand } from '../../../ui/onDemand';
import { Waiting } from '../../../ui/Waiting';
import type { AgeInfo } from '../../age';
import { askAge } from '../../services/askAge';
import type { StepKey } from './Steps';

const PrimeiroAcesso = onDemand(() => import('./PrimeiroAcesso'));

interface Props {
  session: ChatSession;
  api: ProductApi;
  /** The account was registered in this run of the app. */
  fresh: boolean;
  onLogout(): void;
  children: ReactNode;
}

/** What an account sees after signing in: the onboarding from the step `start` on, or the app. */
type Entry = { start: StepKey; age?: AgeInfo } | 'open';

const entryFor = (age: AgeInfo): Entry => {
  if (age.band === 'unknown') return { start: 'idade', age };
  return age.band === 'under13' ? { start: 'pronto', age } : 'open';
};

/** Shows the app once the account's age is known. Fails open: a server that is slow or away keeps nobody out. */
export function AgeGate({ session, api, fresh, onLogout, children }: Props) {
  const [entry, setEntry] = useState<Entry | undefined>(fresh ? { start: 'apelido' } : undefined);
  useEffect(() => {
    if (fresh) return;
    let gone = false;
    const settle = (next: Entry) => gone || setEntry(next);
    askAge(api, 4000).then(
      (age) => settle(entryFor(age)),
      () => settle('open'),
    );
    return () => {
      gone = true;
    };
  }, [api, fresh]);

  if (!entry) return <Waiting />;
  if (entry === 'open') return children;
  return (
    <PrimeiroAcesso
      session={session}
      api={api}
      start={entry.start}
      initialAge={entry.age}
      onDone={() => setEntry('open')}
      onLogout={onLogout}
    />
  );
}
