/*
 * Runs two-step verification as a small state machine: one `step` holds the current screen
 * together with the data that it needs. `go` shows a waiting text, runs a request and moves to the
 * step that it yields, or to the error step. Activation goes from `start` through the secret and
 * the first code to the recovery codes; deactivation asks for a code and returns to the state.
 * CodeForm gets the promise of each code it sends, so a refused code is its own to handle and does
 * not change the step.
 */
import { useEffect, useState } from 'react';
import { Text, View } from 'react-native';
import type { SegundoFatorApi } from '../../api/secondFactor';
import { refusalOf } from '../../base/failures';
import { Botao } from '../../ui/Botao';
import { Failed } from '../../ui/Failed';
import { Icon } from '../../ui/Icon';
import { Paragraph } from '../../ui/Paragraph';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { Waiting } from '../../ui/Waiting';
import { recoveryCodesTexto } from '../secondFactor';
import { CodeForm } from './CodeForm';
import { Copiavel } from './Copiavel';

/**
 * Each kind carries only its own data, so the secret and the recovery codes are gone from the
 * state as soon as the step changes.
 */
type Step =
  | { k: 'wait'; text: string }
  | { k: 'erro'; message: string }
  | { k: 'estado'; enabled: boolean; recoveryLeft: number }
  | { k: 'codigo'; secret: string; otpauthUrl: string }
  | { k: 'desativar' }
  | { k: 'recuperacao'; codes: string[] };

interface Props {
  /**
   * Only the four methods used here are required, so any object that has them will do.
   */
  cliente: Pick<SegundoFatorApi, 'estado' | 'iniciar' | 'ativar' | 'desativar'>;
  onDone?(): void;
  onSkip?(): void;
  /** Starts with the activation, for somebody who has just asked for it. */
  iniciarAtivando?: boolean;
}

/** Shows the state of two-step verification and switches it on and off. */
export function SegundoFatorPainel({ cliente, onDone, onSkip, iniciarAtivando }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const [step, setStep] = useState<Step>({ k: 'wait', text: 'Carregando…' });

  // Takes a function, not a promise, so the request starts after the waiting step is set. A
  // failure becomes the error step, which means that the returned promise does not reject because
  // of the request.
  const go = (waiting: string, next: () => Promise<Step>) => {
    setStep({ k: 'wait', text: waiting });
    return next().then(setStep, (error) => setStep({ k: 'erro', message: refusalOf(error, 'Não deu certo.') }));
  };
  const load = () => go('Carregando…', async () => ({ k: 'estado', ...(await cliente.estado()) }));
  const start = () => go('Gerando o segredo…', async () => ({ k: 'codigo', ...(await cliente.iniciar()) }));
  // Somebody who came straight to the activation and can skip it is taken out of the panel by
  // cancelling; everybody else goes back to the state.
  const cancel = iniciarAtivando && onSkip ? onSkip : load;

  // biome-ignore lint/correctness/useExhaustiveDependencies: `start` and `load` do the same in every render
  useEffect(() => {
    // Runs on mounting and again if the client or the flag changes. With the flag set, it skips
    // the state screen and asks for a secret straight away.
    iniciarAtivando ? start() : load();
  }, [cliente, iniciarAtivando]);

  if (step.k === 'wait') return <Waiting text={step.text} />;
  // Trying again always loads the state, even if it was `start` that failed; from there "Ativar"
  // asks for a secret anew.
  if (step.k === 'erro') return <Failed text={step.message} onRetry={load} backLabel="Agora não" onBack={onSkip} />;
  // The buttons depend on the state: with verification on, "Pronto" appears if there is an
  // `onDone`; with it off, "Agora não" appears if there is an `onSkip`.
  if (step.k === 'estado')
    return (
      <View style={s.panel}>
        <View style={s.state}>
          <Icon n="shield" s={26} c={step.enabled ? t.ok : t.mf} />
          <Text style={s.title}>Verificação em duas etapas {step.enabled ? 'ligada' : 'desligada'}</Text>
        </View>
        <Paragraph>
          {step.enabled
            ? `Além da senha, o Vorla pede um código do app autenticador ao entrar e antes de excluir canais ou a conta. Códigos de recuperação restantes: ${step.recoveryLeft}.`
            : 'Proteja a conta com um código de 6 dígitos do app autenticador (Google Authenticator, Aegis, 1Password…). Ele é exigido para excluir canais e a conta.'}
        </Paragraph>
        <View style={s.buttons}>
          {step.enabled ? (
            <>
              <Botao label="Desativar" danger onPress={() => setStep({ k: 'desativar' })} />
              {onDone && <Botao label="Pronto" primary flex onPress={onDone} />}
            </>
          ) : (
            <>
              {onSkip && <Botao label="Agora não" onPress={onSkip} />}
              <Botao label="Ativar" primary flex onPress={start} />
            </>
          )}
        </View>
      </View>
    );
  // The codes live only in this step, so the button that leaves it also gives them up. It calls
  // `onDone` if there is one and otherwise loads the state, which then shows how many codes are
  // left.
  if (step.k === 'recuperacao')
    return (
      <View style={s.panel}>
        <Text style={s.title} role="heading">
          Guarde os códigos de recuperação
        </Text>
        <Paragraph>
          Cada código vale uma vez e entra no lugar do app se você perder o aparelho. Eles aparecem só agora: guarde num
          lugar seguro.
        </Paragraph>
        <Copiavel rotulo="Códigos" valor={recoveryCodesTexto(step.codes)} />
        <Botao label="Guardei os códigos" primary onPress={onDone ?? load} />
      </View>
    );
  // A refused code rejects before `load` is reached, so the form stays. Once the code is accepted,
  // a failing `load` shows up as the error step and not as a refusal of the code.
  if (step.k === 'desativar')
    return (
      <View style={s.panel}>
        <Text style={s.title} role="heading">
          Desativar a verificação em duas etapas
        </Text>
        <Paragraph>Digite um código do app (ou um de recuperação) para confirmar.</Paragraph>
        <CodeForm
          label="Desativar"
          danger
          autoFocus
          onCancel={cancel}
          send={(code) => cliente.desativar(code).then(load)}
        />
      </View>
    );
  // Only `codigo` is left here, which is why `step.secret` passes the type check; a new kind of
  // step needs its own branch above. The step changes only after `ativar` has succeeded, so after
  // a mistyped code the same secret stays on screen and the user need not register the app again.
  return (
    <View style={s.panel}>
      <Text style={s.title}>1. Cadastre no app autenticador</Text>
      <Paragraph>
        No app, escolha adicionar conta por chave e digite o segredo abaixo (ou abra o link, se o app aceitar).
      </Paragraph>
      <Copiavel rotulo="Segredo" valor={step.secret} />
      <Copiavel rotulo="Link otpauth" valor={step.otpauthUrl} />
      <Text style={s.title}>2. Digite o código de 6 dígitos que o app mostra</Text>
      <CodeForm
        label="Ativar"
        onCancel={cancel}
        send={async (code) => setStep({ k: 'recuperacao', codes: (await cliente.ativar(code)).recoveryCodes })}
      />
    </View>
  );
}

const makeStyles = styles((t) => ({
  panel: { gap: 14 },
  state: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { flexShrink: 1, fontFamily: t.font, fontSize: 16, lineHeight: 22, fontWeight: '700', color: t.fg },
  buttons: { flexDirection: 'row', gap: 10 },
}));
