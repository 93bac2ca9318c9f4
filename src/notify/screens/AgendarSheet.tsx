/*
 * Lets the user edit a message and choose a time for it, then shows a confirmation in the same
 * sheet. The text is held here, while `QuandoLista` supplies the time, runs `schedule` and shows
 * what it throws. Closing passes through a question as long as there is an unscheduled text that
 * differs from the composer's.
 */
import { useState } from 'react';
import type { AppContext } from '../../app/context';
import { closing } from '../../ui/ask';
import { Btn, Field } from '../../ui/form/controls';
import { Outcome } from '../../ui/Outcome';
import { SheetPage } from '../../ui/SheetPage';
import { useSession } from '../../ui/useSession';
import { agendaWhenLabel } from '../agenda';
import { QuandoLista } from './QuandoLista';

interface Props {
  app: AppContext;
  roomId: string;
  onClose(): void;
  /** Initial text of the message. */
  initial: string;
  /** The composer's line. Closing doesn't lose a text that only repeats it. */
  typed: string;
  /** The message to which it replies. */
  replyTo?: string;
  /** A message was scheduled. */
  onDone(): void;
}

/** Schedules one message for a room. Open while it is mounted. */
export function AgendarSheet({ app: { session }, roomId, onClose, initial, typed, replyTo, onDone }: Props) {
  const name = useSession(session, (of) => of.room(roomId)?.name);
  const [text, setText] = useState(initial);
  // Empty until the scheduling succeeds. Then it is the confirmation's text, and it also hides the
  // form and turns off the question on closing.
  const [done, setDone] = useState('');

  const schedule = async (at: number) => {
    // Spaces alone count as empty, but the text is sent as typed, untrimmed.
    if (!text.trim()) throw new Error('Escreva a mensagem.');
    await session.scheduleMessage(roomId, at, text, replyTo);
    // Reached only when the call succeeded. A failure leaves the form open with its text, and the
    // caller isn't told that it's done.
    setDone(`Agendada para ${agendaWhenLabel(at, session.serverNow())}.`);
    onDone();
  };

  return (
    <SheetPage
      open
      onClose={closing(!!text.trim() && text !== typed && !done && 'Descartar esta mensagem?', onClose)}
      height="auto"
      title="Agendar mensagem"
      text={`Sai como você${name ? ` em ${name}` : ''} na hora escolhida, de 1 minuto a 30 dias, mesmo com o app fechado.`}
    >
      {done ? (
        <>
          <Outcome note={done} />
          <Btn label="Fechar" onPress={onClose} />
        </>
      ) : (
        <>
          <Field
            multiline
            autoCapitalize="sentences"
            label="Mensagem a agendar"
            placeholder="Escreva a mensagem"
            value={text}
            onChangeText={setText}
          />
          <QuandoLista session={session} tipo="mensagem" confirmar="Agendar" onPick={schedule} />
        </>
      )}
    </SheetPage>
  );
}
