/*
 * Shows the sheet for reporting a message, a person or a channel, and sends the report with an
 * optional block. While there is no result it draws the form: reason, details, the excerpt of an
 * encrypted conversation and the block tick. send passes the chosen lines through buildReport to
 * the API and then blocks if asked. Setting result switches the same component to the closing
 * page, where a failed block can be tried again. The excerpt is read once, when the sheet is
 * created, so a new target needs a new instance of the component.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, type StyleProp, Text, View, type ViewStyle } from 'react-native';
import type { ContextLine } from '../../api/safety';
import type { AppContext } from '../../app/context';
import { hhmm } from '../../base/dates';
import { tooLong, units } from '../../base/strings';
import type { ChatSession } from '../../session/ChatSession';
import { localpart } from '../../text/nick';
import { closing } from '../../ui/ask';
import { Botao } from '../../ui/Botao';
import { Fmt } from '../../ui/Fmt';
import { Framed } from '../../ui/Framed';
import { Field } from '../../ui/form/controls';
import { Icon } from '../../ui/Icon';
import { nickInk } from '../../ui/ink';
import { Outcome } from '../../ui/Outcome';
import { RadioRows } from '../../ui/RadioRows';
import { SheetPage } from '../../ui/SheetPage';
import { Tick } from '../../ui/Tick';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { useSession } from '../../ui/useSession';
import { buildReport, chosenContext, decryptedContext, signContext } from '../reportContext';
import { REPORT_DETAILS_MAX, REPORT_REASONS, type ReportTarget } from '../reports';
import { textStyles } from './textStyles';

interface Props {
  app: AppContext;
  target: ReportTarget;
  onClose(): void;
}

/**
 * Options for RadioRows: name joins label and hint as "label: hint", or is the label alone when
 * the reason has no hint.
 */
const REASONS = REPORT_REASONS.map(({ id, label, hint }) => ({
  value: id,
  label,
  hint,
  name: hint ? `${label}: ${hint}` : label,
}));

function headOf({ kind, name }: ReportTarget): { title: string; text: string } {
  // Used for messages and people, where name is the person reported. The channel case at the end
  // has its own sentence, since there name is the channel.
  const unnamed = `${name} não sabe quem denunciou.`;
  if (kind === 'message')
    return { title: 'Denunciar mensagem', text: `A mensagem vai para a moderação com o contexto. ${unnamed}` };
  if (kind === 'user') return { title: `Denunciar ${name}`, text: `O perfil vai para a moderação. ${unnamed}` };
  return {
    title: 'Denunciar canal',
    text: `O canal ${name} vai para a moderação. Ninguém do canal sabe quem denunciou.`,
  };
}

