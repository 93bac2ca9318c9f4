/*
 * Collects the details of a new agent and hands them to the caller, which does the creating. All
 * fields live in one form object, and agentPayload turns it into what is sent, both for creation
 * and for asking the provider which models it has. The model list is optional help: a model can be
 * typed without it. Checks run on each render and decide whether the create button works.
 */
import { useState } from 'react';
import { Btn, Field, Segmented } from '../../../ui/form/controls';
import { Group, Head, Note, Row } from '../../../ui/form/rows';
import { Pill, Pills } from '../../../ui/Pill';
import { FieldLine, Line, useRunOnce } from '../../../ui/settings/parts';
import { useAction } from '../../../ui/useAction';
import {
  AGENT_NAME_MAX,
  AGENT_ROLES,
  type AgentForm,
  agentFormError,
  agentPayload,
  blankAgent,
  canFetchAgentModels,
  DEFAULT_AGENT_MODEL,
  instructionsExcess,
} from '../../agentForm';
import { modelsNotice } from '../../agentTexts';
import { Instructions, KeyField, Models } from './agentFields';
import type { SectionProps } from './parts';

/**
 * The v values are what the form stores as its provider, and they are compared literally below to
 * decide which fields appear.
 */
const PROVIDERS = [
  { v: 'anthropic', label: 'Anthropic (Claude)' },
  { v: 'openai', label: 'Compatível com OpenAI' },
] as const;

/**
 * onCreate returns a promise so that the button can stay busy until the creation settles. Closing
 * the form afterwards is up to the caller.
 */
interface Props extends SectionProps {
  onCreate(agent: Partial<AgentForm>): Promise<void>;
  onCancel(): void;
}

export function NewAgent({ app: { api }, room, onCreate, onCancel }: Props) {
  const creating = useRunOnce();
  // Kept apart from creating, so fetching models does not block the create button, and its error
  // appears right below the model field.
  const listing = useAction();
  const [form, setForm] = useState(blankAgent);
  // Remembers which provider was asked along with the answer, because the form may have moved on
  // to the other one by the time the answer arrives.
  const [listed, setListed] = useState<{ provider: string; models?: string[]; error?: string }>();
  // Merges into the latest state rather than the rendered form, so two updates in a row do not
  // undo each other.
  const set = (fields: Partial<AgentForm>) => setForm((before) => ({ ...before, ...fields }));

  const listModels = async () => {
    // Taken from the same payload that creation uses, so the models are asked for with the address
    // and key the agent would get.
    const { provider, base_url, api_key } = agentPayload(form);
    // Drops the previous answer before asking. If the request then fails, the error does not
    // appear beside an older list.
    setListed(undefined);
    // The provider is the one read before the request. An answer may carry an error text instead
    // of models, and both kinds end up in the same notice.
    setListed({ provider, ...(await api.agentModels(room.id, { provider, base_url, api_key })) });
  };

  // Decides whether the address field is shown. Switching provider also replaces the model, with
  // an empty one for openai and the default for anthropic, since a name from one would not fit the
  // other. The key and address already typed are kept.
  const isOpenAi = form.provider === 'openai';
  // Hides an answer that belongs to the other provider. Ask with anthropic, switch to openai, and
  // the list disappears; switch back and it shows again without a new request.
  const found = listed?.provider === form.provider ? listed : undefined;
  // Serves twice: any text disables the create button and is printed below it as what is missing.
  // Instructions that are too long disable the button as well, but through their own check, so
  // this note does not mention them.
  const lacks = agentFormError(form);
  return (
    <>
      <Head>Novo agente</Head>
      <Group>
        <Row column>
          <Field
            autoFocus
            label="Nome do agente"
            placeholder="Nome (ex.: Sentinela)"
            maxLength={AGENT_NAME_MAX}
            value={form.name}
            onChangeText={(name) => set({ name })}
          />
          <Segmented
            label="Provedor"
            lines={2}
            options={PROVIDERS}
            value={form.provider}
            onChange={(provider) => set({ provider, model: provider === 'openai' ? '' : DEFAULT_AGENT_MODEL })}
          />
          {isOpenAi && (
            <Field
              mono
              inputMode="url"
              label="Endereço da API"
              placeholder="https://api.openai.com/v1"
              value={form.base_url}
              onChangeText={(base_url) => set({ base_url })}
            />
          )}
          <KeyField
            label="Chave de API"
            placeholder="Chave de API"
            value={form.api_key}
            onChangeText={(api_key) => set({ api_key })}
          />
          <FieldLine
            mono
            label="Modelo"
            placeholder={isOpenAi ? 'nome do modelo' : DEFAULT_AGENT_MODEL}
            value={form.model}
            onChangeText={(model) => set({ model })}
            button={listing.busy ? 'Buscando…' : 'Buscar modelos'}
            ready={!listing.busy && canFetchAgentModels(form)}
            onUse={() => listing.run(listModels)}
          />
          {!!listing.error && <Note alert>{listing.error}</Note>}
          {found && (
            <Note live tone="fg">
              {modelsNotice(found)}
            </Note>
          )}
          {!!found?.models?.length && (
            <Models models={found.models} model={form.model} onPick={(model) => set({ model })} />
          )}
          <Note>
            A chave fica cifrada no servidor e não aparece de novo. Use uma chave de API (Anthropic ou compatível com
            OpenAI); assinaturas de uso pessoal não servem para isso.
          </Note>
          <Instructions
            placeholder="Instruções: o jeito do agente, o que vigiar, como ajudar… (as regras do canal ele já recebe)"
            value={form.instructions}
            onChangeText={(instructions) => set({ instructions })}
          />
          <Pills>
            {AGENT_ROLES.map(([role, label]) => (
              <Pill key={role} label={label} on={form[role]} onPress={() => set({ [role]: !form[role] })} />
            ))}
          </Pills>
          <Note>
            O agente entra no canal com o seu cargo, no máximo operador (@), e age só aqui: apaga, tira e bloqueia como
            um operador faria. Tudo o que ele faz fica registrado.
          </Note>
          <Line end>
            <Btn label="Cancelar" onPress={onCancel} />
            <Btn
              kind="p"
              label={creating.busy ? 'Criando…' : 'Criar agente'}
              disabled={creating.busy || !!lacks || !!instructionsExcess(form.instructions)}
              onPress={() => creating.run(() => onCreate(agentPayload(form)), 'Agente criado: ele já entrou no canal.')}
            />
          </Line>
          {!!lacks && (
            <Line end>
              <Note>Falta: {lacks}.</Note>
            </Line>
          )}
        </Row>
      </Group>
    </>
  );
}
