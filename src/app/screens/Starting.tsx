import { ignore } from '../../base/ignore';
import { renewPage } from '../../platform/browser/renewPage';
import { Failed } from '../../ui/Failed';
import { useLate } from '../../ui/useLate';
import { Waiting } from '../../ui/Waiting';
import type { Holdup } from '../useAccount';

/** Timeout for the handover: a tab that is asked for the account gives it up sooner than this. */
const HANDOVER_MS = 1500;

/** Shown in place of the app until the account runs. */
export function Starting({ holdup, onRetry }: { holdup: Holdup; onRetry(): void }) {
  if (holdup === 'failed') {
    const retry = () => {
      onRetry();
      ignore(renewPage());
    };
    return <Failed text="Não deu para abrir o Vorla. Confira a conexão." onRetry={retry} />;
  }
  return holdup === 'tab' ? <OtherTab onTake={onRetry} /> : <Waiting />;
}

function OtherTab({ onTake }: { onTake(): void }) {
  if (!useLate(HANDOVER_MS)) return <Waiting />;
  return <Failed text="O Vorla está aberto em outra aba." retryLabel="Usar aqui" onRetry={onTake} />;
}
