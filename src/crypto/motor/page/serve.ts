/*
 * Answers the app's encoded questions on an engine that may still be loading. Each question is
 * decoded, run on the engine with its number, and its result or failure is posted under the
 * question's own id, so answers may come in another order than the questions. `abrir` must have
 * been answered before other calls name that engine.
 */
import { ErroDaCifra } from '../erro';
import type { LigacoesDaCifra } from '../motor';
import { type Ask, answering, erroDaCifra } from '../operations';
import { decode, encode, type Question, STARTED } from './messages';

const failure = (error: unknown): ErroDaCifra =>
  ErroDaCifra.is(error) ? error : new ErroDaCifra('Cifra', { mensagem: String(error) });

/** The page's side of the bridge: gives the function that takes the app's questions, and answers each of them once. */
export function serve(loading: Promise<LigacoesDaCifra>, post: (answer: string) => void): (question: string) => void {
  const motors = new Map<number, Ask>();

  async function run({ motor, name, values }: Question): Promise<unknown> {
    if (name === 'abrir') {
      const [usuario, aparelho, pasta, senha] = values as [string, string, string | null, string | null];
      const { MotorDaCifra } = await loading;
      motors.set(motor, answering(await MotorDaCifra.abrir(usuario, aparelho, pasta ?? undefined, senha ?? undefined)));
      return;
    }
    const ask = motors.get(motor)!;
    // `ask` is already in hand, so the closing call itself still runs.
    if (name === 'fechar') motors.delete(motor);
    return ask(name, values);
  }

  const answer = (id: number, work: Promise<unknown>) =>
    work.then(
      (result) => post(encode({ id, result })),
      (error) => post(encode({ id, erro: erroDaCifra.write(failure(error)) })),
    );

  // A failed load is reported as a `Cofre` error, under the id `STARTED`.
  const version = loading.then(
    (engine) => engine.versaoDoMotor(),
    (error) => Promise.reject(new ErroDaCifra('Cofre', { mensagem: String(error) })),
  );
  answer(STARTED, version);
  return (text) => {
    const question = decode<Question>(text);
    answer(question.id, run(question));
  };
}
