import { type ComponentProps, useState } from 'react';
import { Botao } from './Botao';
import type { useAction } from './useAction';

type Props = Omit<ComponentProps<typeof Botao>, 'busy' | 'onPress'> & {
  /** Shared by all buttons of which only one may run at a time. */
  action: Pick<ReturnType<typeof useAction>, 'busy' | 'run'>;
  change(): Promise<unknown>;
  /** The error message for a failure that has none of its own. */
  otherwise?: string;
};

/** A button that shows a spinner while its own request runs, and is disabled while another button's does. */
export function ActionButton({ action: { busy, run }, change, otherwise, disabled, ...button }: Props) {
  const [isMine, setIsMine] = useState(false);
  const press = async () => {
    setIsMine(true);
    await run(change, otherwise);
    setIsMine(false);
  };
  return <Botao {...button} busy={isMine} disabled={disabled || (busy && !isMine)} onPress={press} />;
}
