/*
 * Lets a channel's operators create, list, change, test and delete its AI agents, each of which
 * has its own Matrix account in the room. A sent form goes through `formOf`, which merges it, then
 * `settingsOf`, which refuses it or drops its key, before it reaches the stored agent. Creation
 * goes on through `addAgent` and `enter`, which registers the account, joins it and makes it an
 * operator. The agents are kept by channel, while the account ids are kept for the whole product,
 * so deleting an agent leaves its id known as a bot's. Creation and the level change of a deletion
 * take the channel's turn, because both read and rewrite its power levels.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { type Context, Hono } from 'hono';
import type { Agent, AgentRun, AgentTest } from '../../../src/api/agents';
import { path } from '../../../src/api/operation';
import { type Json, oneOf, record, shortText, text } from '../../../src/base/json';
import {
  AGENT_INSTRUCTIONS_MAX,
  AGENT_NAME_MAX,
  type AgentForm,
  agentFormError,
  blankAgent,
  canFetchAgentModels,
  DEFAULT_AGENT_MODEL,
} from '../../../src/channels/agentForm';
import { OPERATOR } from '../../../src/text/levels';
import { saved } from '../../saved';
import type { Channel, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { asChanserv, channelState, inTurn, refuseEncrypted, staffChannel } from './channelRooms';

/**
 * Counts disabled agents too; deleting one frees its place.
 */
const AGENTS_MAX = 10;
const RUNS_KEPT = 50;

/** A stub for the providers: this server runs no model and calls no API, so it stores no agent's key. */
const MODELS = {
  anthropic: [DEFAULT_AGENT_MODEL, 'modelo-de-teste'],
  openai: ['modelo-de-teste', 'modelo-de-teste-mini'],
};
const NO_MODEL_RUNS = 'este servidor não roda modelos';

interface Kept {
  agent: Agent;
  /**
   * Stays on the server side of the agent routes, which answer with `agent` or `runs`.
   */
  userId: string;
  /** The newest first. */
  runs: AgentRun[];
}

const agentsOf = saved('agents', (_: Channel) => new Map<string, Kept>());

/** User ids of all agents, deleted ones included: their messages are still shown as a bot's. */
export const agentAccounts = saved('agentAccounts', (_: Product) => new Set<string>());

/** Merges the valid fields of `sent` into `before`. */
function formOf(sent: Json, before = blankAgent()): AgentForm {
  // An absent or null field keeps the earlier value, while an empty string replaces it.
  const short = (field: 'name' | 'base_url' | 'model' | 'api_key' | 'instructions', max: number) =>
    shortText(sent[field] ?? before[field], max);
  // Only a real boolean counts: the string "false" or a null leaves the flag as it was.
  const flag = (field: 'moderate' | 'help' | 'interact') =>
    typeof sent[field] === 'boolean' ? sent[field] : before[field];
  return {
    ...before,
    name: short('name', AGENT_NAME_MAX),
    provider: oneOf(['anthropic', 'openai'], sent.provider, before.provider),
    base_url: short('base_url', 300),
    model: short('model', 100),
    api_key: short('api_key', 1000),
    instructions: short('instructions', AGENT_INSTRUCTIONS_MAX),
    moderate: flag('moderate'),
    help: flag('help'),
    interact: flag('interact'),
  };
}

/** Validates a form and returns what is stored of it: all but the API key. */
function settingsOf(form: AgentForm) {
  const error = agentFormError(form);
  if (error) throw new Refusal(400, error);
  // Picking fields by name matters on an update too: there the form also carries the agent's `id`,
  // `enabled` and `created`, which must not pass as settings.
  const { name, provider, base_url, model, instructions, moderate, help, interact } = form;
  return { name, provider, base_url, model, instructions, moderate, help, interact };
}

/** Sets somebody's power level in the channel, or removes it when `level` is absent. */
async function setLevel(product: Product, room: string, userId: string, level?: number): Promise<void> {
  const address = path`/rooms/${room}/state/m.room.power_levels/`;
  // Read with `asChanserv`, not `channelState`: a refused read has to throw here, since taken as
  // empty it would make the PUT below wipe everybody's level.
  const levels = await asChanserv(product, 'GET', address);
  await asChanserv(product, 'PUT', address, { ...levels, users: { ...record(levels.users), [userId]: level } });
}

/** Registers an account with that name and joins it to the room. Its password and token are kept nowhere. */
async function enter(product: Product, room: string, displayname: string): Promise<string> {
  const { user_id, access_token } = await product.matrix('', 'POST', '/register', {
    username: `agente-${randomBytes(4).toString('hex')}`,
    password: randomUUID(),
    auth: { type: 'm.login.dummy' },
  });
  const [userId, token] = [text(user_id), text(access_token)];
  // Must come before the join: `admission` exempts the ids in this set, and the new account has no
  // age to show to a channel with a minimum one.
  agentAccounts(product).add(userId);
  try {
    await product.matrix(token, 'PUT', path`/profile/${userId}/displayname`, { displayname });
    // Inviting first lets the agent into a channel that is closed to others as well.
    await asChanserv(product, 'POST', path`/rooms/${room}/invite`, { user_id: userId });
    await product.matrix(token, 'POST', path`/join/${room}`, {});
  } catch (error) {
    // Rolls back the invitation.
    await product.matrix(token, 'POST', path`/rooms/${room}/leave`, {}).catch(() => {});
    throw error;
  } finally {
    // Runs last on both ways out, since the rollback still needs the token.
    await product.matrix(token, 'POST', '/logout', {});
  }
  await setLevel(product, room, userId, OPERATOR);
  return userId;
}

