/*
 * Lets the user store a birth date, choose who sees its day and month, and look at the friends'
 * coming birthdays. The user's own record and the friends' list are loaded as two separate
 * answers. Both edits pass through `salvar`, which checks the change, sends it, loads the own
 * record again and then shows a note. Once the reloaded record carries a date, a line of text
 * takes the place of the input field.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import type { Birthday } from '../../api/account';
import type { SheetProps } from '../../app/context';
import { twoDigits } from '../../base/dates';
import { localpart } from '../../text/nick';
import { Answered } from '../../ui/Answered';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Field, Segmented } from '../../ui/form/controls';
import { Labelled } from '../../ui/Labelled';
import { ListRow } from '../../ui/ListRow';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { birthDateError } from '../age';
import { birthdayFromDate, birthdayWhen, normalizeBirthInput } from '../birthday';
import { contactErrorText } from '../contact';

/**
 * Each `v` is a value of the record's `visibilidade`; `as const` keeps them as literal types
 * instead of plain strings.
 */
const AUDIENCES = [
  { v: 'amigos', label: 'Amigos', name: 'Amigos veem' },
  { v: 'ninguem', label: 'Ninguém', name: 'Ninguém vê' },
] as const;

/** The birth date, which is given once, who sees its day and month, and the friends whose birthdays come next. */
export function AniversarioSheet({ app: { api }, open, onClose }: SheetProps) {
  const s = useStyles(makeStyles);
  const birthday = useAnswer(() => api.birthday(), open);
  const friends = useAnswer(() => api.friendBirthdays(), open);
  const [typed, setTyped] = useState('');
  const { busy, error, run } = useAction(open);
  const [note, setNote] = useState('');
  // Undefined while there is no record, which matches neither branch below, so neither the date
  // nor the form appears before the answer has come.
  const stored = birthday.value?.nascimento;

  // Takes just the fields that change: picking an audience sends no date and skips the date check.
  const salvar = (change: Partial<Birthday>) =>
    run(async () => {
      // Goes first, or a failed save would show its error beside the note of the save before it.
      setNote('');
      const wrong = change.nascimento !== undefined && birthDateError(change.nascimento);
      // Thrown before the request, so a date that the check refuses is not sent.
      if (wrong) throw new Error(wrong);
      // The translation into a contact error text covers this request alone; a failure of the
      // reload below passes through unchanged.
      await api.setBirthday(change).catch((failure) => {
        throw new Error(contactErrorText(failure));
      });
      // Awaited, so that the note appears after the fresh record and not beside the old one.
      await birthday.load();
      setNote('Salvo.');
    });
  // The typed text is normalized before `salvar` sees it, so the check and the request work on the
  // same string.
  const guardar = () => salvar({ nascimento: normalizeBirthInput(typed) });

  return (
    <SheetPage open={open} onClose={onClose} title="Aniversário">
      {stored && <Text style={s.stored}>Data guardada: {birthdayFromDate(stored)}.</Text>}
      {stored === '' && (
        <>
          <Field
            label="Data de nascimento"
            placeholder="AAAA-MM-DD"
            value={typed}
            onChangeText={setTyped}
            onSubmitEditing={guardar}
            keyboardType="numbers-and-punctuation"
            autoComplete="birthdate-full"
          />
          <Botao label="Guardar data" primary disabled={busy || !typed.trim()} onPress={guardar} />
        </>
      )}
      <Paragraph>
        Só o dia e o mês aparecem para seus amigos, nunca o ano nem a idade. Eles recebem um aviso no dia do seu
        aniversário.
      </Paragraph>
      <Answered answer={birthday}>
        {({ visibilidade }) => (
          <Segmented
            label="Aniversário"
            value={visibilidade}
            options={AUDIENCES}
            disabled={busy}
            onChange={(chosen) => salvar({ visibilidade: chosen })}
          />
        )}
      </Answered>
      <Outcome error={error} note={note} />
      {Array.isArray(friends.value) && friends.value.length > 0 && (
        <Labelled label="Próximos aniversários">
          <Framed>
            {friends.value.map(({ user, dia, mes, em_dias }) => (
              <ListRow
                key={user}
                title={localpart(user)}
                right={
                  <Text style={s.when}>
                    {dia}/{twoDigits(mes)} · {birthdayWhen(em_dias)}
                  </Text>
                }
              />
            ))}
          </Framed>
        </Labelled>
      )}
    </SheetPage>
  );
}

const makeStyles = styles((t) => ({
  stored: { fontFamily: t.font, fontSize: 16, fontWeight: '600', color: t.fg },
  when: { fontFamily: t.font, fontSize: 13, color: t.mf },
}));
