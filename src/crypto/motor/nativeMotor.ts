import { record } from '../../base/json';
import { type Crossing, listOf, optional } from './boundary';
import { ErroDaCifra, ErroDaCifra_Tags } from './erro';
import type { LigacoesDaCifra, MotorDaCifra } from './motor';
import {
  chavesDoAparelho,
  chavesDoBackup,
  cifraDaSala,
  codigoDaFalha,
  configDaSala,
  contagemDeChaves,
  estadoDaAssinaturaCruzada,
  eventoDeSalaDecifrado,
  exigenciaDeConfianca,
  flag,
  mudancasDaSincronizacao,
  pedidoDeSaida,
  resultadoDaImportacao,
  text,
  tipoDePedido,
} from './records';

/** Changes with everything that passes between the app and the phone's engine. */
export const CONTRATO = 1;

type Crossings<Values extends unknown[]> = { [I in keyof Values]: Crossing<Values[I]> };
type Waiting = Omit<MotorDaCifra, 'usuario' | 'aparelho'>;

const texts = listOf(text);
const nothing: Crossing<void> = { write: () => null, read: () => {} };

/** How the arguments and the result of each operation pass. */
export const OPERACOES: {
  [Name in keyof Waiting]: [Crossings<Parameters<Waiting[Name]>>, Crossing<Awaited<ReturnType<Waiting[Name]>>>];
} = {
  chavesDoAparelho: [[], chavesDoAparelho],
  fechar: [[], nothing],
  receberSincronizacao: [[text, texts, texts, text, optional(texts)], mudancasDaSincronizacao],
  pedidosDeSaida: [[], listOf(pedidoDeSaida)],
  marcarPedidoEnviado: [[text, tipoDePedido, text], nothing],
  acompanharUsuarios: [[texts], nothing],
  sessoesQueFaltam: [[texts], optional(pedidoDeSaida)],
  compartilharChaveDaSala: [[text, texts, configDaSala], listOf(pedidoDeSaida)],
  cifrarEventoDaSala: [[text, text, text], text],
  decifrarEventoDaSala: [[text, text, exigenciaDeConfianca], eventoDeSalaDecifrado],
  invalidarSessaoDaSala: [[text], flag],
  cifraDaSala: [[text], optional(cifraDaSala)],
  definirCifraDaSala: [[text, cifraDaSala], nothing],
  estadoDaAssinaturaCruzada: [[], estadoDaAssinaturaCruzada],
  ligarBackup: [[text, text], nothing],
  desligarBackup: [[], nothing],
  backupLigado: [[], flag],
  pedidoDeBackup: [[], optional(pedidoDeSaida)],
  contagemDeChaves: [[], contagemDeChaves],
  guardarChaveDoBackup: [[text, text], nothing],
  chavesDoBackup: [[], chavesDoBackup],
  importarChavesDoBackup: [[text, text], resultadoDaImportacao],
};

/**
 * The functions that the native module `VorlaCifra` puts on the global object: `contrato`, those of `LigacoesDaCifra`,
 * and those of `MotorDaCifra`, which first take what `abrir` gave. A failure carries `erro`: the number of its kind,
 * counted from 1, and its fields.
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
  if (!Array.isArray(erro)) return error;
  const [kind, ...fields] = erro;
  const tag = Object.values(ErroDaCifra_Tags)[kind - 1];
  if (!tag) return new Error(`unexpected enumeration case ${kind}`);
  if (tag !== 'Decifrar') return new ErroDaCifra(tag, { mensagem: fields[0] });
  return new ErroDaCifra(tag, { codigo: codigoDaFalha.read(fields[0]), mensagem: fields[1] });
}

const motor = (native: unknown): MotorDaCifra => {
  const waiting = Object.entries(OPERACOES).map(([name, [args, result]]) => [
    name,
    async (...values: never[]) =>
      result.read(await ask(name, native, ...args.map(({ write }, at) => write(values[at]!)))),
  ]);
  return {
    usuario: () => call('usuario', native),
    aparelho: () => call('aparelho', native),
    ...(Object.fromEntries(waiting) as Waiting),
  };
};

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
  };
}
