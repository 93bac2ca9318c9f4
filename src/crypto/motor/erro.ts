import type { CodigoDaFalha } from './records';

interface Campos {
  Identificador: { mensagem: string };
  Json: { mensagem: string };
  Cofre: { mensagem: string };
  Cifra: { mensagem: string };
  /** A room event that can't be decrypted. */
  Decifrar: { codigo: CodigoDaFalha; mensagem: string };
}

export type TagDoErro = keyof Campos;

export const ErroDaCifra_Tags = {
  Identificador: 'Identificador',
  Json: 'Json',
  Cofre: 'Cofre',
  Cifra: 'Cifra',
  Decifrar: 'Decifrar',
} as const satisfies { [T in TagDoErro]: T };

/** Every failure that the engine reports. */
export class ErroDaCifra<T extends TagDoErro = TagDoErro> extends Error {
  override readonly name = 'ErroDaCifra';
  readonly tag: T;
  readonly inner: Readonly<Campos[T]>;

  constructor(tag: T, inner: Campos[T]) {
    super(inner.mensagem);
    this.tag = tag;
    this.inner = Object.freeze(inner);
  }

  /** Whether it is a failure of the engine, and of this kind when one is given. */
  static is<T extends TagDoErro>(error: unknown, tag?: T): error is ErroDaCifra<T> {
    const known = error instanceof Error && error.name === 'ErroDaCifra';
    return known && (!tag || (error as ErroDaCifra).tag === tag);
  }
}

/** Runs `work`, and wraps its failure in an `ErroDaCifra`. */
export function guarded(work: () => string): string {
  try {
    return work();
  } catch (error) {
    throw new ErroDaCifra('Cifra', { mensagem: String(error) });
  }
}

/** The engine was lost during a call, which may or may not have taken effect. It is back for a retry. */
export class Interrompido extends ErroDaCifra<'Cofre'> {
  constructor(mensagem: string) {
    super('Cofre', { mensagem });
  }
}

/** Listeners for the loss of an open engine that a retry did not bring back; they hear of it before the call fails. */
export const engineWatchers = new Set<(error: ErroDaCifra) => void>();
