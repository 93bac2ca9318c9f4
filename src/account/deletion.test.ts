import { expect, it } from 'vitest';
import { fullDate } from '../base/dates';
import {
  type DeletionRequest,
  meuPedidoExclusaoResumo,
  pedidoExclusaoAcoes,
  pedidoExclusaoPrazoTexto,
} from './deletion';

const HOUR = 3_600_000;
const march = (day: number) => new Date(2026, 2, day, 12).getTime();

const request = (fields: Partial<DeletionRequest> = {}): DeletionRequest => {
  return { tipo: 'dados', estado: 'aberto', ativo: true, criado_em: march(1), vence_em: march(16), ...fields };
};

it('offers the staff what a state allows', () => {
  expect(pedidoExclusaoAcoes(request(), true)).toEqual(['analisar', 'agendar', 'recusar']);
  const due = request({ estado: 'agendado', pode_executar: true });
  expect([true, false].map((may) => pedidoExclusaoAcoes(due, may))).toEqual([['recusar', 'executar'], ['recusar']]);
  expect(pedidoExclusaoAcoes(request({ estado: 'executado' }), true)).toEqual([]);
});

it.each([
  ['vencido', -60, 'vencido há 2 d'],
  ['vencido', -12, 'vence hoje'],
  ['vencido', 3, 'vencido há 1 d'],
  ['vencendo', 30, 'vence em 2 d'],
  ['vencendo', -1, 'vence hoje'],
  [undefined, 15 * 24, '15 d para responder'],
  [undefined, -1, '0 d para responder'],
])('writes a deadline (%s) in %i hours', (prazo, hours, text) => {
  expect(pedidoExclusaoPrazoTexto(request({ prazo, vence_em: hours * HOUR }), 0)).toBe(text);
});

it.each<[string, DeletionRequest | null, string[]]>([
  ['none', null, []],
  [
    'a running one',
    request({ estado: 'em_analise' }),
    ['Pedido de exclusão dos dados: em análise. Feito em 01/03/2026; resposta da equipe até 16/03/2026.'],
  ],
  [
    'a scheduled one',
    request({ tipo: 'conta', estado: 'agendado', agendado_para: march(20) }),
    [
      'Pedido de exclusão da conta: agendado. Feito em 01/03/2026; resposta da equipe até 16/03/2026.',
      'Exclusão agendada para 20/03/2026. Você pode desistir até lá, e depois disso até a equipe executar.',
    ],
  ],
  ['a refused one', request({ ativo: false, estado: 'recusado', resposta: '' }), ['Seu último pedido foi recusado.']],
  [
    'a refused one with an answer',
    request({ ativo: false, estado: 'recusado', resposta: 'Falta o nome' }),
    ['Seu último pedido foi recusado: Falta o nome'],
  ],
  [
    'one carried out',
    request({ ativo: false, estado: 'executado_parcial' }),
    ['Seu último pedido foi executado em 01/03/2026.'],
  ],
  ['a withdrawn one', request({ ativo: false, estado: 'cancelado' }), []],
])('sums up the own request: %s', (_, own, linhas) => {
  expect(meuPedidoExclusaoResumo(own, fullDate)).toEqual({ ativo: own?.ativo ?? false, linhas });
});
