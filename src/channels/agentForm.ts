import { tooLong, units } from '../base/strings';

export const AGENT_ROLES = [
  ['moderate', 'Moderar (spam, regras)', 'Moderar'],
  ['help', 'Ajudar quando chamado', 'Ajudar'],
  ['interact', 'Interagir na conversa', 'Interagir'],
] as const;

export const DEFAULT_AGENT_MODEL = 'claude-opus-5-5';

export const AGENT_NAME_MAX = 30;
export const AGENT_INSTRUCTIONS_MAX = 4000;

type AgentRoles = Record<(typeof AGENT_ROLES)[number][0], boolean>;

/** An AI agent of a channel as its form holds it and the product API takes it. */
export interface AgentForm extends AgentRoles {
  name: string;
  /** "openai" stands for any OpenAI-compatible API, at `base_url`. */
  provider: 'anthropic' | 'openai';
  base_url: string;
  model: string;
  api_key: string;
  instructions: string;
  confirm: boolean;
  /** 0 for no limit. */
  daily_runs: number;
  daily_tokens: number;
  /** The id of the template that the agent was made from. */
  template?: string;
}

export const blankAgent = (): AgentForm => ({
  name: '',
  provider: 'anthropic',
  base_url: '',
  model: DEFAULT_AGENT_MODEL,
  api_key: '',
  instructions: '',
  moderate: true,
  help: true,
  interact: false,
  confirm: true,
  daily_runs: 0,
  daily_tokens: 0,
});

/** Dormant, like `readyAgentsForChannel`: no screen offers ready-made agents yet. */
export const agentFromTemplate = ({
  id,
  name,
  moderate,
  help,
  interact,
}: AgentRoles & { id: string; name: string }): AgentForm => ({
  ...blankAgent(),
  name,
  moderate,
  help,
  interact,
  template: id,
});

export const readyAgentsForChannel = <T extends { scope?: string; available?: boolean }>(agents: readonly T[]): T[] =>
  agents.filter(({ scope, available }) => scope === 'canal' && available);

export const instructionsExcess = (instructions: string): string =>
  tooLong(instructions, AGENT_INSTRUCTIONS_MAX, units);

const hasKey = ({ api_key }: AgentForm): boolean => api_key.length >= 20;
const hasAddress = ({ provider, base_url }: AgentForm): boolean =>
  provider !== 'openai' || base_url.startsWith('https://');

export const canFetchAgentModels = (form: AgentForm): boolean => hasKey(form) && hasAddress(form);

/** The first validation error, worded to stand after "Falta:". */
export const agentFormError = (form: AgentForm): string | null => {
  if (!form.name.trim()) return 'dê um nome ao agente';
  if (!form.model.trim()) return 'escolha o modelo';
  if (!hasKey(form)) return 'cole a chave de API';
  return hasAddress(form) ? null : 'o endereço da API começa com https://';
};

export const agentPayload = ({ base_url, ...form }: AgentForm): Omit<AgentForm, 'base_url'> & { base_url?: string } =>
  form.provider === 'openai' ? { ...form, base_url } : form;

/** "modera, ajuda" */
export const agentRolesText = ({ moderate, help, interact }: AgentRoles): string =>
  [moderate && 'modera', help && 'ajuda', interact && 'interage'].filter(Boolean).join(', ') || 'sem papel';
