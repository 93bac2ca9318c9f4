/*
 * Offers preset times and a field for a typed one, and sends both through `pick`. That checks the
 * time against the server's clock and hands it to the caller's `onPick`. `useAction` holds the
 * busy state and the error for both ways, so a refused time and a failed `onPick` appear in the
 * same place.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { ChatSession } from '../../session/ChatSession';
import { Botao } from '../../ui/Botao';
import { Framed } from '../../ui/Framed';
import { Field } from '../../ui/form/controls';
import { Toggle } from '../../ui/form/rows';
import { Labelled } from '../../ui/Labelled';
import { MenuRow } from '../../ui/MenuRow';
import { Outcome } from '../../ui/Outcome';
import { styles, useStyles } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { type AgendaItem, agendaError, agendaPresets, agendaWhenLabel, parseAgendaWhen } from '../agenda';

interface Props {
  session: ChatSession;
  /** Decides the limits of the time (`agendaError`). */
  tipo: AgendaItem['kind'];
  /** The button beside a typed time. */
  confirmar: string;
  /**
   * `repeat` stays false unless `repetir` offered the toggle and the user switched it on. A
   * rejection keeps the list usable and becomes its error.
   */
  onPick(at: number, repeat: boolean): Promise<unknown>;
  onBack?(): void;
  /** Offers to repeat it every month. */
  repetir?: boolean;
}

/** Asks for a time: one of a few presets, or a typed one. */
export function QuandoLista({ session, tipo, confirmar, onPick, onBack, repetir }: Props) {
  const s = useStyles(makeStyles);
  const [typed, setTyped] = useState('');
  const [repeat, setRepeat] = useState(false);
  const { busy, error, run, clear } = useAction();
  // The time of this render, for the presets and their labels. The checks below read the clock
  // again.
  const now = session.serverNow();

  // A typed text that can't be read arrives as null. `agendaError` has to report a problem for it,
  // as `at!` further down relies on that.
  const pick = (at: number | null) =>
    run(async () => {
      // Judged at the moment of the press: a preset worked out when the list was drawn may have
      // come too close since.
      const problem = agendaError(at, session.serverNow(), tipo);
      if (problem) throw new Error(problem);
      await onPick(at!, repeat);
    }, 'Não deu certo. Tente de novo.');
  // The keyboard's submit key leads here even when the field is empty, since only the button is
  // disabled then.
  const pickTyped = () => pick(parseAgendaWhen(typed, session.serverNow()));

  return (
    <View style={s.list}>
      <Framed>
        {onBack && <MenuRow icon="back" label="Voltar" onPress={onBack} right={<View />} />}
        {repetir && (
          <Toggle
            title="Repetir todo mês"
            hint="No mesmo dia e hora, até você cancelar na lista."
            on={repeat}
            onChange={() => setRepeat(!repeat)}
          />
        )}
        {agendaPresets(now).map(({ id, label, at }) => (
          <MenuRow key={id} icon="clock" label={label} detail={agendaWhenLabel(at, now)} onPress={() => pick(at)} />
        ))}
      </Framed>
      <Labelled label="Outra data">
        <View style={s.line}>
          <Field
            label="Outra data e hora"
            placeholder="18h30, amanhã 9h ou 20/12 14:30"
            value={typed}
            onChangeText={(text) => {
              // An error about the former text would be misleading beside a new one.
              setTyped(text);
              clear();
            }}
            onSubmitEditing={pickTyped}
            style={s.field}
          />
          <Botao label={confirmar} primary busy={busy} disabled={!typed.trim()} onPress={pickTyped} />
        </View>
      </Labelled>
      <Outcome error={error} />
    </View>
  );
}

const makeStyles = styles(() => ({
  list: { gap: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  field: { flex: 1, minWidth: 0 },
}));
