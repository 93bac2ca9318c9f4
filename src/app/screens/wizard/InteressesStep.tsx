/*
 * Lets the user pick interests in one step of a wizard. Taps change only a local list; "Continuar"
 * hands that list to `onSave`, and a failure appears above the buttons.
 */
import { useState } from 'react';
import { alternarInteresse, INTERESSES, INTERESSES_MAX } from '../../../people/interests';
import { Botao } from '../../../ui/Botao';
import { Outcome } from '../../../ui/Outcome';
import { Pill, Pills } from '../../../ui/Pill';
import { useAction } from '../../../ui/useAction';
import { Acoes } from './Acoes';
import { Titulo } from './Titulo';

interface Props {
  initial: string[];
  onSave(ids: string[]): Promise<unknown>;
  onSkip(): void;
  /**
   * Without it there is no "Voltar" button.
   */
  onBack?(): void;
}

export function InteressesStep({ initial, onSave, onSkip, onBack }: Props) {
  // `initial` counts only at the first render; a later change of the prop doesn't replace what was
  // picked. An empty list disables "Continuar", which leaves "Pular" as the way forward.
  const [chosen, setChosen] = useState(initial);
  const { busy, error, run } = useAction();
  return (
    <>
      <Titulo
        text="O que você curte?"
        sub={`Escolha até ${INTERESSES_MAX}. Usamos para sugerir pessoas e canais para você seguir.`}
      />
      <Pills>
        {INTERESSES.map(({ id, label }) => (
          <Pill
            key={id}
            label={label}
            on={chosen.includes(id)}
            onPress={() => setChosen((now) => alternarInteresse(now, id))}
          />
        ))}
      </Pills>
      <Outcome error={error} />
      <Acoes>
        {onBack && <Botao label="Voltar" disabled={busy} onPress={onBack} />}
        <Botao label="Pular" disabled={busy} onPress={onSkip} />
        <Botao
          label="Continuar"
          primary
          flex
          busy={busy}
          disabled={!chosen.length}
          onPress={() => run(() => onSave(chosen), 'Não deu para salvar.')}
        />
      </Acoes>
    </>
  );
}
