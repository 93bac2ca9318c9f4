/*
 * Edits the modes of a channel: simple on and off flags, secrecy, encryption, password, people
 * limit and slow mode. Most of them read the session's mode flags and write through useMode, whose
 * result tells whether a field may be cleared. Secrecy is the exception in reading, since it asks
 * whether the channel is listed and keeps the answer locally. Encryption is the exception in
 * writing, as it needs a second press to confirm.
 */
import { useState } from 'react';
import { counted } from '../../../base/strings';
import { channelEncryptError } from '../../../text/chatTexts';
import { Failed } from '../../../ui/Failed';
import { Btn } from '../../../ui/form/controls';
import { Group, Head, Hint, Row, Toggle } from '../../../ui/form/rows';
import { FieldLine, Line } from '../../../ui/settings/parts';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { useAnswer } from '../../../ui/useAnswer';
import { limitPeople, slowSeconds } from '../../settings';
import { ModeToggle, type SectionProps, useMode } from './parts';

export function Modos(section: SectionProps) {
  // Zero stands for no limit and for slow mode being off, here and in the fields that receive
  // these values as now.
  const { limit, slow } = section.app.session.modeFlags(section.room.id);
  return (
    <>
      <Head>Quem fala e quem entra</Head>
      <Group>
        <ModeToggle {...section} mode="m" title="Moderado" hint="Só quem tem voz ou cargo fala. (+m)" />
        <ModeToggle {...section} mode="t" title="Tópico protegido" hint="Só operador ou acima muda o tópico. (+t)" />
        <ModeToggle {...section} mode="i" title="Só convite" hint="Só entra quem for convidado. (+i)" />
        <ModeToggle {...section} mode="c" title="Sem cores" hint="Recusa mensagens com cores. (+c)" />
        <Secret {...section} />
        <Encryption {...section} />
      </Group>
      <Head>Senha, limite e modo lento</Head>
      <Group>
        <Password {...section} />
        <Row
          column
          title="Limite de pessoas (+l)"
          hint={limit > 0 ? `Até ${counted(limit, 'pessoa')}.` : 'Sem limite.'}
        >
          <Amount {...section} mode="l" now={limit} />
        </Row>
        <Row
          column
          title="Modo lento (+W)"
          hint={
            slow > 0
              ? `Cada pessoa espera ${slow}s entre mensagens. Meio-operador (%) para cima não espera.`
              : 'Desligado: cada pessoa manda quando quiser.'
          }
        >
          <Amount {...section} mode="W" now={slow} />
        </Row>
      </Group>
      <Hint>Os modos valem no servidor: quem entra por outro aplicativo (IRC, outro cliente Matrix) também segue.</Hint>
    </>
  );
}

/** The room directory is not part of the room's state, so no sync tells of changes: it is asked once. */
function Secret(section: SectionProps) {
  const changeMode = useMode(section);
  // The answer is the reverse of the mode: a listed channel is one without +s. It is undefined
  // until it arrives, and nothing is drawn then, because a switch would show a state not yet
  // known. The error is checked first so that a failed question offers a retry instead of an empty
  // space.
  const { value: listed, error, load, change } = useAnswer(() => section.app.session.isListed(section.room.id));
  if (error) return <Failed text={`Modo secreto: ${error}`} onRetry={load} />;
  if (listed === undefined) return null;
  // With listed true, a press sends +s, and after success listed becomes false, which shows the
  // switch as on. If the mode change fails, the local answer keeps its value and so does the
  // switch.
  const flip = async () => {
    if (await changeMode(listed ? '+' : '-', 's', listed ? 'Canal secreto' : 'Canal aparece em Descobrir'))
      change(() => !listed);
  };
  return <Toggle title="Secreto" hint="Não aparece em Descobrir nem no /list. (+s)" on={!listed} onChange={flip} />;
}

/**
 * The switch does not encrypt anything. It opens or closes a confirmation row, and only the button
 * in that row makes the change, which cannot be undone. Once the channel is encrypted, the switch
 * stays on and disabled.
 */
