import { record } from '../../base/json';
import type { LigacoesDaCifra, MotorDaCifra } from './motor';
import { asking, erroDaCifra } from './operations';
import { chaveDeRecuperacaoNova } from './records';

/** The version of the interface between the app and the phone's engine, which goes up with each change to it. */
export const CONTRATO = 2;

/**
 * The functions that the native module `VorlaCifra` puts on the global object: `contrato`, those of `LigacoesDaCifra`,
 * and those of `MotorDaCifra`, which first take what `abrir` gave. An `ErroDaCifra` comes in the `erro` of a failure.
 */
type NativeFunctions = Record<string, (...values: unknown[]) => unknown>;

const run = (name: string, values: unknown[]): unknown =>
  (globalThis as unknown as { NativeVorlaCifra: NativeFunctions }).NativeVorlaCifra[name]!(...values);

function call<T>(name: string, ...values: unknown[]): T {
  try {
    return run(name, values) as T;
  } catch (error) {
    throw failure(error);
  }
}

async function ask(name: string, ...values: unknown[]): Promise<unknown> {
  try {
    return await run(name, values);
  } catch (error) {
    throw failure(error);
  }
}

function failure(error: unknown): unknown {
  const { erro } = record(error);
  return Array.isArray(erro) ? erroDaCifra.read(erro) : error;
}

const motor = (native: unknown): MotorDaCifra => ({
  usuario: () => call('usuario', native),
  aparelho: () => call('aparelho', native),
  ...asking((name, values) => ask(name, native, ...values)),
});

/** The phone's engine, once its native module is installed. */
export function nativeEngine(): LigacoesDaCifra {
  const contrato = call('contrato');
  if (contrato !== CONTRATO) throw new Error(`VorlaCifra speaks contract ${contrato}, this app ${CONTRATO}`);
  return {
    MotorDaCifra: {
      abrir: async (usuario, aparelho, pasta, senha) =>
        motor(await ask('abrir', usuario, aparelho, pasta ?? null, senha ?? null)),
    },
    versaoDoMotor: () => call('versaoDoMotor'),
    chaveDeBackupNova: () => call('chaveDeBackupNova'),
    chavePublicaDoBackup: (chave) => call('chavePublicaDoBackup', chave),
    decifrarSessaoDoBackup: (...textos) => call('decifrarSessaoDoBackup', ...textos),
    chaveDeRecuperacaoNova: () => chaveDeRecuperacaoNova.read(call('chaveDeRecuperacaoNova')),
    conferirChaveDeRecuperacao: (...textos) => call('conferirChaveDeRecuperacao', ...textos),
    abrirSegredo: (...textos) => call('abrirSegredo', ...textos),
    guardarSegredo: (...textos) => call('guardarSegredo', ...textos),
  };
}
