/*
 * Finds out the account's age in one of two ways. If no age was handed in, it first asks the
 * server; the answer goes up through `onAge` and comes back as `age`. A verifier of kind
 * 'redirect' sends the user to a partner's page, and Continue then asks the server for the result;
 * otherwise the user types a birth date, which Continue declares. Both ways end in `settle`, which
 * stores the answer and moves on with its band. If the server doesn't answer, the date form still
 * opens and the step can be postponed.
 */
import { type ComponentRef, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Linking, Pressable, Text, type TextInput, View } from 'react-native';
import type { ProductApi } from '../../../api/ProductApi';
import { Botao } from '../../../ui/Botao';
import { Field } from '../../../ui/form/controls';
import { Outcome } from '../../../ui/Outcome';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { Waiting } from '../../../ui/Waiting';
import { type AgeBand, type AgeInfo, bandFor, bandLabel, birthDateError, birthDateOf } from '../../age';
import { askAge } from '../../services/askAge';
import { Acoes } from './Acoes';
import { AgeNotice } from './AgeNotice';
import { Titulo } from './Titulo';

/**
 * Kept as typed text, not numbers, so that half-filled and empty fields can be held too. The
 * parent owns it, so the date survives leaving this step and coming back.
 */
type Born = Record<'day' | 'month' | 'year', string>;

interface Props {
  api: ProductApi;
  /**
   * Undefined until the server has answered; Continue stays disabled until then or until the
   * question fails.
   */
  age?: AgeInfo;
  onAge(age: AgeInfo): void;
  born: Born;
  onBorn(born: Born): void;
  backLabel: string;
  onBack(): void;
  onNext(band: AgeBand): void;
  /** Goes on without an age, while the server is away. */
  onLater(): void;
}

/** Asks for the birth date, or sends the user to the partner who confirms the age. */
export function IdadeStep({ api, age, onAge, born, onBorn, backLabel, onBack, onNext, onLater }: Props) {
  const s = useStyles(makeStyles);
  const { busy, error, run, clear } = useAction();
  // The question to the server failed. It matters only while `age` is missing: a later successful
  // declaration sets `age` and hides the offline text and the postpone link.
  const [failed, setFailed] = useState(false);
  // Set by the first press of Continue, so that a date still being typed isn't reported as wrong.
  const [tried, setTried] = useState(false);
  // False while `age` is unknown, so an unanswered question leads to the date form and not to the
  // partner.
  const partner = age?.verifier?.kind === 'redirect';
  const date = birthDateOf(born);
  const dateError = birthDateError(date);

  // Sees the current `age` and `onAge` without being a dependency of the effect, so a new callback
  // from the parent doesn't ask the server again. An age that is already there wins over a late
  // answer.
  const known = useEffectEvent((answer: AgeInfo) => age ?? onAge(answer));
  useEffect(() => {
    let gone = false;
    if (!age)
      askAge(api, 6000).then(
        (answer) => gone || known(answer),
        () => gone || setFailed(true),
      );
    // Marks the pending answer as stale when the step goes away or `api` or `age` changes, so it
    // can't set state afterwards.
    return () => {
      gone = true;
    };
  }, [api, age]);

  // Shared end of both ways. The answer is stored before the check, so the parent has the newest
  // one even when the throw keeps the user here. Only the partner way stops on 'unknown', since
  // there it means that no confirmation has come in yet.
  const settle = (answer: AgeInfo) => {
    onAge(answer);
    if (partner && answer.band === 'unknown')
      throw new Error('A verificação ainda não chegou. Termine no parceiro e toque em Continuar.');
    onNext(answer.band);
  };
  const next = () => {
    if (partner) return run(async () => settle(await api.myAge()), 'Não deu para conferir agora.');
    setTried(true);
    // With a bad date nothing is sent: `clear` removes the error of an earlier attempt, and
    // `tried` now lets the date's own error show.
    return dateError ? clear() : run(async () => settle(await api.declareAge(date)), 'Não deu para enviar agora.');
  };
  const openPartner = () =>
    run(async () => {
      // Prefers the address from this new request. `||` and not `??`, so an empty one also falls
      // back to the address that came with `age`.
      const url = (await api.startAgeVerification()).url || age?.verifier?.url;
      if (!url) throw new Error('O parceiro de verificação não mandou o endereço.');
      await Linking.openURL(url);
    }, 'Não deu para abrir o parceiro.');

  return (
    <>
      {partner ? (
        <Titulo
          text="Confirme sua idade"
          sub="A confirmação é feita pelo parceiro de verificação. Abra o parceiro, siga os passos e volte aqui para continuar."
        />
      ) : (
        <Titulo
          text="Quando você nasceu?"
          sub="Usamos a data para saber sua faixa de idade e avisar seus amigos no seu aniversário (eles veem só dia e mês, e você pode desligar)."
        />
      )}
      {!age && !failed && <Waiting />}
      {partner && (
        <Botao
          label="Confirmar com o parceiro"
          name="Confirmar idade com o parceiro"
          icon="shield"
          disabled={busy}
          onPress={openPartner}
        />
      )}
      {!partner && (age || failed) && (
        <>
          <DateFields born={born} onBorn={onBorn} onSubmit={next} />
          {dateError ? (
            <Outcome error={tried ? dateError : ''} />
          ) : (
            <Text style={s.text}>
              Sua faixa: <Text style={s.band}>{bandLabel(bandFor(date) ?? undefined)}</Text>
            </Text>
          )}
        </>
      )}
      {failed && !age && (
        <Text style={s.text}>Sem conexão com o servidor agora. Você pode informar a idade depois.</Text>
      )}
      <AgeNotice kind={age?.verifier?.kind} />
      <Outcome error={error} />
      <Acoes>
        <Botao label={backLabel} disabled={busy} onPress={onBack} />
        <Botao label="Continuar" primary flex busy={busy} disabled={!age && !failed} onPress={next} />
      </Acoes>
      {failed && !age && (
        <Pressable role="button" style={s.later} onPress={onLater}>
          <Text style={s.link}>Fazer depois</Text>
        </Pressable>
      )}
    </>
  );
}

