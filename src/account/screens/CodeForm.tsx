/*
 * Collects a code, checks it locally and hands it in normalized form to the caller's `send`. A
 * local refusal and a rejected request end in the same error line, with the typed code kept for
 * another try. What follows a success is up to the caller.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { Botao } from '../../ui/Botao';
import { Outcome } from '../../ui/Outcome';
import { useAction } from '../../ui/useAction';
import { codigo2FAError, normalizarCodigo2FA } from '../secondFactor';
import { CampoCodigo } from './CampoCodigo';

interface Props {
  /** The label of the button that sends the code. */
  label: string;
  danger?: boolean;
  autoFocus?: boolean;
  onCancel(): void;
  /**
   * Has to reject when the code is refused: the form does not look at the resolved value.
   */
  send(code: string): Promise<unknown>;
}

/** Asks for a code of the authenticator app or a recovery code, until the server takes one. */
export function CodeForm({ label, danger, autoFocus, onCancel, send }: Props) {
  const [code, setCode] = useState('');
  const { busy, error, run } = useAction();
  const submit = () =>
    run(async () => {
      // The button is merely disabled for an empty code, and the keyboard's submit key comes here
      // directly, so the full check belongs here.
      const refusal = codigo2FAError(code);
      if (refusal) throw new Error(refusal);
      await send(normalizarCodigo2FA(code));
    }, 'Código incorreto ou já usado.');
  return (
    <View style={{ gap: 12 }}>
      <CampoCodigo value={code} onChange={setCode} onSubmit={submit} autoFocus={autoFocus} />
      <Outcome error={error} />
      <View style={{ flexDirection: 'row', gap: 10 }}>
        <Botao label="Cancelar" disabled={busy} onPress={onCancel} />
        <Botao
          label={label}
          primary={!danger}
          danger={danger}
          busy={busy}
          disabled={!normalizarCodigo2FA(code)}
          flex
          onPress={submit}
        />
      </View>
    </View>
  );
}
