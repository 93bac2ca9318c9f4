/*
 * Checks the rules of the agent form: which gap is reported, when models can be listed, what is
 * sent, and how roles and templates are handled. Most cases change one or two fields of a form
 * that is complete, so an error can come from nothing else.
 */
import { expect, it } from 'vitest';
import {
  agentFormError,
  agentFromTemplate,
  agentPayload,
  agentRolesText,
  blankAgent,
  canFetchAgentModels,
  readyAgentsForChannel,
} from './agentForm';

/**
 * A blank agent lacks just a name and a key. The key has exactly 20 characters, the least
 * accepted, so 19 below must fail.
 */
const ready = { ...blankAgent(), name: 'Sentinela', api_key: 'k'.repeat(20) };

// The last row has the same plain http address as the one before but passes, because the address
// is checked for the provider 'openai' alone.
it.each([
  [{ name: ' ' }, 'dê um nome ao agente'],
  [{ model: '' }, 'escolha o modelo'],
  [{ api_key: 'k'.repeat(19) }, 'cole a chave de API'],
  [{ provider: 'openai', base_url: 'http://x' } as const, 'o endereço da API começa com https://'],
  [{ base_url: 'http://x' }, null],
])('the form with %j: %s', (change, error) => {
  expect(agentFormError({ ...ready, ...change })).toBe(error);
});

it('lists models before the agent has a name', () => {
  expect(canFetchAgentModels({ ...ready, name: '', model: '' })).toBe(true);
  // The blank form's address is empty, which does not begin with https.
  expect(canFetchAgentModels({ ...ready, provider: 'openai' })).toBe(false);
});

it('sends an address only to services that have one of their own', () => {
  expect(agentPayload({ ...ready, base_url: 'https://x' })).not.toHaveProperty('base_url');
  expect(agentPayload({ ...ready, base_url: 'https://x', provider: 'openai' })).toHaveProperty('base_url', 'https://x');
});

it('words the roles', () => {
  const none = { moderate: false, help: false, interact: false };
  expect(agentRolesText(none)).toBe('sem papel');
  expect(agentRolesText({ ...none, moderate: true, interact: true })).toBe('modera, interage');
});

it('offers a channel the ready agents that it can have, and takes only name and roles from one', () => {
  // Hides the form of the same name above: here it is a template, with an id and a scope.
  const ready = {
    id: 'guia',
    name: 'Guia',
    scope: 'canal',
    available: true,
    moderate: false,
    help: true,
    interact: true,
  };
  expect(readyAgentsForChannel([ready, { ...ready, scope: 'conta' }, { ...ready, available: false }])).toEqual([ready]);
  const form = agentFromTemplate(ready);
  // The confirm flag comes from the blank form, as the template has none. The template's id moves
  // to another field, so the form must have no id of its own.
  expect(form).toMatchObject({ template: 'guia', name: 'Guia', moderate: false, interact: true, confirm: true });
  expect(form).not.toHaveProperty('id');
});
