/*
 * Offers two-step verification and opens the panel, already in its activating state, if the user
 * accepts. Declining, finishing and skipping all call the same `onDone`.
 */
import { useState } from 'react';
import type { SegundoFatorApi } from '../../../api/secondFactor';
import { Botao } from '../../../ui/Botao';
import { SegundoFatorPainel } from '../SegundoFatorPainel';
import { Acoes } from './Acoes';
import { Titulo } from './Titulo';

export function SegurancaStep({ cliente, onDone }: { cliente: SegundoFatorApi; onDone(): void }) {
  // Goes one way: nothing here sets it back, so the panel is left only through `onDone`.
  const [activating, setActivating] = useState(false);
  if (activating) return <SegundoFatorPainel cliente={cliente} iniciarAtivando onDone={onDone} onSkip={onDone} />;
  return (
    <>
      <Titulo
        text="Proteja sua conta"
        sub="A verificação em duas etapas pede um código do seu celular além da senha. Mesmo que alguém descubra a senha, não entra."
      />
      <Acoes>
        <Botao label="Agora não" onPress={onDone} />
        <Botao label="Ativar agora" primary flex onPress={() => setActivating(true)} />
      </Acoes>
    </>
  );
}
