/*
 * Collects the data of a new channel event in a form sheet and sends it through the session. All
 * inputs live in one form object, and bound and typed give each control its value and its setter,
 * so every edit replaces that object and clears the last error. On sending, create turns the form
 * into the request input, checks the lengths, waits for the session and only then closes the
 * sheet.
 */
import { useState } from 'react';
import { cut, tooLong, units } from '../../../base/strings';
import { closing } from '../../../ui/ask';
import { Field } from '../../../ui/form/controls';
import { Note } from '../../../ui/form/rows';
import { Labelled } from '../../../ui/Labelled';
import { Outcome } from '../../../ui/Outcome';
import { useAction } from '../../../ui/useAction';
import { dayChoices, type EventForm, eventInput } from '../../creation';
import { type Choice, Choices, type CreationProps, FormSheet, SendBtn } from '../form';

/**
 * The title is held to this limit while it is typed and when it is prefilled, so it has no entry
 * in MAX. The texts in MAX can grow past their limits: the field is told the excess, and create
 * refuses to send.
 */
const TITLE_MAX = 120;
const MAX = { link: 500, place: 200, description: 2000 };
type Written = keyof typeof MAX;

/**
 * Takes the form as well as the result of eventInput, where a text may be absent. An absent text
 * counts as empty. The result is falsy when the text fits, which the find in create relies on.
 */
const excessOf = (texts: Partial<Record<Written, string>>, key: Written) => tooLong(texts[key] ?? '', MAX[key], units);

const DURATIONS = [
  { label: 'Sem hora de acabar', value: 0 },
  { label: '30 min', value: 30 },
  { label: '1 h', value: 60 },
  { label: '2 h', value: 120 },
  { label: '3 h', value: 180 },
];

const MODES: Choice<EventForm['mode']>[] = [
  { label: 'Não dizer', value: undefined },
  { label: 'Online', value: 'online' },
  { label: 'Presencial', value: 'presencial' },
];

const BLANK = { day: 0, hour: '20:00', duration: 0, mode: undefined, link: '', place: '', description: '' };

export default function EventSheet({ app: { session }, roomId, initial = '', onClose }: CreationProps) {
  const [form, setForm] = useState<EventForm>({ ...BLANK, title: cut(initial, TITLE_MAX) });
  // Without a prefilled text this is the very object of the first render, so the form differs from
  // it after the first edit, even one that is undone later. With a prefilled text it is null, so
  // closing asks for confirmation from the start.
  const [blank] = useState(initial ? null : form);
  // Days are counted from the opening, so the chosen one stays the same when midnight passes.
  const [opened] = useState(() => session.serverNow());
  const { busy, error, run, clear } = useAction();
  const bound = <K extends keyof EventForm>(key: K) => ({
    value: form[key],
    // The updater form builds on the latest state, so two changes made before the next render are
    // both kept.
    onChange(value: EventForm[K]) {
      setForm((before) => ({ ...before, [key]: value }));
      clear();
    },
  });
  const typed = (key: Written) => ({
    value: form[key],
    excess: excessOf(form, key),
    onChangeText: bound(key).onChange,
  });
  // Runs inside run, so an error thrown here ends up as the message in the foot while the sheet
  // stays open with everything typed.
  const create = async () => {
    const input = eventInput(form, opened);
    if (!input) throw new Error('hora inválida: use 20:00 ou 20h30');
    // Checks what will be sent, not what is in the form. The order is that of MAX: if both the
    // link and the description are too long, the message is about the link.
    const excess = (Object.keys(MAX) as Written[]).map((key) => excessOf(input, key)).find(Boolean);
    if (excess) throw new Error(excess);
    await session.createChannelEvent(roomId, input);
    onClose();
  };
  return (
    <FormSheet
      icon="calendar"
      title="Novo evento"
      onClose={closing(form !== blank && !busy && 'Descartar este evento?', onClose)}
      foot={
        <>
          <Outcome error={error} />
          <SendBtn label="Marcar evento" busy={busy} onPress={() => run(create, 'Não deu para marcar o evento.')} />
        </>
      }
    >
      <Labelled label="Nome">
        <Field
          label="Nome do evento"
          placeholder="Ex.: Noite de jogos"
          autoCapitalize="sentences"
          autoFocus={!form.title}
          maxLength={TITLE_MAX}
          value={form.title}
          onChangeText={bound('title').onChange}
        />
      </Labelled>
      <Choices label="Dia" sideways options={dayChoices(opened)} {...bound('day')} />
      <Labelled label="Hora de começar">
        <Field
          label="Hora de começar"
          placeholder="20:00"
          keyboardType="numbers-and-punctuation"
          maxLength={5}
          value={form.hour}
          onChangeText={bound('hour').onChange}
        />
      </Labelled>
      <Choices label="Duração (opcional)" options={DURATIONS} {...bound('duration')} />
      <Choices label="Onde" options={MODES} {...bound('mode')}>
        {form.mode === 'online' && (
          <Field
            label="Link da chamada"
            placeholder="Link da chamada (https://…)"
            inputMode="url"
            autoCorrect={false}
            {...typed('link')}
          />
        )}
        {form.mode === 'presencial' && (
          <Field
            label="Local"
            placeholder="Local (endereço ou ponto de encontro)"
            autoCapitalize="sentences"
            {...typed('place')}
          />
        )}
      </Choices>
      <Labelled label="Descrição (opcional)">
        <Field
          label="Descrição"
          placeholder="O que vai rolar, o que levar…"
          multiline
          autoCapitalize="sentences"
          {...typed('description')}
        />
      </Labelled>
      <Note>Quem tocar em "Vou" recebe um lembrete 15 minutos antes, na Caixa de entrada.</Note>
    </FormSheet>
  );
}
