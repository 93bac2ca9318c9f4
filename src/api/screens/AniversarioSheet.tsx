/*
 * Shows the user's birth date, lets them choose who may see the birthday, and lists friends'
 * birthdays. The user's own birthday and the friends' list are two separate answers, so one can be
 * drawn without the other. The date field and the audience switch both save through `salvar`,
 * which reloads the birthday afterwards, so the sheet shows what the server holds and not what was
 * typed. `said` holds the outcome of the latest attempt, and each new one replaces it.
 */
import { useState } from 'react';
import { Text } from 'react-native';
import { birthDateError } from '../../app/age';
import type { SheetProps } from '../../app/context';
import { twoDigits } from '../../base/dates';
import { localpart } from '../../text/nick';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Labelled } from '../../ui/Labelled';
import { ListRow } from '../../ui/ListRow';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { SheetPage } from '../../ui/SheetPage';
import { Field, Segmented } from '../../ui/settings/controls';
import { styles, useStyles } from '../../ui/theme';
import { useAnswer } from '../../ui/useAnswer';
import type { Birthday } from '../account';
import { birthdayFromDate, birthdayWhen, normalizeBirthInput } from '../birthday';
import { contactErrorText } from '../contact';

/**
 * Takes the place of the answer when the birthday request fails, so the audience switch is still
 * drawn, set to `ninguem`.
 */
const UNKNOWN: Birthday = { nascimento: '', visibilidade: 'ninguem' };

const AUDIENCES = [
  { v: 'amigos', label: 'Amigos', name: 'Amigos veem' },
  { v: 'ninguem', label: 'Ninguém', name: 'Ninguém vê' },
] as const;

/** The birth date, which is given once, who sees its day and month, and the friends whose birthdays come next. */
export function AniversarioSheet({ app: { api }, open, onClose }: SheetProps) {
  const s = useStyles(makeStyles);
  const birthday = useAnswer(() => api.birthday().catch(() => UNKNOWN), open);
  // This request has no fallback. The section below is drawn only for an array with entries, so a
  // pending or empty answer leaves it out, heading included.
  const friends = useAnswer(() => api.friendBirthdays(), open);
  const [typed, setTyped] = useState('');
  const [said, setSaid] = useState<{ note?: string; error?: string }>({});
  // Stays undefined until the first answer arrives. That matches neither check in the markup, so
  // neither the saved date nor the input field appears too early.
  const stored = birthday.value?.nascimento;

  // Sends only the fields in `change`: switching the audience does not send the date again, and
  // saving the date leaves the audience out.
  const salvar = async (change: Partial<Birthday>) => {
    setSaid({});
    try {
      await api.setBirthday(change);
      setSaid({ note: 'Salvo.' });
      // The reload is inside the same `try`, so if it rejects, its error text replaces the
      // "Salvo." note.
      await birthday.load();
    } catch (failure) {
      setSaid({ error: contactErrorText(failure) });
    }
  };
  // Normalizes first and validates the result, so the value that was checked is the value that is
  // sent. With an error, no request is made and the typed text stays in the field.
  const guardar = () => {
    const nascimento = normalizeBirthInput(typed);
    const error = birthDateError(nascimento);
    return error ? setSaid({ error }) : salvar({ nascimento });
  };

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
          <Botao label="Guardar data" primary disabled={!typed.trim()} onPress={guardar} />
        </>
      )}
      <Paragraph>
        Só o dia e o mês aparecem para seus amigos, nunca o ano nem a idade. Eles recebem um aviso no dia do seu
        aniversário.
      </Paragraph>
      {birthday.value && (
        <Segmented
          label="Aniversário"
          value={birthday.value.visibilidade}
          options={AUDIENCES}
          onChange={(visibilidade) => salvar({ visibilidade })}
        />
      )}
      <Outcome {...said} />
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
