/*
 * Edits the rules of a channel as a local draft and saves them together, next to a switch that
 * decides if they are shown before joining. The draft starts from the session's rules and stays
 * apart from them until saved. When the session's rules change meanwhile, the render compares them
 * with the last ones seen and with the ones just sent, and then keeps, merges or rebuilds the
 * rows. The switch is written at once, but is disabled while the draft differs from the stored
 * rules or there are none.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { tooLong, units } from '../../../base/strings';
import { Btn, Field } from '../../../ui/form/controls';
import { Group, Hint, Note, Row, Toggle } from '../../../ui/form/rows';
import { Band, Line, useRunOnce } from '../../../ui/settings/parts';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { cleanRules, MAX_RULES, mergeRules, rulesChanged } from '../../settings';
import { WELCOME_RULE_MAX } from '../../welcome';
import type { SectionProps } from './parts';

/**
 * Counts for the whole module and is never reset, so rows built later by a merge or a rebuild
 * cannot get the key of an earlier one.
 */
let rowsMade = 0;
/**
 * Rows have stable React keys. With the index as key, the next row's "Tirar" would be the same button, and a double tap
 * would remove two rules.
 */
const newRow = (rule = '') => ({ key: rowsMade++, rule });
const excessOf = (rule: string) => tooLong(rule, WELCOME_RULE_MAX, units);
/**
 * Keeps at least one field on the page: removing the last row leaves a blank one.
 */
const orBlank = (rows: ReturnType<typeof newRow>[]) => (rows.length ? rows : [newRow()]);
const rowsOf = (rules: readonly string[]) => orBlank(rules.map((rule) => newRow(rule)));

export function Regras({ app: { session }, room: { id } }: SectionProps) {
  const run = useRun();
  const saving = useRunOnce();
  const { items, version, showOnJoin } = session.channelRules(id);
  // The function runs only at the first render. Later changes of `items` reach the rows through
  // the comparison below.
  const [rows, setRows] = useState(() => rowsOf(items));
  const [known, setKnown] = useState(items);
  const [sent, setSent] = useState<string[]>();
  const edited = rows.map(({ rule }) => rule);
  // State is set during the render, so React renders again before showing anything. `setKnown`
  // ends the repetition, provided `channelRules` returns the same array while nothing changes. An
  // untouched draft is replaced by the new rules; an edited one is merged, with `known` as the
  // common starting point.
  if (items !== known) {
    setKnown(items);
    // The own change is here already. Another operator's has to show too, or saving would undo it.
    if (sent && !rulesChanged(items, sent)) setSent(undefined);
    else if (rulesChanged(items, known))
      setRows(rulesChanged(edited, known) ? orBlank(mergeRules(rows, known, items, newRow)) : rowsOf(items));
  }
  const isChanged = rulesChanged(edited, items);

  const save = () => {
    // Remembered in the cleaned form and before the write starts, so that the change is recognised
    // as the own one whenever it arrives.
    setSent(cleanRules(edited));
    saving.run(
      () => session.setRules(id, edited),
      cleanRules(edited).length ? 'Regras salvas: todo mundo aceita de novo' : 'Regras tiradas',
    );
  };
  // Both texts tell the state after the flip: with `showOnJoin` true the write sends false, and
  // the message says that the rules do not appear.
  const flipOnJoin = () =>
    run(
      () => session.setRulesOnJoin(id, !showOnJoin),
      showOnJoin ? 'As regras não aparecem antes de entrar' : 'As regras aparecem antes de entrar',
    );
  return (
    <>
      <Band />
      <Group>
        {rows.map(({ key, rule }, place) => (
          <Row key={key}>
            <View style={{ minWidth: 16 }}>
              <Note>{place + 1}</Note>
            </View>
            <View style={{ flex: 1, gap: 6 }}>
              <Field
                multiline
                label={`Regra ${place + 1}`}
                placeholder="Ex.: Sem spam nem divulgação"
                autoCapitalize="sentences"
                excess={excessOf(rule)}
                value={rule}
                onChangeText={(typed) => setRows(rows.with(place, { key, rule: typed }))}
                style={{ minHeight: 64 }}
              />
            </View>
            <Btn
              small
              label="Tirar"
              name={`Tirar a regra ${place + 1}`}
              onPress={() => setRows(orBlank(rows.filter((row) => row.key !== key)))}
            />
          </Row>
        ))}
        <Row column>
          <Line end>
            <Btn
              small
              label="Mais uma regra"
              disabled={edited.length >= MAX_RULES}
              onPress={() => setRows([...rows, newRow()])}
            />
            <Btn
              kind="p"
              label="Salvar regras"
              disabled={!isChanged || edited.some((rule) => !!excessOf(rule)) || saving.busy}
              onPress={save}
            />
          </Line>
        </Row>
      </Group>
      <Band />
      <Group>
        <Toggle
          title="Mostrar regras ao entrar"
          hint="A pessoa vê as regras no centro da tela e só entra depois de aceitar."
          on={showOnJoin}
          disabled={!items.length || isChanged}
          onChange={flipOnJoin}
        />
      </Group>
      <Hint>
        {items.length
          ? `Versão ${version} em vigor.`
          : version
            ? 'Sem regras: quem chega aceita só as boas-vindas.'
            : 'Sem regras: ninguém precisa aceitar nada.'}{' '}
        Equipe do canal (meio-operador para cima) não precisa aceitar.
      </Hint>
    </>
  );
}
