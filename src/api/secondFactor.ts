import { normalizarCodigo2FA } from '../account/secondFactor';
import { type Json, text } from '../base/json';
import { clientOf, refusalText } from './client';
import { get, nothing, path, post } from './operation';

/** The request header that carries the token of a confirmed code. */
export const SEGUNDO_FATOR_HEADER = 'X-2FA-Token';
/** The error code for an action that needs two-step verification switched on first. */
export const SEGUNDO_FATOR_NECESSARIO_ATIVAR = '2FA_NECESSARIO_ATIVAR';
/** How long a token lasts, in seconds. */
export const SEGUNDO_FATOR_TOKEN_TTL_S = 300;

export class SegundoFatorErro extends Error {
  override name = 'SegundoFatorErro';
  readonly status: number;
  readonly code: string;

  constructor(message: string, status = 0, code = '') {
    super(message);
    this.status = status;
    this.code = code;
  }
}

export class SegundoFatorNecessario extends SegundoFatorErro {
  override name = 'SegundoFatorNecessario';

  constructor(message = 'Ative o segundo fator em Configurações › Segurança antes desta ação.') {
    super(message, 403, SEGUNDO_FATOR_NECESSARIO_ATIVAR);
  }
}

/** The action that a confirmed code lets through. */
export type AcaoGuardada = 'entrar' | 'excluir-conta';

const operations = {
  estado: () => get<{ enabled: boolean; recoveryLeft: number }>('/v1/2fa'),
  /** Creates the secret (RFC 6238) for the authenticator app. */
  iniciar: () => post<{ secret: string; otpauthUrl: string }>('/v1/2fa/iniciar'),
  ativar: (code: string) => post<{ recoveryCodes: string[] }>('/v1/2fa/ativar', { code }),
  desativar: (code: string) => post('/v1/2fa/desativar', { code }, nothing),
  confirmar: (code: string, acao: AcaoGuardada) => post<{ token: string }>('/v1/2fa/confirmar', { code, acao }),
  /** Whether the account needs a code to sign in. Fails closed: without an answer the sign-in must not go on. */
  exigido: (user: string) => ({
    ...get(path`/v1/2fa/exigido?user=${user}`, (reply: { required?: unknown }) => reply.required === true),
    anonymous: true,
  }),
};

/** Two-step verification (2FA) with an authenticator app (TOTP). */
export class SegundoFatorApi extends clientOf(operations) {
  protected override unreachable(): Error {
    return new SegundoFatorErro('Sem conexão com o servidor. Tente de novo.');
  }

  protected override refused(status: number, reply: Json): Error {
    return reply.code === SEGUNDO_FATOR_NECESSARIO_ATIVAR
      ? new SegundoFatorNecessario(text(reply.error) || undefined)
      : new SegundoFatorErro(refusalText(status, reply), status, text(reply.code));
  }
}

/** Turns a code that the user types into the header that lets one guarded action through. */
export async function exigirSegundoFator(
  client: Pick<SegundoFatorApi, 'estado' | 'confirmar'>,
  acao: AcaoGuardada,
  askCode: () => Promise<string | null>,
): Promise<Record<string, string>> {
  if (acao !== 'entrar' && !(await client.estado()).enabled) throw new SegundoFatorNecessario();
  const code = normalizarCodigo2FA((await askCode()) ?? '');
  if (!code) throw new SegundoFatorErro('Confirmação cancelada.', 0, '2FA_CANCELADO');
  return { [SEGUNDO_FATOR_HEADER]: (await client.confirmar(code, acao)).token };
}
