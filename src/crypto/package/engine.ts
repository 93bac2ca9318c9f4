import { record } from '../../base/json';
import type { LigacoesDaCifra, MotorDaCifra } from '../motor/motor';

/** The engine as the package uses it, with the place and passphrase of each store. */
export interface MotorNativo extends Omit<LigacoesDaCifra, 'MotorDaCifra'> {
  abrir(usuario: string, aparelho: string, pasta?: string, senha?: string): Promise<MotorDaCifra>;
  pastaDoCofre(nome: string): string;
  senhaDoCofre(nome: string): Promise<string>;
}

let installed: MotorNativo | undefined;

export const instalarMotorNativo = (motor: MotorNativo): void => {
  installed = motor;
};

export function motorNativo(): MotorNativo {
  if (!installed) throw new Error('motor nativo da cifra não instalado neste aparelho');
  return installed;
}

/** The code that says why a room event can't be decrypted; absent for every other failure. */
export function codigoDoErro(error: unknown): number | undefined {
  const { inner, codigo } = record(error);
  const code = record(inner).codigo ?? codigo;
  return typeof code === 'number' ? code : undefined;
}

/** The Matrix library calls it before anything else. */
export async function initAsync(): Promise<void> {
  motorNativo();
}

export function getVersions() {
  const description = motorNativo().versaoDoMotor();
  const [, version = '?'] = /matrix-sdk-crypto (\S+)/.exec(description) ?? [];
  return { vodozemac: '?', matrix_sdk_crypto: version, git_sha: '', git_description: description };
}
