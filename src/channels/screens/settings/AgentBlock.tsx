/*
 * Draws one agent as a switch, role pills and buttons, with an editor and a list of past runs that
 * unfold below. The parent decides which panels are open and supplies the agent, while the test
 * result and the fetched runs are kept here. Edits and deletion end by calling onChanged, so the
 * parent can refresh the agent this block is drawn from. A connection test also feeds the editor:
 * its models become the choices there, and a result that is not ok opens it.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import type { Agent, AgentRun, AgentTest } from '../../../api/agents';
import { Btn, Field } from '../../../ui/form/controls';
import { Note, Row, Toggle } from '../../../ui/form/rows';
import { Pill, Pills } from '../../../ui/Pill';
import { Line, useRunOnce } from '../../../ui/settings/parts';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { styles, useStyles } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { AGENT_ROLES, type AgentForm, agentRolesText, instructionsExcess } from '../../agentForm';
import { testNotice } from '../../agentTexts';
import { when } from '../../when';
import { Instructions, KeyField, Models } from './agentFields';
import { flipped, type SectionProps } from './parts';

interface Props extends SectionProps {
  agent: Agent;
  /** Called after a failed change too. */
  onChanged(): unknown;
  /**
   * Both panels are controlled by the parent: this block asks for a change through the callback
   * and unfolds only when the flag comes back true.
   */
  isEditing: boolean;
  onEditing(open: boolean): void;
  showsRuns: boolean;
  onShowRuns(open: boolean): void;
}

/** One agent with its actions. The result of a connection test shows here, beside the button that started it. */
export function AgentBlock({
  app: { api },
  room,
  agent,
  onChanged,
  isEditing,
  onEditing,
  showsRuns,
  onShowRuns,
}: Props) {
  const { id, name, enabled } = agent;
  const run = useRun();
  const deleting = useRunOnce();
  // Testing and fetching runs each keep their own error. They share one note, where the error of
  // the test comes first.
  const testing = useAction();
  const asking = useAction();
  const [tested, setTested] = useState<AgentTest>();
  const [runs, setRuns] = useState<AgentRun[]>([]);

  // finally calls onChanged after success and failure alike, and waits for a promise it returns
  // before run sees the outcome. What run resolves to matters to the editor: onSave closes it only
  // on a truthy value, so a failed save keeps the typed text.
  const update = (changes: Partial<AgentForm & Agent>, okText: string) =>
    run(() => api.updateAgent(room.id, id, changes).finally(onChanged), okText);
  // Removes the previous result first, which also empties the editor's model choices while the
  // test runs. An answer with ok false is still a result: it is shown and opens the editor, where
  // model and key can be corrected. A rejected request skips everything after the await and is
  // left to testing.run.
  const test = async () => {
    setTested(undefined);
    const result = await api.testAgent(room.id, id);
    setTested(result);
    if (!result.ok) onEditing(true);
    onChanged();
  };
  // Fetches before opening, so the panel never claims that the agent has done nothing while the
  // answer is on its way. If the request fails, the panel stays closed. Closing needs no request,
  // and each opening fetches anew.
  const flipRuns = async () => {
    if (!showsRuns) setRuns(await api.agentRuns(room.id, id));
    onShowRuns(!showsRuns);
  };
  const remove = () => deleting.run(() => api.deleteAgent(room.id, id).finally(onChanged), `${name} removido`);

  // Any provider other than 'anthropic' is shown by its base address.
  const provider = agent.provider === 'anthropic' ? 'Anthropic' : agent.base_url;
  const error = testing.error || asking.error;
  return (
    <>
      <Toggle
        title={name}
        hint={`${provider} · ${agent.model}\n${agentRolesText(agent)} · criado em ${when(agent.created)}`}
        on={enabled}
        onChange={() => update({ enabled: !enabled }, flipped(name, enabled))}
      />
      <Row column>
        {!!agent.last_error && <Note tone="de">{agent.last_error}</Note>}
        <Pills>
          {AGENT_ROLES.map(([role, , label]) => (
            <Pill key={role} label={label} on={agent[role]} onPress={() => update({ [role]: !agent[role] }, 'Salvo')} />
          ))}
        </Pills>
        <Line>
          <Btn
            small
            label={testing.busy ? 'Testando…' : 'Testar conexão'}
            disabled={testing.busy}
            onPress={() => testing.run(test)}
          />
          <Btn small label="Editar" onPress={() => onEditing(!isEditing)} />
          <Btn small label="O que fez" onPress={() => asking.run(flipRuns)} />
          <Btn small kind="danger" label="Apagar" name={`Apagar ${name}`} onPress={remove} />
        </Line>
        {!!error && <Note alert>{error}</Note>}
        {tested && (
          <Note live tone="fg">
            {testNotice(name, tested)}
          </Note>
        )}
        {isEditing && (
          <Editor
            agent={agent}
            models={tested?.models ?? []}
            onSave={async (changes) => (await update(changes, 'Agente salvo')) && onEditing(false)}
          />
        )}
        {showsRuns && <Runs runs={runs} />}
      </Row>
    </>
  );
}