/** Reports one target: the navigator draws a new sheet for each. */
export default function ReportSheet({ app: { session, api }, target, onClose }: Props) {
  const x = useStyles(textStyles);
  const [reason, setReason] = useState('');
  const [details, setDetails] = useState('');
  // Set by the "Adicionar detalhes" button or by choose, and never set back to false. It also
  // drives autoFocus, so the field takes the focus when the button opens it but not when the
  // reason "outro" does.
  const [detailsOpen, setDetailsOpen] = useState(false);
  const [alsoBlock, setAlsoBlock] = useState(true);
  // Holds the event ids the user has unticked. It starts empty, so the whole excerpt goes along
  // unless lines are taken out.
  const [excluded, setExcluded] = useState<ReadonlySet<string>>(new Set());
  // Undefined until the report has been accepted. In it, blocked has three states: undefined when
  // no block was asked for, true when it worked, and false when it failed, which makes the closing
  // page offer the block button again.
  const [result, setResult] = useState<{ duplicate?: boolean; blocked?: boolean }>();
  // A snapshot, so that what is sent is what was seen.
  const [context] = useState(() =>
    target.kind === 'message' && session.room(target.roomId)?.encrypted
      ? decryptedContext(session, target.roomId, target.eventId)
      : undefined,
  );
  // Empty for a channel and for a report about one's own account, which leaves nobody to block.
  const person = target.kind !== 'channel' && target.userId !== session.userId ? target.userId : '';
  // False too when the person is already blocked, so the tick is not offered and send skips the
  // block.
  const mayBlock = useSession(session, (of) => !!person && !of.hasBlocked(person));
  const { busy, error, run, clear } = useAction();
  // Kept apart from the action that sends, so that a failed block doesn't read as a failed report:
  // by then the report has gone out, and only the block has to be repeated.
  const blocking = useAction();

  // The order matters: the report goes first, and the block is tried only after the API has
  // accepted it. If buildReport or api.report throws, result stays unset and the form remains with
  // what was typed. With no context, as for a person, a channel or an unencrypted room,
  // chosenContext gets an empty list.
  const send = async () => {
    // The button stays enabled without a reason, so this check is what stops such a report before
    // anything is built or sent.
    if (!reason) throw new Error('escolha um motivo');
    const lines = chosenContext(context ?? [], excluded);
    const { duplicate } = await api.report(await buildReport(session, target, reason, details.trim(), lines));
    setResult({ duplicate, blocked: mayBlock && alsoBlock ? await block() : undefined });
  };
  const block = () => blocking.run(() => session.setBlocked(person, true, 'denunciado'));
  // Keeps typed details in sight when the reason changes. With "outro" chosen and "abc" typed,
  // picking another reason would hide the field while "abc" would still be sent, so detailsOpen is
  // set. With no text the field may close again. The error of an earlier try is dropped as well.
  const choose = (id: string) => {
    setReason(id);
    if (details) setDetailsOpen(true);
    clear();
  };
  // Builds a new Set each time, because React skips the redraw when a state setter gets the same
  // object back.
  const toggle = (id: string) =>
    setExcluded((before) => new Set(before.has(id) ? [...before].filter((one) => one !== id) : [...before, id]));

  // Measured on the text as typed, while send trims it, so spaces at the ends count towards the
  // limit here. Anything truthy disables the send button.
  const excess = tooLong(details, REPORT_DETAILS_MAX, units);
  const { title, text } = headOf(target);
  // This early return has to stay below every hook call above it, since React needs the same hooks
  // in the same order on each render.
  if (result)
    return (
      <SheetPage open onClose={onClose} title={title}>
        <Text role="status" accessibilityLiveRegion="polite" style={x.body}>
          {result.duplicate
            ? 'Você já denunciou isso. Acompanhe em Suas denúncias.'
            : 'Denúncia enviada. Acompanhe em Suas denúncias, na aba Você.'}
        </Text>
        {result.blocked && <Text style={x.body}>Você bloqueou {target.name}.</Text>}
        {result.blocked === false && (
          <>
            <Outcome error={blocking.error && `Não deu para bloquear ${target.name}: ${blocking.error}`} />
            <Botao
              danger
              icon="block"
              label={`Bloquear ${target.name}`}
              busy={blocking.busy}
              onPress={async () => setResult({ ...result, blocked: await block() })}
            />
          </>
        )}
        <Botao label="Fechar" onPress={onClose} />
      </SheetPage>
    );

  // The button's name stays "Enviar denúncia" while its visible label changes to "Enviando…".
  const foot = (
    <>
      <Outcome error={error} />
      <Botao
        primary
        danger
        icon="flag"
        name="Enviar denúncia"
        label={busy ? 'Enviando…' : 'Enviar denúncia'}
        disabled={busy || !!excess}
        onPress={() => run(send, 'Não deu para enviar a denúncia.')}
      />
    </>
  );
  // The question about discarding is passed on only when details hold more than spaces and nothing
  // is being sent. A chosen reason or changed ticks alone don't raise it.
  return (
    <SheetPage
      open
      onClose={closing(!!details.trim() && !busy && 'Descartar esta denúncia?', onClose)}
      title={title}
      text={text}
      foot={foot}
    >
      <RadioRows label="Motivo" value={reason} options={REASONS} onChange={choose} />
      {reason === 'outro' || detailsOpen ? (
        <Field
          multiline
          autoFocus={detailsOpen}
          autoCapitalize="sentences"
          label="Detalhes da denúncia"
          placeholder="Conte o que aconteceu (opcional)"
          excess={excess}
          value={details}
          onChangeText={setDetails}
        />
      ) : (
        !!reason && (
          <Botao small icon="plus" label="Adicionar detalhes (opcional)" onPress={() => setDetailsOpen(true)} />
        )
      )}
      {context && <Context session={session} lines={context} excluded={excluded} onToggle={toggle} />}
      {mayBlock && (
        <TickRow label={`Também bloquear ${target.name}`} on={alsoBlock} onPress={() => setAlsoBlock(!alsoBlock)}>
          <Text style={[x.body, x.fill]}>Também bloquear {target.name}</Text>
        </TickRow>
      )}
    </SheetPage>
  );
}

