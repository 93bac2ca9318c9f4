/*
 * Offers the interests as pills and saves the choice to the account. Taps are kept as a list of
 * wishes and replayed over the session's saved interests, both to draw the pills and to build what
 * is saved. Continue needs at least one chosen pill; skipping saves nothing.
 */
import { alternarInteresse, INTERESSES, INTERESSES_MAX } from '../../../people/interests';
import type { ChatSession } from '../../../session/ChatSession';
import { requireAccount } from '../../../session/rooms/arrival';
import { Botao } from '../../../ui/Botao';
import { Outcome } from '../../../ui/Outcome';
import { Pill, Pills } from '../../../ui/Pill';
import { useAction } from '../../../ui/useAction';
import { useKept } from '../../../ui/useKept';
import { useSession } from '../../../ui/useSession';
import { Acoes } from './Acoes';
import { Titulo } from './Titulo';

interface Props {
  session: ChatSession;
  onBack(): void;
  onNext(): void;
}

export function InteressesStep({ session, onBack, onNext }: Props) {
  // Called for the re-render when the saved interests change; `chosenNow` reads them from the
  // session itself.
  useSession(session, (of) => of.interessesDaConta());
  /**
   * What each tap wanted, in order, and not the result: the saved interests may arrive only with the first sync, or
   * without the answer to their save, and the taps are then replayed on them.
   */
  const [tapped, setTapped] = useKept<{ id: string; on: boolean }[]>(session, 'interests', []);
  // A tap already fulfilled is passed over, since toggling it would undo it: with "a" wanted on, a
  // saved list holding "a" is left alone, and one without it is toggled.
  const chosenNow = () =>
    tapped.reduce(
      (choice, { id, on }) => (choice.includes(id) === on ? choice : alternarInteresse(choice, id)),
      session.interessesDaConta(),
    );
  const chosen = chosenNow();
  const { busy, error, run } = useAction();
  const save = async () => {
    await requireAccount(session);
    // Computed again after the wait, so the taps land on the interests the session holds by now.
    await session.salvarInteresses(chosenNow());
  };
  const next = async () => {
    if (!(await run(save, 'Não deu para salvar.'))) return;
    // Cleared only after a successful save; a failure keeps the taps for the next try.
    setTapped([]);
    onNext();
  };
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
            onPress={() => setTapped([...tapped, { id, on: !chosen.includes(id) }])}
          />
        ))}
      </Pills>
      <Outcome error={error} />
      <Acoes>
        <Botao label="Voltar" disabled={busy} onPress={onBack} />
        <Botao label="Pular" disabled={busy} onPress={onNext} />
        <Botao label="Continuar" primary flex busy={busy} disabled={!chosen.length} onPress={next} />
      </Acoes>
    </>
  );
}