interface EditorProps {
  agent: Agent;
  /**
   * Empty until a connection test has returned some; the editor then shows a hint to run the test,
   * and the model can still be typed by hand.
   */
  models: string[];
  onSave(changes: Partial<AgentForm>): void;
}

/**
 * Copies model and instructions into local state when it mounts, so a reload of the agent doesn't
 * overwrite what is being typed. Closing the panel unmounts it and drops unsaved text. The text
 * field and the model choices write the same state. Saving trims the model, so " m1 " is sent as
 * "m1", and an untouched key goes out as undefined, which stands for keeping the present one.
 */
function Editor({ agent, models, onSave }: EditorProps) {
  const [model, setModel] = useState(agent.model);
  const [instructions, setInstructions] = useState(agent.instructions);
  const [key, setKey] = useState('');
  return (
    <>
      <Field mono label="Modelo" placeholder="nome do modelo" value={model} onChangeText={setModel} />
      {models.length ? (
        <Models models={models} model={model} onPick={setModel} />
      ) : (
        <Note>Toque em Testar conexão para buscar os modelos da sua API.</Note>
      )}
      <Instructions placeholder="Instruções" value={instructions} onChangeText={setInstructions} />
      <KeyField
        label="Chave nova"
        placeholder="Chave nova (deixe vazio para manter)"
        value={key}
        onChangeText={setKey}
      />
      <Line end>
        <Btn
          small
          kind="p"
          label="Salvar"
          disabled={!model.trim() || !!instructionsExcess(instructions)}
          onPress={() => onSave({ instructions, model: model.trim(), api_key: key || undefined })}
        />
      </Line>
    </>
  );
}

/**
 * A run with neither actions nor an error gets the suffix "nada a fazer" on its first line;
 * otherwise the actions, the error or both follow below it.
 */
function Runs({ runs }: { runs: AgentRun[] }) {
  const s = useStyles(makeStyles);
  if (!runs.length) return <Note>Ainda não fez nada.</Note>;
  return runs.map(({ at, reason, actions, error }, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: runs have no id, and their list is replaced as a whole
    <View key={place} style={s.run}>
      <Note>{`${when(at)} · ${reason}${actions || error ? '' : ' · nada a fazer'}`}</Note>
      {!!actions && <Text style={s.actions}>{actions}</Text>}
      {!!error && <Note tone="de">{error}</Note>}
    </View>
  ));
}

const makeStyles = styles((t) => ({
  run: { gap: 4, padding: 10, borderWidth: 1, borderColor: t.bd, borderRadius: t.radiusSm },
  actions: { fontFamily: t.mono, fontSize: 12.5, color: t.fg },
}));
