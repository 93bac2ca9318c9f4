/*
 * Pins the sentences about a channel's agents: their usage, the channels they can be linked to,
 * and the outcome of linking, testing and asking for approval. Inputs are partial on purpose,
 * since many of the expectations are about what is said when a field is absent.
 */
import { expect, it } from 'vitest';
import { agentOverLimit, agentUsageText, linkableRooms, linkSummary, modelsNotice, testNotice } from './agentTexts';
import { approvalWhat } from './approval';

// A daily_runs that is missing or 0 is shown as 400, whereas a missing token limit means none.
// Reaching a limit already counts as over it, as 400 of 400 and 5,000 of 5,000 show.
it.each([
  [{}, '0 de 400 rodadas hoje · 0 tokens (sem limite)', false],
  [{ runs_today: 400, daily_runs: 0, tokens_today: 9000 }, '400 de 400 rodadas hoje · 9.000 tokens (sem limite)', true],
  [
    { daily_runs: 1000, tokens_today: 5000, daily_tokens: 5000 },
    '0 de 1.000 rodadas hoje · 5.000 de 5.000 tokens',
    true,
  ],
])('tells what an agent has used: %j', (usage, text, isOver) => {
  expect([agentUsageText(usage), agentOverLimit(usage)]).toEqual([text, isOver]);
});

it('offers the other channels of an operator, and tells how linking went', () => {
  // Four of the rooms must drop out: the current one, the one already linked, the group, and the
  // one without a level. A room without a kind is still offered. 'Água' has to sort before
  // 'zebra', which a comparison by character codes would reverse.
  const rooms = [
    { id: 'z', name: 'zebra', level: 50 },
    { id: 'a', name: 'Água', kind: 'channel', level: 100 },
    { id: 'here', name: 'aqui', level: 150 },
    { id: 'linked', name: 'ligado', level: 50 },
    { id: 'group', name: 'grupo', kind: 'group', level: 100 },
    { id: 'low', name: 'membro' },
  ];
  expect(linkableRooms(rooms, 'here', ['linked']).map(({ id }) => id)).toEqual(['a', 'z']);
  // The first failure has no reason, so the general word 'falhou' takes its place.
  const failed = [
    { room: 'z', ok: false },
    { room: 'y', ok: false, error: 'cheio' },
  ];
  expect(linkSummary([{ room: 'a', ok: true }, ...failed], (id) => `#${id}`)).toBe(
    'Vinculado a 1 canal. #z: falhou; #y: cheio',
  );
  expect(linkSummary([])).toBe('Nenhum canal vinculado.');
});

it('words what a provider could not tell, and what an agent asks for', () => {
  expect(modelsNotice({ models: ['um'] })).toBe('1 modelo encontrado: escolha abaixo.');
  expect(modelsNotice({ error: 'chave recusada' })).toBe(
    'Não deu para listar os modelos: chave recusada. Digite o nome.',
  );
  expect(testNotice('Vigia', { ok: false, error: '401', models_error: '404' })).toBe(
    'Vigia não conectou: 401. Não deu para listar os modelos (404); digite o nome em Editar.',
  );
  // Without a display name, the person is called by the part of the id between the @ and the
  // colon.
  expect([
    approvalWhat('kick', '@ana:x'),
    approvalWhat('ban', '@ana:x', 'Aninha'),
    approvalWhat('remove', '$e'),
  ]).toEqual(['tirar ana do canal', 'bloquear Aninha', 'apagar uma mensagem']);
});