interface ContextProps {
  session: ChatSession;
  /**
   * Empty when the message could not be read on this device: a note then takes the place of the
   * lines. For a target without an encrypted room the caller draws no Context at all.
   */
  lines: ContextLine[];
  excluded: ReadonlySet<string>;
  onToggle(eventId: string): void;
}

/** The lines of an encrypted conversation that the staff would get. */
function Context({ session, lines, excluded, onToggle }: ContextProps) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  // Feature detection: whether the encryption engine can sign shows only by trying.
  const signs = !!useAnswer(() => signContext(session, ''), lines.length > 0).value;
  // The words about signing are added only once the trial above has given a result. With no lines
  // the trial is not asked for.
  return (
    <Framed>
      <View style={[x.listRow, x.row]}>
        <Icon n="lock" s={16} c={t.mf} />
        <Text style={[x.small, x.fill]}>
          Conversa cifrada: só o trecho escolhido vai para a equipe{signs && ', assinado por este aparelho'}.
        </Text>
      </View>
      {!lines.length && (
        <View style={x.listRow}>
          <Text style={x.body}>A mensagem não está aberta neste aparelho: vai só a denúncia, sem o trecho.</Text>
        </View>
      )}
      {lines.map(({ event_id, sender, ts, body, offset }) => {
        // A line taken out stays in the list, unticked and faded, so that it can be put back.
        const isOut = excluded.has(event_id);
        // An offset of 0 marks the reported message itself. It gets no onPress, which locks its
        // tick, and a tinted background; lines with another offset can be toggled.
        return (
          <TickRow
            key={event_id}
            label={offset ? `Incluir mensagem de ${localpart(sender)}` : 'Mensagem denunciada (vai sempre)'}
            hint={body}
            on={!isOut}
            onPress={offset ? () => onToggle(event_id) : undefined}
            style={[x.listRow, !offset && s.reported]}
          >
            <Text numberOfLines={3} style={[x.body, x.fill, isOut && s.out]}>
              <Text style={[x.bold, { color: nickInk(sender, t) }]}>{localpart(sender)}</Text>
              <Text style={x.time}>{`  ${hhmm(ts)}\n`}</Text>
              <Fmt text={body} />
            </Text>
          </TickRow>
        );
      })}
    </Framed>
  );
}

interface TickProps {
  label: string;
  hint?: string;
  on: boolean;
  /** Absent for a tick that can't be removed. */
  onPress?(): void;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/**
 * Makes the whole row one checkbox, named by label whatever the children show. Without onPress the
 * row is disabled and its tick dimmed. The caller's style comes first in the list, so the row's
 * own styles win where both set the same property.
 */
function TickRow({ label, hint, on, onPress, style, children }: TickProps) {
  const [s, x] = [useStyles(makeStyles), useStyles(textStyles)];
  return (
    <Pressable
      role="checkbox"
      aria-label={label}
      aria-checked={on}
      accessibilityHint={hint}
      disabled={!onPress}
      onPress={onPress}
      style={[style, x.row, s.tick]}
    >
      <Tick on={on} dimmed={!onPress} />
      {children}
    </Pressable>
  );
}

/**
 * The "14" appended to the colour is a hexadecimal alpha byte, 20 of 255 or about 8%, so t.de has
 * to be a six-digit hex colour.
 */
const makeStyles = styles((t) => ({
  tick: { minHeight: 44 },
  reported: { backgroundColor: `${t.de}14` },
  out: { opacity: 0.5 },
}));
