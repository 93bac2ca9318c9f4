/*
 * Describes the requests that manage a room's webhooks and agents. Apart from the catalog and the
 * user's own agents, each path begins with the room, so a webhook or agent is addressed by room
 * and id together. List entries name the reply key that holds their array, and callers receive the
 * array itself.
 */
import type { AgentForm } from '../channels/agentForm';
import { del, get, list, path, post, put, request } from './operation';

/** What writes into a channel by itself: webhooks and AI agents. */
export const agents = {
  webhooks: (room: string) => get(path`/v1/channels/${room}/webhooks`, list<Webhook>('webhooks')),
  /** Only this response holds the webhook's secret address. */
  createWebhook: (room: string, name: string, avatar?: string) =>
    post<Webhook & { url: string }>(path`/v1/channels/${room}/webhooks`, { name, avatar }),
  // PATCH is sent through `request`, and `changes` becomes the body as it stands.
  updateWebhook: (room: string, webhook: string, changes: object) =>
    request('PATCH', path`/v1/channels/${room}/webhooks/${webhook}`, changes),
  // Posts without a body. The path names the webhook by its id, which is not the key being
  // replaced.
  regenerateWebhookKey: (room: string, webhook: string) =>
    post(path`/v1/channels/${room}/webhooks/${webhook}/regenerate`),
  deleteWebhook: (room: string, webhook: string) => del(path`/v1/channels/${room}/webhooks/${webhook}`),

  agents: (room: string) => get(path`/v1/channels/${room}/agents`, list<Agent>('agents')),
  agentCatalog: () => get('/v1/agents/catalog', list<unknown>('agents')),
  // This reply keeps its array under 'groups', not 'agents', and the elements are untyped, so
  // check their shape before use.
  myAgents: () => get('/v1/me/agents', list<unknown>('groups')),
  createAgent: (room: string, agent: Partial<AgentForm>) => post<Agent>(path`/v1/channels/${room}/agents`, agent),
  // The type joins form and server record, so `enabled` can be switched here and a new `api_key`
  // sent, though Agent never hands a key back.
  updateAgent: (room: string, agent: string, changes: Partial<AgentForm & Agent>) =>
    put(path`/v1/channels/${room}/agents/${agent}`, changes),
  deleteAgent: (room: string, agent: string) => del(path`/v1/channels/${room}/agents/${agent}`),
  agentRuns: (room: string, agent: string) =>
    get(path`/v1/channels/${room}/agents/${agent}/runs`, list<AgentRun>('runs')),
  // A POST although it only asks for a list: the provider's key travels in the body and stays out
  // of the address. The reply may carry `error` in place of `models`.
  agentModels: (room: string, source: { provider: string; base_url?: string; api_key: string }) =>
    post<{ models?: string[]; error?: string }>(path`/v1/channels/${room}/agents/models`, source),
  testAgent: (room: string, agent: string) => post<AgentTest>(path`/v1/channels/${room}/agents/${agent}/test`),
  linkAgent: (room: string, agent: string, rooms: string[]) =>
    post(path`/v1/channels/${room}/agents/${agent}/link`, { rooms }),
};

export interface Webhook {
  id: string;
  name: string;
  created: number;
  /** Messages published through it. */
  uses: number;
  last_used?: number;
}

/** An agent as the server returns it, which is without its API key. */
export interface Agent extends Omit<AgentForm, 'api_key' | 'confirm' | 'daily_runs' | 'daily_tokens' | 'template'> {
  id: string;
  enabled: boolean;
  created: number;
  last_error?: string;
}

export interface AgentRun {
  at: number;
  reason: string;
  /** Absent when it did nothing. */
  actions?: string;
  error?: string;
}

/**
 * `error` and `models_error` are separate fields, so look at both.
 */
export interface AgentTest {
  ok: boolean;
  reply?: string;
  error?: string;
  models?: string[];
  models_error?: string;
}
