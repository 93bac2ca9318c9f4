import { type ReactNode, useEffect, useState } from 'react';
import type { ProductApi } from '../../../api/ProductApi';
import type { ChatSession } from '../../../session/ChatSession';
import { onDemand } from '../../../ui/onDemand';
import { Waiting } from '../../../ui/Waiting';
import type { AgeInfo } from '../../age';
import { askAge } from '../../services/askAge';
import { forgetStep, keepStep, keptStep } from '../../services/keptStep';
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

/** What an account sees after signing in: the onboarding, which begins at `first` and resumes at `now`, or the app. */
type Entry = { first: StepKey; now?: StepKey; age?: AgeInfo } | 'open';

const entryFor = (age: AgeInfo, left?: StepKey): Entry => {
  if (age.band === 'unknown') return left ? { first: 'apelido', now: left, age } : { first: 'idade', age };
  return age.band === 'under13' ? { first: 'pronto', age } : 'open';
};

/** Shows the app once the account's age is known. Fails open: a server that is slow or away keeps nobody out. */
export function AgeGate({ session, api, fresh, onLogout, children }: Props) {
  const [entry, setEntry] = useState<Entry | undefined>(fresh ? { first: 'apelido' } : undefined);
  useEffect(() => {
    if (fresh) return;
    let gone = false;
    const settle = (next: Entry) => gone || setEntry(next);
    Promise.all([askAge(api, 4000), keptStep(session.userId)]).then(
      ([age, left]) => settle(entryFor(age, left)),
      () => settle('open'),
    );
    return () => {
      gone = true;
    };
  }, [session, api, fresh]);

  if (!entry) return <Waiting />;
  if (entry === 'open') return children;
  const { first, now, age } = entry;
  const finish = () => {
    forgetStep();
    setEntry('open');
  };
  return (
    <PrimeiroAcesso
      session={session}
      api={api}
      first={first}
      now={now}
      initialAge={age}
      onStep={first === 'apelido' ? (step) => keepStep(session.userId, step) : undefined}
      onDone={finish}
      onLogout={onLogout}
    />
  );
}
