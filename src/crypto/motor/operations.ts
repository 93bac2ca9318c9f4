/*
 * Keeps one table of how each engine operation is serialized, and builds both ends of a remote
 * call from it. `asking` writes the arguments and reads the result, while `answering` reads the
 * arguments, runs the method and writes the result. Neither end converts failures: whoever carries
 * the calls does that with `erroDaCifra`.
 */
import { type Crossing, listOf, optional } from './boundary';
import { ErroDaCifra, ErroDaCifra_Tags } from './erro';
import type { MotorDaCifra } from './motor';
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

type Crossings<Values extends unknown[]> = { [I in keyof Values]: Crossing<Values[I]> };
/**
 * These two answer synchronously, so they can't go through a call that returns a promise.
 */
type Waiting = Omit<MotorDaCifra, 'usuario' | 'aparelho'>;

const texts = listOf(text);
const nothing: Crossing<void> = { write: () => null, read: () => {} };

/** How the arguments and the result of each operation are serialized. */
export const OPERACOES: {
  /**
   * The type ties the table to the interface: a new method of `MotorDaCifra` without an entry, or
   * with crossings of other types, doesn't compile.
   */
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

export type Operation = keyof Waiting;

/** Runs an operation on serialized arguments, and gives its serialized result. */
export type Ask = (name: Operation, values: unknown[]) => Promise<unknown>;

/** The app's side of the remote calls: a proxy for the engine behind `ask`. */
export const asking = (ask: Ask): Waiting =>
  Object.fromEntries(
    Object.entries(OPERACOES).map(([name, [args, result]]) => [
      name,
      async (...values: never[]) => {
        // Goes by the table and not by the values given, so the list has its full length even when
        // a trailing value is `undefined`: `optional` writes that as `null`.
        const written = args.map(({ write }, at) => write(values[at]!));
        return result.read(await ask(name as Operation, written));
      },
    ]),
  ) as Waiting;

/** The engine's side of the remote calls. */
export const answering =
  (motor: MotorDaCifra): Ask =>
  async (name, values) => {
    const [args, result] = OPERACOES[name];
    // The method is called apart from `motor`, so an engine's methods must not depend on `this`.
    const run = motor[name] as (...values: unknown[]) => Promise<never>;
    return result.write(await run(...args.map(({ read }, at) => read(values[at]))));
  };

/**
 * The order of the tags is part of the format: a kind inserted before others would change their
 * numbers on one side only.
 */
const TAGS = Object.values(ErroDaCifra_Tags);

/** A failure passes as the number of its kind, counted from 1, and its fields. */
export const erroDaCifra: Crossing<ErroDaCifra> = {
  // A `Json` failure gives `[2, mensagem]`, and a `Decifrar` one `[5, codigo, mensagem]`.
  write: ({ tag, inner }) => [
    TAGS.indexOf(tag) + 1,
    ...('codigo' in inner ? [codigoDaFalha.write(inner.codigo)] : []),
    inner.mensagem,
  ],
  read(value) {
    const [kind, ...fields] = value as [number, ...unknown[]];
    const tag = TAGS[kind - 1];
    if (!tag) throw new Error(`unexpected enumeration case ${kind}`);
    // The message comes last in both forms, with or without a code before it.
    const mensagem = text.read(fields.at(-1));
    return new ErroDaCifra(
      tag,
      tag === 'Decifrar' ? { codigo: codigoDaFalha.read(fields[0]), mensagem } : { mensagem },
    );
  },
};
