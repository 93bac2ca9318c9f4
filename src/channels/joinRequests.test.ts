/*
 * Checks the join-request helpers from raw input to button: parsing, the queue of waiting requests
 * with its summary, and the state of a channel's button. `request` supplies defaults, so a case
 * names only what differs. `now` is fixed and passed in, which keeps the cooldown cases
 * independent of the clock.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { botaoPedir, filaPedidos, type JoinRequest, parsePedido, resumoPedidos } from './joinRequests';

const DAY = 86_400_000;
const now = 10 * DAY;
const request = (more: Partial<JoinRequest>): JoinRequest => ({
  id: 1,
  room: '!a',
  mensagem: '',
  estado: 'pendente',
  at: 1,
  ...more,
});

it('reads a request, or none', async () => {
  expect(parsePedido({ id: '5' })).toBeNull();
  expect(parsePedido({ id: 7, estado: 'expirado', user: '' })).toEqual(request({ id: 7, room: '', at: 0 }));
  expect(parsePedido({ id: 1, room: '!a', estado: 'recusado', at: 1, decided_at: 2 })).toEqual(
    request({ estado: 'recusado', decidedAt: 2 }),
  );
  // `void` drops the result, so a run fails only when parsing some arbitrary value throws.
  await fc.assert(fc.property(fc.anything(), (raw) => void parsePedido(raw)));
});

it('queues what waits, oldest first', () => {
  const requests = [
    request({ id: 3, at: 5 }),
    request({ id: 2, at: 5 }),
    request({ id: 4, estado: 'aprovado' }),
    request({ id: 9 }),
  ];
  // 9 keeps the default time 1; 2 and 3 tie at 5 and fall back to their ids.
  expect(filaPedidos(requests).map(({ id }) => id)).toEqual([9, 2, 3]);
  expect([-3, 1, 12].map(resumoPedidos)).toEqual([
    'Nenhum pedido esperando.',
    '1 pedido esperando.',
    '12 pedidos esperando.',
  ]);
});

// The cooldown bound is strict: decidedAt + DAY is now + 1 in the fourth case, still refused, and
// exactly now in the fifth, so asking is open again.
it.each<[string, Partial<JoinRequest>[], string]>([
  ['nothing asked here', [{ estado: 'cancelado' }, { room: '!b' }], 'Pedir'],
  ['a request that waits', [{ estado: 'recusado', at: now - 1 }, { at: now }], 'Pedido enviado'],
  ['an approval', [{ estado: 'aprovado' }], 'Entrar'],
  ['a refusal of less than a day ago', [{ estado: 'recusado', decidedAt: now - DAY + 1 }], 'Recusado'],
  ['a refusal of a day ago', [{ estado: 'recusado', decidedAt: now - DAY }], 'Pedir'],
  ['an undated refusal', [{ estado: 'recusado', at: now - DAY + 1 }], 'Recusado'],
])('after %s', (_, requests, label) => {
  const button = botaoPedir(requests.map(request), '!a', now);
  expect(button).toEqual({ label, ativo: label === 'Pedir', entrar: label === 'Entrar' });
});
