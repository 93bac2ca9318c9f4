/*
 * Lists reminders and scheduled messages together and lets the user cancel them. Opening the sheet
 * loads both, fills in the text of reminders whose message can be read in time, and merges them
 * into one agenda. A cancellation goes to the service that holds the item and is followed by a
 * reload, so the rows come from a new answer and not from local edits. One action is shared by the
 * rows, and its error appears above the list.
 */
import type { SheetProps } from '../../app/context';
import { within } from '../../base/promises';
import { cut, dotted } from '../../base/strings';
import { answeredText } from '../../session/lines/answeredText';
import { remindedLine } from '../../session/messages/reminders';
import { ActionButton } from '../../ui/ActionButton';
import { Answered } from '../../ui/Answered';
import { Framed } from '../../ui/Framed';
import { Icon } from '../../ui/Icon';
import { ListRow } from '../../ui/ListRow';
import { Outcome } from '../../ui/Outcome';
import { SheetPage } from '../../ui/SheetPage';
import { useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { useSession } from '../../ui/useSession';
import { type AgendaItem, agendaItemDetail, mergeAgenda, reminderTextFor } from '../agenda';

/** Timeout for the text of an encrypted message: its reminder then shows without it. */
const TEXT_MS = 5000;

/** All that is marked for later, reminders and scheduled messages, to look at and to cancel. */
export function AgendaSheet({ app: { session, api }, open, onClose }: SheetProps) {
  const list = useAnswer(
    async () => {
      // Both requests run side by side, and the failure of either fails the whole load instead of
      // showing half an agenda.
      const [reminders, scheduled] = await Promise.all([api.reminders(), session.scheduledMessages()]);
      // The lookups start together, so their timeouts overlap: ten unreadable reminders delay the
      // list by about 5 s, not 50. A reminder without a line keeps its stored data and stays in
      // the list, where it can still be cancelled.
      const readable = reminders.map(async (reminder) => {
        const line = await within(TEXT_MS, remindedLine(session, reminder));
        return line ? { ...reminder, text: reminderTextFor(line.senderName, answeredText(line)) } : reminder;
      });
      // The server's clock is used here and in the rows' details, so a wrong device clock doesn't
      // distort the times.
      return mergeAgenda(await Promise.all(readable), scheduled, session.serverNow());
    },
    open,
    'Não deu para carregar.',
  );
  const action = useAction(open);
  // `kind` selects the service, as reminders and scheduled messages are deleted in different
  // places. `finally` reloads after a failure too, since the item may be gone already, and it
  // passes the rejection on to the button.
  const cancel = ({ kind, id }: AgendaItem) =>
    (kind === 'lembrete' ? api.deleteReminder(id) : session.cancelScheduled(id)).finally(list.load);
  // Clearing first keeps the outcome of an earlier cancellation from greeting the user at the next
  // opening.
  const close = () => {
    action.clear();
    onClose();
  };

  return (
    <SheetPage
      open={open}
      onClose={close}
      height="70%"
      title="Lembretes e agendadas"
      text="Lembretes chegam na Caixa de entrada. Mensagens agendadas saem como você na hora marcada. Para criar: toque longo na mensagem › Lembrar-me, ou o “+” do campo de escrita › Agendar mensagem."
    >
      <Outcome error={action.error === list.error ? '' : action.error} />
      <Answered answer={list} empty="Nada marcado.">
        {(items) => (
          <Framed>
            {items.map((item) => (
              <Entry
                key={item.kind + item.id}
                item={item}
                session={session}
                action={action}
                cancel={() => cancel(item)}
              />
            ))}
          </Framed>
        )}
      </Answered>
    </SheetPage>
  );
}

interface EntryProps {
  item: AgendaItem;
  session: SheetProps['app']['session'];
  action: ReturnType<typeof useAction>;
  /**
   * Takes no argument because the sheet has already bound the item; the promise settles after the
   * cancellation and the reload.
   */
  cancel(): Promise<unknown>;
}

function Entry({ item, session, action, cancel }: EntryProps) {
  const t = useTheme();
  // Selects just the name, which is undefined when the session doesn't know the room; the entry is
  // shown all the same.
  const room = useSession(session, (of) => of.room(item.roomId)?.name);
  return (
    <ListRow
      lead={<Icon n={item.kind === 'lembrete' ? 'bell' : 'send'} s={20} c={t.mf} />}
      title={item.text}
      lines={2}
      right={
        <ActionButton
          small
          label="Cancelar"
          name={`Cancelar: ${cut(item.text, 40)}`}
          action={action}
          change={cancel}
          otherwise="Não deu para cancelar."
        />
      }
    >
      {dotted(agendaItemDetail(item, session.serverNow()), room)}
    </ListRow>
  );
}
