/*
 * Renders the settings of a quiz as controlled inputs: each shows a value from `config` and
 * reports a change as a partial with just that one field. A control shows its new value only once
 * the parent passes an updated `config` back. Three small builders, `of`, `numbers` and `flag`,
 * turn a field's name into the props of its control. The only local state is the text last typed
 * as a theme, because a free theme and a listed one share the field `tema`.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { ZembarooConfig } from '../../../api/apps';
import { Field } from '../../../ui/form/controls';
import { Group, Note, Toggle } from '../../../ui/form/rows';
import { choicesWith, ZEMBAROO_NIVEIS, ZEMBAROO_THEME_MAX, ZEMBAROO_THEMES } from '../../zembaroo';
import { type Choice, Choices } from '../form';

interface Props {
  config: ZembarooConfig;
  disabled: boolean;
  onChange(fields: Partial<ZembarooConfig>): void;
}

/**
 * Typed as plain strings, since `tema` can also hold a text that is no theme's id.
 */
const THEMES = ZEMBAROO_THEMES.map(({ id, label }): Choice<string> => ({ value: id, label }));

/**
 * The hint is read out with each label here, while on screen only the chosen level's hint is
 * shown, below the choices.
 */
const LEVELS = ZEMBAROO_NIVEIS.map(({ id, label, hint }) => ({ value: id, label, a11y: `${label}: ${hint}` }));

const MODES = [
  { value: 'texto', label: 'Texto', a11y: 'Texto: vale a primeira resposta certa escrita' },
  { value: 'marcacao', label: 'Opções A–E', a11y: 'Opções de A a E numa enquete: vale a primeira escolha' },
] as const;

const STARTERS = [
  { value: 'cargo', label: 'Quem cuida do canal' },
  { value: 'todos', label: 'Todos' },
] as const;

/** The rows of switches bring their own margins. */
const EDGE_TO_EDGE = { marginHorizontal: -16 };

/** The controls of a quiz's configuration. */
export function ConfigFields({ config, disabled, onChange }: Props) {
  // "brasil" may be on its way to "brasileirão": what is being typed is not taken for a theme's id.
  const [typed, setTyped] = useState<string>();
  const isListed = THEMES.some(({ value }) => value === config.tema);
  const of = <F extends keyof ZembarooConfig>(field: F) => ({
    value: config[field],
    disabled,
    onChange: (value: ZembarooConfig[F]) => onChange({ [field]: value }),
  });
  // `unit` follows the number on screen and `said` in the spoken label: for `segundos`, 30 becomes
  // "30 s" and "30 segundos". The configured number goes to `choicesWith` too, as it need not be
  // one of the usual ones.
  const numbers = (field: 'perguntas' | 'segundos' | 'pausa', usual: number[], unit: string, said: string) => ({
    ...of(field),
    options: choicesWith(usual, config[field]).map((n) => ({ value: n, label: `${n}${unit}`, a11y: `${n} ${said}` })),
  });
  // Takes no value from the switch but negates the one in `config`, so it depends on `config`
  // being current.
  const flag = (field: 'so_texto' | 'voz_automatica') => ({
    on: config[field],
    disabled,
    onChange: () => onChange({ [field]: !config[field] }),
  });

  return (
    <>
      <Choices label="Tema" options={THEMES} {...of('tema')}>
        <Field
          label="Outro tema"
          placeholder="Ou escreva outro tema"
          maxLength={ZEMBAROO_THEME_MAX}
          readOnly={disabled}
          value={isListed && typed !== config.tema ? '' : config.tema}
          onChangeText={(text) => {
            setTyped(text);
            // An emptied field falls back to the first theme, so it doesn't send an empty `tema`.
            // `typed` is then '' and differs from that theme's id, so the field stays blank
            // instead of showing the id.
            onChange({ tema: text || ZEMBAROO_THEMES[0].id });
          }}
        />
      </Choices>
      <Choices label="Perguntas por jogo" {...numbers('perguntas', [5, 10, 15, 20], '', 'perguntas')} />
      <Choices label="Tempo por pergunta" {...numbers('segundos', [10, 20, 30, 45, 60], ' s', 'segundos')} />
      <Choices label="Pausa entre rodadas" {...numbers('pausa', [5, 8, 10, 20], ' s', 'segundos de pausa')} />
      <Choices label="Modo de pergunta" options={MODES} {...of('modo')}>
        <Note>
          {config.modo === 'texto'
            ? 'A pergunta vai como mensagem, sem opções: os três primeiros a escrever a resposta certa pontuam.'
            : 'A pergunta vai como enquete com opções de A a E: vale a primeira escolha.'}
        </Note>
      </Choices>
      <Choices label="Nível" options={LEVELS} {...of('nivel')}>
        {ZEMBAROO_NIVEIS.map(({ id, hint }) => id === config.nivel && <Note key={id}>{hint}.</Note>)}
      </Choices>
      <Choices label="Quem inicia o jogo" options={STARTERS} {...of('quem_inicia')} />
      <View style={EDGE_TO_EDGE}>
        <Group>
          <Toggle
            title="Só texto"
            hint="Sem enquete nem cartão: perguntas, resultados e ranking em mensagens de texto."
            {...flag('so_texto')}
          />
          <Toggle
            title="Voz automática"
            hint="Em canal moderado, quem entra recebe voz (o Zembaroo precisa ser operador)."
            {...flag('voz_automatica')}
          />
        </Group>
      </View>
    </>
  );
}
