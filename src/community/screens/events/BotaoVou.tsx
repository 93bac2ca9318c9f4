import type { AppContext } from '../../../app/context';
import { Botao } from '../../../ui/Botao';
import type { useAction } from '../../../ui/useAction';
import type { AttendedEvent } from '../../events';

/** The props of those parts of the events screen that show one event. */
export interface EventProps {
  app: AppContext;
  roomId: string;
  ev: AttendedEvent;
  reload(): Promise<unknown>;
}

interface Props extends EventProps {
  /** Belongs to the parent, which shows its error. */
  action: ReturnType<typeof useAction>;
  compact?: boolean;
}

/** The RSVP button. It reloads after a failure too: the answer may have been saved without its reminder. */
export function BotaoVou({
  app: { session },
  roomId,
  ev: { id, mine },
  reload,
  action: { busy, run },
  compact,
}: Props) {
  const name = mine ? 'Não vou mais' : 'Vou';
  return (
    <Botao
      label={busy ? 'Aguarde…' : mine && compact ? 'Vou ✓' : name}
      name={name}
      icon={mine || busy ? undefined : 'check'}
      primary={!mine}
      small={compact}
      disabled={busy}
      onPress={() => run(() => session.rsvpEvent(roomId, id, !mine).finally(reload), 'Não deu para confirmar agora.')}
    />
  );
}