/**
 * Call it within the channel's turn: the count is checked long before the agent is stored, so two
 * calls at 9 agents could otherwise end with 11.
 */
export async function addAgent(product: Product, channel: Channel, form: AgentForm): Promise<Agent> {
  // Both the form and the limit are checked before `enter`, so that a refusal leaves no account
  // behind.
  const agent = { ...settingsOf(form), id: randomUUID(), enabled: true, created: product.clock.now() };
  if (agentsOf(channel).size >= AGENTS_MAX) throw new Refusal(409, `um canal tem até ${AGENTS_MAX} agentes`);
  const userId = await enter(product, channel.roomId, agent.name);
  agentsOf(channel).set(agent.id, { agent, userId, runs: [] });
  return agent;
}

/**
 * Compares the model with its provider's list: 'modelo-de-teste' passes, 'outro' fails.
 */
function test({ provider, model }: Agent): AgentTest {
  const models = MODELS[provider];
  return models.includes(model)
    ? { ok: true, reply: `Resposta de teste: ${NO_MODEL_RUNS}`, models }
    : { ok: false, error: `${NO_MODEL_RUNS}, e só conhece os da sua lista de teste`, models };
}

/** Setting up the AI agents of a channel, which is for its staff. */
export function agents(product: Product): Hono<Env> {
  // Checks the level before the agent, so outsiders get 403 whatever id they send. The copy is
  // shallow: `agent` and `runs` are the stored objects, and changing them in place changes what is
  // kept.
  const named = async (c: Context<Env>) => {
    const channel = await staffChannel(product, c);
    const kept = agentsOf(channel).get(c.req.param('agent') ?? '');
    if (!kept) throw new Refusal(404, 'este agente não existe mais');
    return { ...kept, channel };
  };

  return new Hono<Env>()
    .get('/v1/users/bots', (c) => {
      const marked = [...product.accounts.values()].filter(({ modes }) => modes.includes('B'));
      return c.json({ users: [...new Set([...agentAccounts(product), ...marked.map(({ userId }) => userId)])] });
    })
    .get('/v1/channels/:room/agents', async (c) => {
      const all = agentsOf(await staffChannel(product, c));
      return c.json({ agents: Array.from(all.values(), ({ agent }) => agent) });
    })
    .post('/v1/channels/:room/agents', async (c) => {
      const channel = await staffChannel(product, c);
      await refuseEncrypted(product, channel, 'agentes');
      const form = formOf(await body(c));
      return c.json(await inTurn(channel, () => addAgent(product, channel, form)));
    })
    .post('/v1/channels/:room/agents/models', async (c) => {
      await staffChannel(product, c);
      const form = formOf(await body(c));
      if (!canFetchAgentModels(form)) throw new Refusal(400, 'diga a chave e o endereço da API');
      return c.json({ models: MODELS[form.provider], error: `${NO_MODEL_RUNS}: a lista é de teste` });
    })
    .put('/v1/channels/:room/agents/:agent', async (c) => {
      const { channel, agent } = await named(c);
      // Name and provider are taken out of the changes, so they stay as they were at creation.
      const { name, provider, enabled, ...changes } = await body(c);
      // An agent can still be edited or switched off after its channel has become encrypted.
      if (enabled === true) await refuseEncrypted(product, channel, 'agentes');
      // No key is stored, so a placeholder passes the validation, unless a new key is sent.
      Object.assign(agent, settingsOf(formOf(changes, { ...blankAgent(), ...agent, api_key: randomUUID() })));
      // Comes after the validation, so a refused form doesn't switch the agent either.
      if (typeof enabled === 'boolean') agent.enabled = enabled;
      return c.json(agent);
    })
    .delete('/v1/channels/:room/agents/:agent', async (c) => {
      const { channel, agent, userId } = await named(c);
      const room = channel.roomId;
      // The agent is removed from the map last: if a step before that fails, it stays listed and
      // the deletion can be repeated.
      await inTurn(channel, () => setLevel(product, room, userId));
      const { membership } = await channelState(product, room, 'm.room.member', userId);
      // An agent that has already left or been kicked needs no second kick.
      if (membership === 'join') await asChanserv(product, 'POST', path`/rooms/${room}/kick`, { user_id: userId });
      agentsOf(channel).delete(agent.id);
      return c.json({});
    })
    .get('/v1/channels/:room/agents/:agent/runs', async (c) => c.json({ runs: (await named(c)).runs }))
    .post('/v1/channels/:room/agents/:agent/test', async (c) => {
      const { channel, agent, runs } = await named(c);
      await refuseEncrypted(product, channel, 'agentes');
      const result = test(agent);
      // A passed test has no `error`, so it clears the one of an earlier failure.
      agent.last_error = result.error;
      runs.unshift({ at: product.clock.now(), reason: 'teste de conexão', error: result.error });
      runs.splice(RUNS_KEPT);
      return c.json(result);
    });
}
