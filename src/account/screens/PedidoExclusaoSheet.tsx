/*
 * Sends, shows and withdraws a request to have the account or its data deleted. `pedido` holds the
 * current request and decides what is offered: withdrawal if one is active, otherwise the two
 * kinds of request. Choosing a kind opens a form, and `enviar` sends it, going through the second
 * factor if the server demands one. The code for that is asked with a question that pauses
 * `enviar` until CodeForm answers it. Successful replies are written straight into `pedido`, so
 * the sheet follows without a new load.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import { exigirSegundoFator, SegundoFatorErro, SegundoFatorNecessario } from '../../api/secondFactor';
import type { SheetProps } from '../../app/context';
import { fullDate } from '../../base/dates';
import { tooLong, units } from '../../base/strings';
import { Botao } from '../../ui/Botao';
import { Field } from '../../ui/form/controls';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { Prompt } from '../../ui/Prompt';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { useQuestion } from '../../ui/useQuestion';
import { Waiting } from '../../ui/Waiting';
import { type DeletionRequest, meuPedidoExclusaoResumo } from '../deletion';
import { useSegundoFator } from '../services/useSegundoFator';
import { CodeForm } from './CodeForm';

/**
 * The longest reason accepted, as counted by `units`; beyond it the send button is disabled.
 */
const REASON_MAX = 500;

/**
 * The text of the confirmation for each kind. The Record type makes the compiler demand an entry
 * when a new `tipo` is added.
 */
const KINDS: Record<DeletionRequest['tipo'], string> = {
  conta:
    'A equipe analisa o pedido. Se for aceito, a conta será desativada depois de 7 dias, e você pode desistir até lá.',
  dados: 'A conta continua, e a equipe analisa a exclusão dos seus dados. Se for aceito, há 7 dias para você desistir.',
};

