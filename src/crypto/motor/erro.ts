import type { CodigoDaFalha } from './records';

interface Campos {
  Identificador: { mensagem: string };
  Json: { mensagem: string };
  Cofre: { mensagem: string };
  Cifra: { mensagem: string };
  /** A room event that can't be read. */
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

/** What `work` gives; its failure becomes the engine's own. */
export function guarded(work: () => string): string {
  try {
    return work();
  } catch (error) {
    throw new ErroDaCifra('Cifra', { mensagem: String(error) });
  }
}

/** The engine went away under a call, which may or may not have been done. It is back for the next one. */
export class Interrompido extends ErroDaCifra<'Cofre'> {
  constructor(mensagem: string) {
    super('Cofre', { mensagem });
  }
}

/** Hear, before the call fails, that an engine which had been open is gone and did not come back. */
export const engineWatchers = new Set<(error: ErroDaCifra) => void>();
