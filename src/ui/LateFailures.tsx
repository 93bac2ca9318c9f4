import { type ReactNode, useState } from 'react';
import { TellLate } from './useAction';
import { Warning } from './Warning';

/** Tells, above its children, of a change that failed when the screen or sheet that asked for it was gone. */
export function LateFailures({ children }: { children: ReactNode }) {
  const [text, tell] = useState('');
  return (
    <TellLate value={tell}>
      {!!text && <Warning text={text} onClose={() => tell('')} />}
      {children}
    </TellLate>
  );
}
