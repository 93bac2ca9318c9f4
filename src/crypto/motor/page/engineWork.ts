import type { PageWork } from '../../../base/hiddenPage';
import { ErroDaCifra } from '../erro';
import type { LigacoesDaCifra } from '../motor';
import { type Ask, answering, erroDaCifra, type Operation } from '../operations';

/** A remote call. The app numbers the engines that it opens, and `motor` says which of them is meant. */
export interface EngineCall {
  motor: number;
  name: Operation | 'abrir';
  values: unknown[];
}

const failure = (error: unknown): ErroDaCifra =>
  ErroDaCifra.is(error) ? error : new ErroDaCifra('Cifra', { mensagem: String(error) });

/** The hidden page's side of the remote calls: runs them on the engine that the page loads. */
export function engineWork(loading: Promise<LigacoesDaCifra>): PageWork {
  const motors = new Map<number, Ask>();
  return {
    started: loading.then(
      (engine) => engine.versaoDoMotor(),
      (error) => Promise.reject(new ErroDaCifra('Cofre', { mensagem: String(error) })),
    ),
    async run({ motor, name, values }: EngineCall): Promise<unknown> {
      if (name === 'abrir') {
        const [usuario, aparelho, pasta, senha] = values as [string, string, string | null, string | null];
        const { MotorDaCifra } = await loading;
        const opened = await MotorDaCifra.abrir(usuario, aparelho, pasta ?? undefined, senha ?? undefined);
        motors.set(motor, answering(opened));
        return;
      }
      const ask = motors.get(motor)!;
      if (name === 'fechar') motors.delete(motor);
      return ask(name, values);
    },
    write: (error) => erroDaCifra.write(failure(error)),
  };
}
