import { useState } from 'react';
import { Btn, Field } from '../../../ui/settings/controls';
import { Group, Hint, Note, Row, Toggle } from '../../../ui/settings/rows';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { cleanRules, MAX_RULES, rulesChanged } from '../../settings';
import { Band, Line, type SectionProps, useRunOnce } from './parts';

const orBlank = (rules: string[]): string[] => (rules.length ? rules : ['']);

export function Regras({ app: { session }, room: { id } }: SectionProps) {
  const run = useRun();
  const saving = useRunOnce();
  const { items, version, showOnJoin } = session.channelRules(id);
  const [edited, setEdited] = useState(orBlank(items));
  const isChanged = rulesChanged(edited, items);

  const save = () =>
    saving.run(
      () => session.setRules(id, edited),
      cleanRules(edited).length ? 'Regras salvas: todo mundo aceita de novo' : 'Regras tiradas',
    );
  const flipOnJoin = () =>
    run(
      () => session.setRulesOnJoin(id, !showOnJoin),
      showOnJoin ? 'As regras não aparecem antes de entrar' : 'As regras aparecem antes de entrar',
    );
  return (
    <>
      <Band />
      <Group>
        {edited.map((rule, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a rule is its place
          <Row key={place}>
            <Note>{place + 1}</Note>
            <Field
              multiline
              label={`Regra ${place + 1}`}
              placeholder="Ex.: Sem spam nem divulgação"
              autoCapitalize="sentences"
              maxLength={300}
              value={rule}
              onChangeText={(typed) => setEdited(edited.with(place, typed))}
              style={{ flex: 1, minHeight: 64 }}
            />
            <Btn
              small
              label="Tirar"
              name={`Tirar a regra ${place + 1}`}
              onPress={() => setEdited(orBlank(edited.filter((_, other) => other !== place)))}
            />
          </Row>
        ))}
        <Row column>
          <Line end>
            <Btn
              small
              label="Mais uma regra"
              disabled={edited.length >= MAX_RULES}
              onPress={() => setEdited([...edited, ''])}
            />
            <Btn kind="p" label="Salvar regras" disabled={!isChanged || saving.busy} onPress={save} />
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
        {items.length ? `Versão ${version} em vigor.` : 'Sem regras: ninguém precisa aceitar nada.'} Equipe do canal
        (meio-operador para cima) não precisa aceitar.
      </Hint>
    </>
  );
}
