/*
 * Lets a user contest sanctions and write to the staff, all inside one sheet. Views holds the
 * current place as a TicketView and draws the overview, the form for a new request or one thread;
 * the children move on by calling show. Opening a request leads straight to its thread, and both
 * the form and the thread lead back to the list. Each send function checks the text before it
 * calls the API and empties the draft only after the call has succeeded.
 */
import { useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { Ticket, TicketOverview } from '../../api/safety';
import type { AppContext, SheetProps } from '../../app/context';
import { shortWhen } from '../../base/dates';
import { dotted, tooLong } from '../../base/strings';
import { Answered } from '../../ui/Answered';
import { Botao } from '../../ui/Botao';
import { EmptyList } from '../../ui/EmptyList';
import { Framed } from '../../ui/Framed';
import { Field } from '../../ui/form/controls';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { RadioRows } from '../../ui/RadioRows';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { useBack } from '../../ui/useBack';
import { useIsShown } from '../../ui/useIsShown';
import { useTyped } from '../../ui/useKept';
import {
  contestableText,
  newTicketError,
  TICKET_BODY_MAX,
  TICKET_KINDS,
  ticketBodyError,
  ticketNeedsRoom,
  ticketSanctionLabel,
  ticketStatusLabel,
} from '../tickets';
import { textStyles } from './textStyles';

/**
 * The place inside the sheet. In "new", kind and room prefill the form, and an empty kind means
 * that nothing is chosen yet.
 */
type TicketView = { k: 'list' } | { k: 'new'; kind: string; room?: string } | { k: 'ticket'; id: number };

interface ViewProps {
  app: AppContext;
  /**
   * Replaces the current view; no history is kept, so going back means showing LIST.
   */
  show(view: TicketView): void;
}

const LIST: TicketView = { k: 'list' };

/** Appeals and requests for help; with `startKind` it opens on the form for that kind. */
export const TicketsSheet = ({ app, open, onClose, startKind }: SheetProps & { startKind?: string }) => (
  <SheetPage
    open={open}
    onClose={onClose}
    height="85%"
    title="Pedir ajuda à equipe"
    text="Para contestar uma sanção ou pedir ajuda com a conta."
  >
    <Views key={startKind} app={app} first={startKind === undefined ? LIST : { k: 'new', kind: startKind }} />
  </SheetPage>
);

/**
 * Reads first only when it mounts. The sheet therefore gives it startKind as key: another
 * startKind mounts a fresh copy that opens on the right form.
 */
function Views({ app, first }: { app: AppContext; first: TicketView }) {
  const [view, show] = useState(first);
  // Takes over the back action only away from the list; on the list it is left to the sheet.
  useBack(() => show(LIST), view.k !== 'list');
  // Requested only while the list is the view, so a sheet that opens on the form doesn't load the
  // overview first.
  const answer = useAnswer(() => app.api.myTickets(), view.k === 'list', 'Não deu para carregar agora.');
  if (view.k === 'new') return <NewTicketForm app={app} show={show} kind={view.kind} room={view.room} />;
  // The key gives each ticket its own Thread, so the answer and error of one never show under
  // another.
  if (view.k === 'ticket') return <Thread key={view.id} app={app} show={show} id={view.id} />;
  return <Answered answer={answer}>{(overview) => <Overview {...overview} show={show} />}</Answered>;
}

/**
 * Ticket 12 becomes "#12 · " followed by the label of its sanction, which may use the room's name.
 */
const titleOf = ({ id, sanction, room_name }: Ticket): string => `#${id} · ${ticketSanctionLabel(sanction, room_name)}`;

/**
 * Puts the sanctions that can be contested above the button for a new request and the list of
 * earlier ones.
 */
function Overview({ tickets, sanctions, show }: TicketOverview & Pick<ViewProps, 'show'>) {
  const [s, x] = [useStyles(makeStyles), useStyles(textStyles)];
  return (
    <>
      {sanctions.map((one) => {
        // ticket_id decides what the button does. With 7 it reads "Ver o pedido #7" and opens that
        // thread; without one it reads "Contestar" and opens the form with this kind and room
        // filled in.
        const { sanction: kind, room_id: room, ticket_id: id } = one;
        // The key needs both parts, because the same kind of sanction can apply in more than one
        // room.
        return (
          <View key={`${kind} ${room}`} style={s.sanction}>
            <Text style={x.body}>{contestableText(one)}</Text>
            <Botao
              small
              label={id ? `Ver o pedido #${id}` : 'Contestar'}
              onPress={() => show(id ? { k: 'ticket', id } : { k: 'new', kind, room })}
            />
          </View>
        );
      })}
      <Botao primary icon="plus" label="Novo pedido" onPress={() => show({ k: 'new', kind: '' })} />
      {tickets.length ? (
        <Framed>
          {tickets.map((ticket) => (
            <Pressable
              key={ticket.id}
              role="button"
              onPress={() => show({ k: 'ticket', id: ticket.id })}
              style={({ pressed }) => [x.listRow, pressed && x.pressed]}
            >
              <Text numberOfLines={1} style={x.strong}>
                {titleOf(ticket)}
              </Text>
              <Text numberOfLines={1} style={x.small}>
                {dotted(ticketStatusLabel(ticket), shortWhen(ticket.updated), ticket.last)}
              </Text>
            </Pressable>
          ))}
        </Framed>
      ) : (
        <EmptyList text="Você ainda não abriu nenhum pedido." />
      )}
    </>
  );
}

const KINDS = TICKET_KINDS.map(({ id, label, hint }) => ({ value: id, label, hint }));

/**
 * about collects the kind and room handed in. They are only starting values: the user can change
 * both afterwards.
 */
function NewTicketForm({ app: { api, session }, show, ...about }: ViewProps & { kind: string; room?: string }) {
  const x = useStyles(textStyles);
  const [kind, setKind] = useState(about.kind);
  const [room, setRoom] = useState(about.room ?? '');
  // The key names neither kind nor room, so there is one draft for new requests, whichever
  // sanction the form was opened from.
  const [message, setMessage] = useTyped(session, 'ticket:new', '');
  const { busy, error, run } = useAction();
  const isShown = useIsShown();
  const send = async () => {
    // The room goes along only if the kind needs one. A channel typed before switching to a kind
    // without a room stays in the state but is not sent.
    const ticket = { sanction: kind, room: ticketNeedsRoom(kind) ? room.trim() : undefined, message: message.trim() };
    const wrong = newTicketError(ticket);
    if (wrong) throw new Error(wrong);
    const { id } = await api.openTicket(ticket);
    // Empties the draft only if it is still the text that was sent. If "oi" was sent and the field
    // now reads "oi, mais", the longer text stays.
    setMessage((typed) => (typed === message ? '' : typed));
    // "Voltar" is disabled during the request, but the back action in Views is not, so the user
    // may have left by the time the id arrives. Without this check the thread would open over
    // whatever they went to.
    if (isShown()) show({ k: 'ticket', id });
  };
  return (
    <>
      <Labelled label="O que aconteceu?">
        <RadioRows label="O que aconteceu?" value={kind} options={KINDS} onChange={setKind} />
      </Labelled>
      {ticketNeedsRoom(kind) && (
        <Field label="Canal" placeholder="Canal (ex.: #geral)" value={room} onChangeText={setRoom} />
      )}
      <MessageField
        hint={kind ? 'Conte o seu lado (a equipe lê tudo)' : 'Como podemos ajudar?'}
        value={message}
        onChange={setMessage}
      />
      <Text style={x.small}>Um pedido aberto por sanção. A resposta chega aqui e na Entrada.</Text>
      <Outcome error={error} />
      <View style={x.row}>
        <Botao flex label="Voltar" disabled={busy} onPress={() => show(LIST)} />
        <Botao
          flex
          primary
          label={busy ? 'Enviando…' : 'Enviar pedido'}
          disabled={busy}
          onPress={() => run(send, 'Não deu para abrir o pedido.')}
        />
      </View>
    </>
  );
}

/**
 * Loads one ticket and lets the user answer in it until the staff closes it.
 */
function Thread({ app: { api, session }, show, id }: ViewProps & { id: number }) {
  const [s, x] = [useStyles(makeStyles), useStyles(textStyles)];
  const answer = useAnswer(() => api.ticket(id));
  // The ticket's id is in the key, so each thread has its own draft.
  const [message, setMessage] = useTyped(session, `ticket:${id}`, '');
  const { busy, error, run } = useAction();
  // An error thrown here, like one from the API, leaves the draft and the thread as they were.
  const send = async () => {
    const wrong = ticketBodyError(message);
    if (wrong) throw new Error(wrong);
    const ticket = await api.ticketReply(id, message.trim());
    // The API answers with the ticket, which replaces the loaded one, so the thread is redrawn
    // from it without a second request.
    answer.change(() => ticket);
    setMessage((typed) => (typed === message ? '' : typed));
  };
  // "Meus pedidos" sits outside Answered, so there is a way back while the ticket loads or after
  // loading has failed. A ticket with the status "fechado" gets a notice in place of the field and
  // button, and messages may be absent, which leaves the thread empty.
  return (
    <>
      <Answered answer={answer}>
        {(ticket) => (
          <>
            <View>
              <Text role="heading" aria-level={3} style={x.strong}>
                Pedido {titleOf(ticket)}
              </Text>
              <Text style={x.small}>
                {ticketStatusLabel(ticket)} · aberto {shortWhen(ticket.created)}
              </Text>
            </View>
            <View style={s.thread}>
              {ticket.messages?.map(({ id: key, staff, created, body }) => (
                <View key={key} style={[s.message, staff && s.fromStaff]}>
                  <Text style={x.small}>{dotted(staff ? 'Equipe' : 'Você', shortWhen(created))}</Text>
                  <Text selectable style={x.body}>
                    {body}
                  </Text>
                </View>
              ))}
            </View>
            {ticket.status === 'fechado' ? (
              <Paragraph>A equipe encerrou este pedido. Se precisar, abra outro.</Paragraph>
            ) : (
              <>
                <MessageField hint="Escreva para a equipe" value={message} onChange={setMessage} />
                <Outcome error={error} />
                <Botao
                  primary
                  label={busy ? 'Enviando…' : 'Enviar'}
                  disabled={busy}
                  onPress={() => run(send, 'Não deu para enviar.')}
                />
              </>
            )}
          </>
        )}
      </Answered>
      <Botao label="Meus pedidos" disabled={busy} onPress={() => show(LIST)} />
    </>
  );
}

/**
 * Shared by the form and the thread. The limit is checked on the untrimmed text and only marks the
 * field: the send buttons depend on busy alone, so refusing a text is up to the checks in send.
 */
const MessageField = ({ hint, value, onChange }: { hint: string; value: string; onChange(text: string): void }) => (
  <Field
    multiline
    autoCapitalize="sentences"
    label={hint}
    placeholder={hint}
    excess={tooLong(value, TICKET_BODY_MAX)}
    value={value}
    onChangeText={onChange}
  />
);

/**
 * The user's messages sit at the right. fromStaff comes after message in the style list, so its
 * alignment and background replace those and put the staff's at the left.
 */
const makeStyles = styles((t) => ({
  sanction: {
    gap: 10,
    padding: 14,
    borderWidth: 1,
    borderColor: t.de,
    borderRadius: t.radius,
    backgroundColor: `${t.de}14`,
  },
  thread: { gap: 8 },
  message: {
    alignSelf: 'flex-end',
    maxWidth: '88%',
    gap: 2,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: t.radius,
    backgroundColor: t.sec,
  },
  fromStaff: { alignSelf: 'flex-start', backgroundColor: `${t.pr}14` },
}));
