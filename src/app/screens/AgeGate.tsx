import { type ReactNode, useEffect, useState } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import type { ChatSession } from '../../session/ChatSession';
import { onDemand } from '../../ui/onDemand';
import { Waiting } from '../../ui/Waiting';
import type { AgeInfo } from '../age';
import { askAge } from '../askAge';
import type { StepKey } from './wizard/Steps';

const PrimeiroAcesso = onDemand(() => import('./PrimeiroAcesso'));

const ANSWER_MS = 4000;

interface Props {
  session: ChatSession;
  api: ProductApi;
  /** The account was registered in this run of the app. */
  fresh: boolean;
  onLogout(): void;
  children: ReactNode;
}

/** Where the first steps begin for an account, when it has any before it. */
type Entry = { start: StepKey; age?: AgeInfo } | 'open';

const entryFor = (age: AgeInfo): Entry => {
  if (age.band === 'unknown') return { start: 'idade', age };
  return age.band === 'under13' ? { start: 'pronto', age } : 'open';
};

/** Lets an account in once its age is known, or the server does not tell it in time. */
export function AgeGate({ session, api, fresh, onLogout, children }: Props) {
  const [entry, setEntry] = useState<Entry | undefined>(fresh ? { start: 'apelido' } : undefined);
  useEffect(() => {
    if (fresh) return;
    let gone = false;
    const settle = (next: Entry) => gone || setEntry(next);
    askAge(api, ANSWER_MS).then(
      (age) => settle(entryFor(age)),
      () => settle('open'),
    );
    return () => {
      gone = true;
    };
  }, [api, fresh]);

  if (!entry) return <Waiting />;
  if (entry === 'open') return children;
  const { start, age } = entry;
  return (
    <PrimeiroAcesso
      session={session}
      api={api}
      start={start}
      initialAge={age}
      onDone={() => setEntry('open')}
      onLogout={onLogout}
    />
  );
}