/**
 * The order decides where the focus goes next. `length` is both the digit limit and the share of
 * the width: at 2, 2 and 4 the year gets half of the row, gaps aside.
 */
const FIELDS = [
  { key: 'day', label: 'Dia', placeholder: 'DD', length: 2 },
  { key: 'month', label: 'Mês', placeholder: 'MM', length: 2 },
  { key: 'year', label: 'Ano', placeholder: 'AAAA', length: 4 },
] as const;

/** Three fields for one date. A full one passes the focus on to the next. */
function DateFields({ born, onBorn, onSubmit }: { born: Born; onBorn(born: Born): void; onSubmit(): void }) {
  // The fields hold no state of their own: each change hands the parent a whole new `Born`, with
  // one key replaced.
  const s = useStyles(makeStyles);
  const inputs = useRef<(ComponentRef<typeof TextInput> | null)[]>([]);
  return (
    <View role="group" aria-label="Data de nascimento" style={s.date}>
      {FIELDS.map(({ key, label, placeholder, length }, place) => (
        <View key={key} style={[s.part, { flexGrow: length }]}>
          <Text style={s.label}>{label}</Text>
          <Field
            label={`${label} do nascimento`}
            placeholder={placeholder}
            ref={(input) => {
              // Stored by position, so a field can reach its neighbour as `place + 1`; React
              // passes null here on unmount.
              inputs.current[place] = input;
            }}
            style={s.field}
            inputMode="numeric"
            maxLength={length}
            value={born[key]}
            onChangeText={(typed) => {
              // `inputMode` only suggests a keyboard, so pasted or typed letters and signs are
              // removed here: "1a" becomes "1".
              const digits = typed.replace(/\D/g, '');
              onBorn({ ...born, [key]: digits });
              // In the day field "1" stays and "12" moves on to the month. For the year, `place +
              // 1` is 3, where there is no input, so `?.` does nothing.
              if (digits.length === length) inputs.current[place + 1]?.focus();
            }}
            onSubmitEditing={key === 'year' ? onSubmit : () => inputs.current[place + 1]?.focus()}
          />
        </View>
      ))}
    </View>
  );
}

/**
 * `part` has a zero `flexBasis`, so that the widths follow `flexGrow` alone and not the content;
 * `minWidth: 0` lets a field shrink with its column.
 */
const makeStyles = styles((t) => ({
  text: { fontFamily: t.font, fontSize: 14.5, lineHeight: 21, color: t.fg },
  band: { fontWeight: '700' },
  date: { flexDirection: 'row', gap: 10 },
  part: { flexBasis: 0, flexShrink: 1, gap: 6 },
  label: { fontFamily: t.font, fontSize: 13.5, fontWeight: '600', color: t.fg },
  field: { minHeight: 48, minWidth: 0, fontSize: 17, textAlign: 'center' },
  later: { alignItems: 'center', justifyContent: 'center', minHeight: 44 },
  link: { fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.prt },
}));
