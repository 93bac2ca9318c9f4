import { insist } from '../../base/promises';
import { ErroDaCifra, engineWatchers, Interrompido } from './erro';
import type { LigacoesDaCifra, MotorDaCifra } from './motor';
import { OPERACOES, type Operation } from './operations';

interface Notes {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
}

/** Retries once, so that nobody notices a single loss of the page. */
const safely = <T>(call: () => Promise<T>): Promise<T> => insist(call, Interrompido);

/** When the store stays out of reach, tells the session, which queues what comes for the engine and retries later. */
function tellAndFail(error: unknown): never {
  if (ErroDaCifra.is(error, 'Cofre')) for (const tell of engineWatchers) tell(error);
  throw error;
}

function insisting(motor: MotorDaCifra): MotorDaCifra {
  const operations = Object.keys(OPERACOES).map((name) => {
    const run = motor[name as Operation] as (...values: unknown[]) => Promise<unknown>;
    return [name, (...values: unknown[]) => safely(() => run(...values)).catch(tellAndFail)];
  });
  return { ...motor, ...Object.fromEntries(operations) };
}

/**
 * A phone's engine: the native one where the build has it, else the one in a page. Neither reads the other's store, and
 * a device with new keys would be a stranger to everybody: so a store stays with the engine that first opened it,
 * whatever an update brings or takes away.
 */
export function phoneEngine(native: LigacoesDaCifra | undefined, page: LigacoesDaCifra, notes: Notes): LigacoesDaCifra {
  async function abrir(usuario: string, aparelho: string, pasta?: string, senha?: string): Promise<MotorDaCifra> {
    // The page knows a store by its name alone: the system may move the app's folders.
    const name = pasta?.split('/').at(-1);
    const key = `vorla.motor.${name}`;
    const noted = await notes.get(key);
    const kind = noted ?? (native ? 'native' : 'page');
    if (!noted) await notes.set(key, kind);

    if (kind === 'page') return insisting(await safely(() => page.MotorDaCifra.abrir(usuario, aparelho, name, senha)));
    if (native) return native.MotorDaCifra.abrir(usuario, aparelho, pasta, senha);
    throw new ErroDaCifra('Cofre', { mensagem: 'the store was made by VorlaCifra, which this build lacks' });
  }
  return { ...(native ?? page), MotorDaCifra: { abrir } };
}
