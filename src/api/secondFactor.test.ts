/*
 * Tests the question asked before sign-in and the exchange of a typed code for a request header.
 * The first group runs the real `SegundoFatorApi` over a fake fetch, so addresses, headers and
 * error mapping are covered. The second mostly gives `exigirSegundoFator` a small fake client,
 * which shows which calls it makes and which it skips.
 */
import { describe, expect, it, vi } from 'vitest';
import { exigirSegundoFator, SegundoFatorApi, SegundoFatorNecessario } from './secondFactor';

/**
 * Gives every request the same reply. `doFetch` is returned too, so a test can inspect the request
 * that was sent.
 */
const answering = (status: number, reply: unknown) => {
  const doFetch = vi.fn<typeof fetch>(async () => Response.json(reply, { status }));
  return { doFetch, api: new SegundoFatorApi('http://api', () => 'segredo', doFetch) };
};

describe('whether an account needs a code', () => {
  it('is asked without the token', async () => {
    const { api, doFetch } = answering(200, { required: true });
    expect(await api.exigido('@ana:x')).toBe(true);
    const [url, init] = doFetch.mock.calls[0] ?? [];
    expect(url).toBe('http://api/v1/2fa/exigido?user=%40ana%3Ax');
    // The client does hold a token, `segredo`, so a missing header means it was left out on
    // purpose.
    expect(new Headers(init?.headers).has('authorization')).toBe(false);
  });

  // Both failures must reject. Resolving to false would read as "no code needed" and let the
  // sign-in go on.
  it('is no "no" when the question fails', async () => {
    await expect(answering(500, {}).api.exigido('@ana:x')).rejects.toMatchObject({ message: 'erro 500', status: 500 });
    const offline = new SegundoFatorApi(
      'http://api',
      () => '',
      () => Promise.reject(new TypeError()),
    );
    await expect(offline.exigido('@ana:x')).rejects.toThrow('Sem conexão com o servidor. Tente de novo.');
  });
});

describe('the code before a guarded action', () => {
  const client = (enabled: boolean) => ({
    estado: vi.fn(async () => ({ enabled, recoveryLeft: 0 })),
    confirmar: vi.fn(async () => ({ token: 'passe' })),
  });

  it('becomes the header that lets the action through', async () => {
    const api = client(true);
    // The spaces around and inside the typed code are dropped before `confirmar` sees it.
    const header = await exigirSegundoFator(api, 'excluir-conta', async () => ' 123 456 ');
    expect(header).toEqual({ 'X-2FA-Token': 'passe' });
    expect(api.confirmar).toHaveBeenCalledWith('123456', 'excluir-conta');
  });

  it('is asked for at sign-in without reading the state', async () => {
    const api = client(false);
    await exigirSegundoFator(api, 'entrar', async () => '123456');
    expect(api.estado).not.toHaveBeenCalled();
  });

  // With verification off, the refusal comes before the user is asked for anything. With it on, a
  // blank answer counts as cancelling.
  it('needs the verification switched on, and can be cancelled', async () => {
    const ask = vi.fn(async () => '  ');
    await expect(exigirSegundoFator(client(false), 'excluir-conta', ask)).rejects.toBeInstanceOf(
      SegundoFatorNecessario,
    );
    expect(ask).not.toHaveBeenCalled();
    await expect(exigirSegundoFator(client(true), 'excluir-conta', ask)).rejects.toMatchObject({
      code: '2FA_CANCELADO',
    });
  });

  // The reply has no error text, so the message is the default one of `SegundoFatorNecessario`.
  it('is named in the refusal of a server that wants it switched on', async () => {
    const { api } = answering(403, { code: '2FA_NECESSARIO_ATIVAR' });
    await expect(api.estado()).rejects.toThrow('Ative o segundo fator em Configurações › Segurança antes desta ação.');
  });
});
