/*
 * Collects a new poll and sends it to the channel. All the fields live in one form object that
 * starts from the initial text, and every edit passes through change, which also drops the old
 * error and the remembered time of sending. Sending turns the form into the session's input and
 * closes the sheet only on success, so a failure leaves everything typed in place.
 */
import { useRef, useState } from 'react';
import { HOUR } from '../../base/calendar';
import { tooLong, units } from '../../base/strings';
import { closing } from '../../ui/ask';
import { Field } from '../../ui/form/controls';
import { Labelled } from '../../ui/Labelled';
import { Outcome } from '../../ui/Outcome';
import { useAction } from '../../ui/useAction';
import { splitPollText } from '../creation';
import { POLL_MAX_ANSWER, POLL_MAX_ANSWERS, POLL_MAX_QUESTION, POLL_MIN_ANSWERS } from '../polls';
import { Check, Choices, type CreationProps, FormSheet, SendBtn } from './form';
import { TextRows } from './TextRows';

/**
 * Values are in hours, so 168 is 7 × 24. Zero means no deadline, and send then leaves endsAt out
 * altogether.
 */
const DEADLINES = [
  { label: 'Sem prazo', value: 0 },
  { label: '1 hora', value: 1 },
  { label: '1 dia', value: 24 },
  { label: '7 dias', value: 168 },
];

export default function PollSheet({ app: { session }, roomId, initial = '', onClose }: CreationProps) {
  const [form, setForm] = useState(() => ({ ...splitPollText(initial), multiple: false, anonymous: false, hours: 0 }));
  // The untouched form, kept to be compared by identity when the sheet closes. Each edit builds a
  // new object, so typing a letter and deleting it still counts as a change and brings the
  // question. With an initial text this is null, which no form equals, so the question comes even
  // before the first edit.
  const [blank] = useState(initial ? null : form);
  const { question, answers, multiple, anonymous, hours } = form;
  const { busy, error, run, clear } = useAction();
  // A retry keeps the time of the first try and so sends the very same poll, since the first may have arrived.
  const firstTry = useRef<number>(undefined);
  // An edited poll is no longer the one that was tried, so the remembered time must go, or the new
  // poll would count its deadline from the old attempt.
  const change = (fields: Partial<typeof form>) => {
    setForm((before) => ({ ...before, ...fields }));
    firstTry.current = undefined;
    clear();
  };
  const send = async () => {
    // With a deadline of 1 hour, a first try at time T gives endsAt T + HOUR, and a retry ten
    // minutes later gives the same value. The time is stored before the request starts, so it is
    // there however the request ends. It comes from the session's server clock, not straight from
    // the device.
    const now = firstTry.current ?? session.serverNow();
    firstTry.current = now;
    const input = {
      question,
      answers,
      multiple,
      anonymous,
      ...(hours > 0 && { endsAt: now + hours * HOUR }),
    };
    if (await run(() => session.sendPoll(roomId, input), 'Não deu para mandar a enquete.')) onClose();
  };
  return (
    <FormSheet
      icon="poll"
      title="Nova enquete"
      onClose={closing(form !== blank && !busy && 'Descartar esta enquete?', onClose)}
      foot={
        <>
          <Outcome error={error} />
          <SendBtn label="Mandar enquete" busy={busy} onPress={send} />
        </>
      }
    >
      <Labelled label="Pergunta">
        <Field
          label="Pergunta"
          placeholder="O que você quer perguntar?"
          value={question}
          onChangeText={(typed) => change({ question: typed })}
          excess={tooLong(question, POLL_MAX_QUESTION, units)}
          multiline
          autoCapitalize="sentences"
          autoFocus={!question}
          style={{ minHeight: 64 }}
        />
      </Labelled>
      <TextRows
        label={`Opções (${answers.length} de ${POLL_MAX_ANSWERS})`}
        noun="Opção"
        texts={answers}
        onChange={(texts) => change({ answers: texts })}
        least={POLL_MIN_ANSWERS}
        most={POLL_MAX_ANSWERS}
        maxLength={POLL_MAX_ANSWER}
      />
      <Check
        label="Várias escolhas"
        hint="Cada pessoa pode marcar mais de uma opção."
        on={multiple}
        onPress={() => change({ multiple: !multiple })}
      />
      <Check
        label="Voto anônimo"
        hint="Ninguém vê quem votou em quê no Vorla; o voto continua ligado à sua conta para quem lê os eventos do Matrix."
        on={anonymous}
        onPress={() => change({ anonymous: !anonymous })}
      />
      <Choices
        label="Prazo: a enquete fecha sozinha"
        options={DEADLINES}
        value={hours}
        onChange={(value) => change({ hours: value })}
      />
    </FormSheet>
  );
}
