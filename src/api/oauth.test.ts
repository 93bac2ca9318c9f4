/*
 * Checks `OAuthApi` without a network: its third constructor argument stands in for fetch and
 * answers with a prepared response. The first group looks at how status and body become a result
 * or an error, the last test at the method and address that each call produces.
 */
import { describe, expect, it } from 'vitest';
import { OAuthApi } from './oauth';

describe('the client', () => {
  const answering = (status: number, reply: unknown) =>
    new OAuthApi(
      'http://api',
      () => 't',
      async () => Response.json(reply, { status }),
    );

  it('passes on why an accepted decision waits, and only then', async () => {
    const reply = { needs_guardian: true, error: 'espere seu responsável' };
    expect(await answering(202, reply).decide('q', true)).toEqual(reply);
    // The reason is dropped at any status but 202. `redirect` is still a key here, with the value
    // undefined, which `toEqual` ignores.
    expect(await answering(200, reply).decide('q', true)).toEqual({ needs_guardian: true });
  });

  it('tells the status with every record', async () =>
    expect(await answering(202, { clients: [] }).clients()).toEqual({ clients: [], _status: 202 }));

  it('fails with the text of the server', async () => {
    await expect(answering(403, { error: 'sem acesso' }).grants()).rejects.toThrow('sem acesso');
  });
});

it("keeps a client's id inside its place in the address", async () => {
  const sent: string[] = [];
  const api = new OAuthApi(
    '',
    () => 't',
    async (url, init) => {
      sent.push(`${init?.method} ${url}`);
      return Response.json({});
    },
  );
  // Escaping turns the slash into %2F and leaves the dots, so the id stays one segment and can't
  // climb to another path.
  const id = '../x';
  await api.consentInfo('client_id=c');
  await api.updateClient(id, { name: 'Agenda', redirect_uris: [], scopes: [] });
  // Awaited one by one, since `sent` is compared in order.
  for (const operation of ['deleteClient', 'rotateSecret', 'clientAudit'] as const) await api[operation](id);
  await api.operClients('pending');
  await api.operReviewClient(id, {});
  expect(sent).toEqual([
    'GET /v1/oauth/consent?client_id=c',
    'PUT /v1/developer/clients/..%2Fx',
    'DELETE /v1/developer/clients/..%2Fx',
    'POST /v1/developer/clients/..%2Fx/secret',
    'GET /v1/developer/clients/..%2Fx/audit',
    'GET /v1/oper/oauth/clients?status=pending',
    'POST /v1/oper/oauth/clients/..%2Fx/review',
  ]);
});