/** Asks the staff to delete the account or its data, and takes the request back. */
export function PedidoExclusaoSheet({ app: { session, api }, open, onClose }: SheetProps) {
  const s = useStyles(makeStyles);
  const segundoFator = useSegundoFator(session);
  // Null stands for "loaded, and there is no request". It must not be undefined, which `loaded`
  // below reads as "no answer yet".
  const pedido = useAnswer(
    async () => (await api.meuPedidoExclusao()).pedido ?? null,
    open,
    'não deu para ver o seu pedido',
  );
  const { busy, error, run, clear } = useAction(open);
  const [note, setNote] = useState('');
  const [tipo, setTipo] = useState<DeletionRequest['tipo'] | null>(null);
  const [motivo, setMotivo] = useState('');
  const [leaving, setLeaving] = useState(false);
  const [question, ask] = useQuestion<object, string | null>();

  // Resolves to the typed code, or to null if the user cancels.
  const pedirCodigo = () => ask({});

  // Opens the form for a kind, or closes it with null. Either way the reason is emptied and the
  // withdrawal prompt is closed.
  const form = (kind: typeof tipo) => {
    setLeaving(false);
    setTipo(kind);
    setMotivo('');
  };

  const enviar = (kind: DeletionRequest['tipo']) =>
    run(async () => {
      setNote('');
      const send = (headers?: Record<string, string>) => api.pedirExclusao(kind, motivo, headers);
      try {
        // The first attempt carries no extra headers. Only a refusal with the code 2FA_NECESSARIO
        // leads to the second factor, whose headers go into one repeat of the same request. Other
        // refusals, and a refusal of the repeat, go to the catch below.
        const reply = await send().catch(async (refusal) => {
          if (refusal.code !== '2FA_NECESSARIO') throw refusal;
          return send(await exigirSegundoFator(segundoFator, 'excluir-conta', pedirCodigo));
        });
        pedido.change(() => reply.pedido);
        // Comes after the reply, so a failed attempt leaves the form and the typed reason in
        // place.
        form(null);
        setNote(
          reply.ja_existia
            ? 'Você já tinha um pedido em andamento.'
            : 'Pedido enviado. A equipe responde em até 15 dias.',
        );
      } catch (failure) {
        // The account has no second factor to ask for, so the message tells the user where to
        // switch it on.
        if (failure instanceof SegundoFatorNecessario)
          throw new Error('Ative a verificação em duas etapas (Você › Segurança) para pedir a exclusão.');
        // Cancelling the code is the user's own choice and not an error: it ends quietly, with the
        // form still open. Everything else is passed on for `run` to report.
        if (!(failure instanceof SegundoFatorErro && failure.code === '2FA_CANCELADO')) throw failure;
      }
    }, 'não deu para enviar o pedido');

  const desistirDoPedido = () =>
    run(async () => {
      setNote('');
      try {
        await api.desistirExclusao();
        pedido.change(() => null);
        setLeaving(false);
        setNote('Pedido cancelado.');
      } finally {
        // Loads after a failure too, because the request may have changed on the server since it
        // was shown, and the sheet should then offer what fits its present state.
        await pedido.load();
      }
    }, 'não deu para desistir');

  const close = () => {
    clear();
    setNote('');
    onClose();
  };

  const excess = tooLong(motivo, REASON_MAX, units);
  // A failed load counts as loaded as well; otherwise the sheet would show Waiting for good
  // beneath the error.
  const loaded = pedido.value !== undefined || !!pedido.error;
  const { ativo, linhas } = meuPedidoExclusaoResumo(pedido.value, fullDate);

  // Picks the controls under the summary, and the order of the cases matters. While a code is
  // being asked `tipo` is still set, so the question has to win over the form. `leaving` also
  // needs an active request, so its prompt disappears if a reload finds none. CodeForm's `send`
  // only passes the code on; it is the paused `enviar` that uses it.
  const action = () => {
    if (question)
      return (
        <>
          <Paragraph>Digite o código do app autenticador (ou um código de recuperação) para continuar.</Paragraph>
          <CodeForm
            label="Confirmar"
            autoFocus
            onCancel={() => question.answer(null)}
            send={async (code) => question.answer(code)}
          />
        </>
      );
    if (leaving && ativo)
      return (
        <Prompt
          text="A sua conta e os seus dados continuam como estão."
          no="Voltar"
          yes="Desistir do pedido"
          busy={busy}
          onYes={desistirDoPedido}
          onNo={() => setLeaving(false)}
        />
      );
    if (tipo)
      return (
        <Prompt
          text={KINDS[tipo]}
          yes="Enviar pedido"
          danger
          busy={busy}
          disabled={!!excess}
          onYes={() => enviar(tipo)}
          onNo={() => form(null)}
        >
          <Field
            label="Motivo (opcional)"
            placeholder="Motivo (opcional)"
            value={motivo}
            onChangeText={setMotivo}
            excess={excess}
            autoCapitalize="sentences"
            multiline
          />
        </Prompt>
      );
    if (!loaded) return <Waiting />;
    if (ativo) return <Botao label="Desistir do pedido" onPress={() => setLeaving(true)} />;
    return (
      <>
        <Botao label="Pedir exclusão da conta e dos dados" danger onPress={() => form('conta')} />
        <Botao label="Manter a conta e pedir só a exclusão dos dados" onPress={() => form('dados')} />
      </>
    );
  };

  return (
    <SheetPage
      open={open}
      onClose={close}
      title="Pedir exclusão da conta e dos dados"
      text="Você pode pedir que a equipe exclua a sua conta e os seus dados (LGPD, art. 18). A equipe responde em até 15 dias. Se aceitar, a exclusão é agendada para 7 dias depois e você pode desistir até lá. Mensagens ficam no Matrix e não entram neste pedido. Antes de apagar, a plataforma guarda uma cópia cifrada, que só a gestão abre e só para atender ordem de autoridade, pelo prazo dos Termos. Se você tem de 13 a 17 anos e um responsável no Vorla Family, ele é avisado."
    >
      <Outcome error={error || pedido.error} note={note} />
      {linhas.map((linha) => (
        <Text key={linha} style={s.linha}>
          {linha}
        </Text>
      ))}
      {action()}
    </SheetPage>
  );
}

const makeStyles = styles((t) => ({
  linha: { fontFamily: t.font, fontSize: t.textSize, lineHeight: t.textSize * 1.5, color: t.fg },
}));
