/*
 * Turns the results of agent calls into Portuguese sentences, and answers two questions about
 * agents: whether the day's usage has reached a limit, and which other channels can be linked. The
 * functions are pure: callers pass in API results and room lists and get back text, a boolean or a
 * new array. Usage text and limit check share one default for runs, so they agree on the limit in
 * force.
 */
import type { AgentTest } from '../api/agents';
import { counted } from '../base/strings';
import { OPERATOR } from '../text/levels';

/**
 * Applies when `daily_runs` is absent or 0, so 0 runs can't be set as a limit.
 */
const DEFAULT_DAILY_RUNS = 400;

/** The result of fetching a provider's list of models. */
export const modelsNotice = ({ models = [], error }: { models?: string[]; error?: string }): string =>
  models.length
    ? `${counted(models.length, 'modelo encontrado', 'modelos encontrados')}: escolha abaixo.`
    : `Não deu para listar os modelos${error ? `: ${error}` : ''}. Digite o nome.`;

/** The result of testing an agent's connection. */
export function testNotice(name: string, { ok, reply = '', error = '', models = [], models_error }: AgentTest): string {
  const result = ok ? `${name} respondeu: “${reply}”. A conexão está boa.` : `${name} não conectou: ${error}.`;
  // A list that came wins over `models_error`, which is told only when there is no model to
  // choose.
  if (models.length)
    return `${result} ${counted(models.length, 'modelo disponível', 'modelos disponíveis')}: escolha em Editar.`;
  return models_error ? `${result} Não deu para listar os modelos (${models_error}); digite o nome em Editar.` : result;
}

export interface AgentUsage {
  runs_today?: number;
  daily_runs?: number;
  tokens_today?: number;
  /** 0 for no limit. */
  daily_tokens?: number;
}

const grouped = (count = 0): string => count.toLocaleString('pt-BR');

/** Dormant, like all that follows: no screen shows an agent's usage or links it to other channels yet. */
export function agentUsageText({ runs_today, daily_runs, tokens_today, daily_tokens }: AgentUsage): string {
  // Absent and 0 both mean no token limit here, whereas for runs they mean the default.
  const tokens = daily_tokens ? `de ${grouped(daily_tokens)} tokens` : 'tokens (sem limite)';
  const runs = `${grouped(runs_today)} de ${grouped(daily_runs || DEFAULT_DAILY_RUNS)} rodadas hoje`;
  return `${runs} · ${grouped(tokens_today)} ${tokens}`;
}

/**
 * Reaching a limit already counts: without `daily_runs`, 399 runs give false and 400 true. The
 * `!!daily_tokens` guard is needed because 0 means no limit, and any count is >= 0.
 */
export const agentOverLimit = ({ runs_today = 0, daily_runs, tokens_today = 0, daily_tokens }: AgentUsage): boolean =>
  runs_today >= (daily_runs || DEFAULT_DAILY_RUNS) || (!!daily_tokens && tokens_today >= daily_tokens);

/** The other channels that an agent can be given to: those where the user is an operator. */
export const linkableRooms = (
  rooms: readonly { id: string; name: string; kind?: string; level?: number }[],
  roomId: string,
  linked: readonly string[] = [],
): { id: string; name: string }[] =>
  rooms
    .filter(({ kind = 'channel', level = 0 }) => kind === 'channel' && level >= OPERATOR)
    .filter(({ id }) => id !== roomId && !linked.includes(id))
    .map(({ id, name }) => ({ id, name }))
    .sort((a, b) => a.name.localeCompare(b.name, 'pt-BR'));

export function linkSummary(
  results: readonly { room: string; ok: boolean; error?: string }[],
  nameOf = (room: string) => room,
): string {
  // Successes are only counted, while each failure is named. One failed room "a" without an error
  // text gives "Nenhum canal vinculado. a: falhou".
  const count = results.filter(({ ok }) => ok).length;
  const done = count ? `Vinculado a ${counted(count, 'canal', 'canais')}.` : 'Nenhum canal vinculado.';
  const failures = results.filter(({ ok }) => !ok).map(({ room, error }) => `${nameOf(room)}: ${error || 'falhou'}`);
  return failures.length ? `${done} ${failures.join('; ')}` : done;
}
