/*
 * Edits one contact, an e-mail or a phone number, by sending a value and then confirming it with a
 * code. The record `c` belongs to the parent; kept here are the typed texts, the countdown and
 * whether a code is awaited. The requests share `send`, which treats notes, errors and waiting
 * times alike, and `onChange` asks the parent for the record again. When its stored or pending
 * value changes, an effect brings the local state into line.
 */
import { useEffect, useState } from 'react';
import { Text, type TextInputProps, View } from 'react-native';
import type { ContactDetails, ContactKind } from '../../api/account';
import type { AppContext } from '../../app/context';
import { Botao } from '../../ui/Botao';
import { Field } from '../../ui/form/controls';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { Tag } from '../../ui/Tag';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { CONTACT_LABEL, contactErrorText, isContactCode, normalizeContactCode, retryAfterSeconds } from '../contact';

/**
 * Starts the countdown after a code was sent; a failed request may set another length through
 * `retryAfterSeconds`.
 */
const RESEND_AFTER_S = 60;

const INPUT: Record<ContactKind, TextInputProps> = {
  email: { inputMode: 'email', autoComplete: 'email', placeholder: 'ana@exemplo.com.br' },
  telefone: { inputMode: 'tel', autoComplete: 'tel', placeholder: '+55 11 91234-5678' },
};

interface Props {
  app: AppContext;
  tipo: ContactKind;
  c: ContactDetails;
  /** Loads the record again, once it has changed or may have. */
  onChange(): void;
}

/** One way to reach the user: what is stored, a new value, and the code that confirms it. */
export function Campo({ app: { api }, tipo, c, onChange }: Props) {
  const s = useStyles(makeStyles);
  const label = CONTACT_LABEL[tipo];
  const stored = c[tipo] ?? '';
  // The field names are built from the kind: 'email' reads `email_pendente` here and
  // `email_verificado` below.
  const pending = c[`${tipo}_pendente`] ?? '';
  const confirmed = c[`${tipo}_verificado`] === true;
  const [typed, setTyped] = useState('');
  const [waiting, setWaiting] = useState(false);
  const [code, setCode] = useState('');
  const [wait, setWait] = useSecondsLeft();
  const { busy, error, run, clear } = useAction();
  const [note, setNote] = useState('');

  // biome-ignore lint/correctness/useExhaustiveDependencies: follows changes of the record only
  useEffect(() => {
    // A pending value goes before the stored one, so the field shows the contact that the awaited
    // code belongs to.
    setTyped(pending || stored);
    // `waiting` in the test below still has the value of this render, not the one set here. After
    // `codeSent` it is already true, so a record that arrives with a pending value counts as no
    // change and the error is kept.
    setWaiting(!!pending);
    // An error stays when the record only confirms what is on the screen.
    if (waiting !== !!pending) clear();
  }, [stored, pending]);

  const value = typed.trim();
  // An empty field asks for removal, provided there is a stored value or an awaited code to
  // remove.
  const removes = !value && (!!stored || waiting);
  // Sending the stored value again is useful only to get a code for it. With 'x' both stored and
  // typed, the button is off if 'x' is confirmed or a code is awaited, and on if neither holds.
  // With nothing stored and nothing typed it is off as well.
  const nothingToSend = !removes && value === stored && (!stored || confirmed || waiting);

  /** Runs a request that resolves to the note to show. */
  const send = (request: () => Promise<string>) =>
    run(async () => {
      setNote('');
      try {
        setNote(await request());
      } catch (failure) {
        // A waiting time taken from the failure replaces the countdown; without one the current
        // countdown runs on, so an error does not open resending early.
        setWait((left) => retryAfterSeconds(failure) || left);
        // Perhaps only the answer was lost, and the code was sent or taken.
        onChange();
        throw new Error(contactErrorText(failure));
      }
    });
  // Shows the code step at once instead of waiting for the record, and empties the code field
  // because a new code is on its way.
  const codeSent = () => {
    setWaiting(true);
    setCode('');
    setWait(RESEND_AFTER_S);
    onChange();
  };
  // Closes the code step after a removal or a confirmation, then has the record loaded again.
  const settled = () => {
    setWaiting(false);
    setCode('');
    onChange();
  };

  const enviar = () =>
    send(async () => {
      // The computed key sends this kind alone, so the other contact is not part of the request.
      // An empty value is what removes the contact.
      await api.setContact({ [tipo]: value });
      if (!value) {
        settled();
        return `${label} removido.`;
      }
      codeSent();
      return 'Mandamos um código de 6 dígitos.';
    });
  const confirm = () =>
    send(async () => {
      await api.confirmContact(tipo, code);
      settled();
      return `${label} confirmado.`;
    });
  // Restarts the countdown but leaves the typed code and the record alone.
  const resend = () =>
    send(async () => {
      await api.resendContact(tipo);
      setWait(RESEND_AFTER_S);
      return 'Mandamos outro código.';
    });

  return (
    <View style={s.field}>
      <View style={s.heading}>
        <Text role="heading" aria-level={3} style={s.label}>
          {label}
        </Text>
        {!!stored && !waiting && (
          <Tag label={confirmed ? 'Confirmado' : 'Não confirmado'} tone={confirmed ? 'ok' : 'accent'} />
        )}
      </View>
      <Field label={label} value={typed} onChangeText={setTyped} autoCorrect={false} {...INPUT[tipo]} />
      <Botao label={removes ? 'Remover' : 'Enviar código'} disabled={busy || nothingToSend} onPress={enviar} />
      {waiting && (
        <>
          <Field
            label={`Código de 6 dígitos do ${label.toLowerCase()}`}
            mono
            value={code}
            onChangeText={(text) => setCode(normalizeContactCode(text))}
            onSubmitEditing={() => isContactCode(code) && confirm()}
            placeholder="000000"
            inputMode="numeric"
            autoComplete="one-time-code"
          />
          <View style={s.buttons}>
            <Botao
              label={wait ? `Reenviar em ${wait} s` : 'Reenviar código'}
              disabled={busy || wait > 0}
              onPress={resend}
            />
            <Botao label="Confirmar" primary flex disabled={busy || !isContactCode(code)} onPress={confirm} />
          </View>
          <Paragraph>
            Digite o código enviado para {value || 'o contato'}. Enquanto isso, o valor antigo continua valendo.
          </Paragraph>
        </>
      )}
      <Outcome error={error} note={note} />
    </View>
  );
}

/** Seconds that run down to 0. */
function useSecondsLeft() {
  const [left, setLeft] = useState(0);
  useEffect(() => {
    // At 0 no timer is set, so the countdown rests until it is given a new number.
    if (!left) return;
    // Each change of `left` first clears the old timer and then starts the next. Setting 60 while
    // 12 are left cancels the pending step to 11, so two countdowns never run side by side.
    const timer = setTimeout(() => setLeft(left - 1), 1000);
    return () => clearTimeout(timer);
  }, [left]);
  return [left, setLeft] as const;
}

const makeStyles = styles((t) => ({
  field: { gap: 10, paddingTop: 6 },
  heading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 12 },
  label: { fontFamily: t.font, fontSize: 16, fontWeight: '700', color: t.fg },
  buttons: { flexDirection: 'row', gap: 10 },
}));