function Encryption({ app: { session }, room: { id, encrypted, joined } }: SectionProps) {
  const run = useRun();
  const [asks, setAsks] = useState(false);
  // Computed on each render from the invite flag and the number of people, so it can appear or
  // vanish while the screen is open. When present, it replaces the hint and disables the switch.
  const refusal = channelEncryptError({ inviteOnly: session.modeFlags(id).i, members: session.peopleIn(id, joined) });
  // Wanting to encrypt is not enough: if the channel becomes encrypted or a refusal appears while
  // the question is open, the confirmation row goes away although asks is still true.
  const isAsking = asks && !encrypted && !refusal;
  const encrypt = async () => {
    await run(() => session.enableEncryption(id), 'Canal cifrado');
    setAsks(false);
  };
  return (
    <>
      <Toggle
        title="Cifrado de ponta a ponta"
        hint={
          encrypted
            ? 'Ligado. Até 50 pessoas; nem a plataforma lê as mensagens. Não tem volta.'
            : (refusal ??
              'Só quem está no canal lê (até 50 pessoas). Quem entrar depois não lê o que veio antes. Não tem volta.')
        }
        on={encrypted || isAsking}
        disabled={encrypted || !!refusal}
        onChange={() => setAsks(!asks)}
      />
      {isAsking && (
        <Row
          column
          hint="O Matrix não deixa tirar a criptografia depois. Agentes, apps e webhooks ainda não leem canal cifrado."
        >
          <Line end>
            <Btn label="Cancelar" onPress={() => setAsks(false)} />
            <Btn kind="p" label="Cifrar canal" onPress={encrypt} />
          </Line>
        </Row>
      )}
    </>
  );
}

/**
 * The password is sent exactly as typed, without trimming, so spaces count as part of it. The
 * field is cleared only when the change succeeded. Removing the password sends no argument.
 */
function Password(section: SectionProps) {
  const changeMode = useMode(section);
  const [typed, setTyped] = useState('');
  const { k } = section.app.session.modeFlags(section.room.id);
  return (
    <Row
      column
      title="Senha (+k)"
      hint={
        k ? 'Ligada. Para entrar: /join #canal senha.' : 'Desligada. Quem tiver a senha entra com /join #canal senha.'
      }
    >
      <FieldLine
        secureTextEntry
        autoComplete="new-password"
        label="Senha do canal"
        placeholder={k ? 'nova senha' : 'senha'}
        value={typed}
        onChangeText={setTyped}
        button="Definir"
        ready={!!typed}
        onUse={() => changeMode('+', 'k', 'Senha definida', typed).then((ok) => ok && setTyped(''))}
      >
        {k && <Btn label="Tirar" onPress={() => changeMode('-', 'k', 'Senha tirada')} />}
      </FieldLine>
    </Row>
  );
}

/**
 * Keyed by mode letter. Each read turns the typed text into a number, or into null when the text
 * cannot be used, and so decides which amounts the mode accepts.
 */
const AMOUNTS = {
  l: {
    label: 'Limite de pessoas',
    placeholder: 'ex.: 50',
    read: limitPeople,
    set: 'Limite definido',
    gone: 'Limite tirado',
  },
  W: {
    label: 'Segundos entre mensagens',
    placeholder: 'segundos',
    read: slowSeconds,
    set: 'Modo lento ligado',
    gone: 'Modo lento desligado',
  },
};

function Amount({ mode, now, ...section }: SectionProps & { mode: keyof typeof AMOUNTS; now: number }) {
  const changeMode = useMode(section);
  // Filled from the current amount at mount only: 50 starts as "50", and 0 starts as an empty
  // field. A later change made elsewhere shows in the row's hint but does not replace the text
  // here.
  const [typed, setTyped] = useState(now > 0 ? String(now) : '');
  const { label, placeholder, read, set, gone } = AMOUNTS[mode];
  // Null keeps the button off, so the string "null" is not sent as an argument. What goes out is
  // the parsed number, not the raw text. Removing the mode sends no amount and empties the field
  // after success.
  const amount = read(typed);
  return (
    <FieldLine
      label={label}
      placeholder={placeholder}
      inputMode="numeric"
      value={typed}
      onChangeText={setTyped}
      button="Definir"
      ready={amount !== null}
      onUse={() => changeMode('+', mode, set, String(amount))}
    >
      {now > 0 && <Btn label="Tirar" onPress={() => changeMode('-', mode, gone).then((ok) => ok && setTyped(''))} />}
    </FieldLine>
  );
}
