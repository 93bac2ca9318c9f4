import { type ReactNode, useState } from 'react';
import { TellLate } from './useAction';
import { Warning } from './Warning';

/** Shows, above its children, the error of a change whose screen or sheet was gone when it failed. */
export function LateFailures({ children }: { children: ReactNode }) {
  const [text, tell] = useState('');
  return (
    <TellLate value={tell}>
      {!!text && <Warning text={text} onClose={() => tell('')} />}
      {children}
    </TellLate>
  );
}
