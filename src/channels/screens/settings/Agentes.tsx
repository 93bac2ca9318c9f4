/*
 * Lists the agents of a channel as blocks, under a button that gives way to a form while a new
 * agent is being added. It keeps one id for the open editor and one for the open run list, so
 * opening a panel on one agent closes the same panel on another. Changes made in a block come back
 * through onChanged and reload the shared answer, from which the blocks are drawn again.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { ignore } from '../../../base/ignore';
import { Btn } from '../../../ui/form/controls';
import { Group, Head } from '../../../ui/form/rows';
import { AnsweredRows } from '../../../ui/settings/parts';
import { useAnswer } from '../../../ui/useAnswer';
import type { AgentForm } from '../../agentForm';
import { AgentBlock } from './AgentBlock';
import { NewAgent } from './NewAgent';
import type { SectionProps } from './parts';

/** The AI agents of a channel. The product API runs them; here they are set up. */
export function Agentes(section: SectionProps) {
  const { api, session } = section.app;
  const agents = useAnswer(() => api.agents(section.room.id));
  const [isAdding, setIsAdding] = useState(false);
  /** The agents whose panels are open. */
  const [editing, setEditing] = useState('');
  // An empty string means that none is open. The two ids are independent, so one agent can show
  // its runs while another is being edited.
  const [inspected, setInspected] = useState('');

  // Reloads the list even when the request fails, without waiting for it. A failure then passes on
  // to the form and skips the rest, so the form stays open with its input. The bot ids are fetched
  // last and not awaited: the new agent already exists, and the session only needs them to know it
  // as a bot.
  const create = async (agent: Partial<AgentForm>) => {
    await api.createAgent(section.room.id, agent).finally(() => void agents.load());
    setIsAdding(false);
    ignore(api.botUsers().then((ids) => session.setBots(ids)));
  };
  /** Closing one agent's panel leaves alone the panel that another agent has opened meanwhile. */
  const opener = (set: typeof setEditing, id: string) => (open: boolean) =>
    set((now) => (open ? id : now === id ? '' : now));
  return (
    <>
      {isAdding ? (
        <NewAgent {...section} onCreate={create} onCancel={() => setIsAdding(false)} />
      ) : (
        <View style={{ margin: 16, marginBottom: 0 }}>
          <Btn kind="p" label="Novo agente" onPress={() => setIsAdding(true)} />
        </View>
      )}
      <Head>Agentes do canal</Head>
      <Group>
        <AnsweredRows answer={agents} empty="Nenhum agente neste canal.">
          {(agent) => (
            <AgentBlock
              key={agent.id}
              {...section}
              agent={agent}
              onChanged={agents.load}
              isEditing={editing === agent.id}
              onEditing={opener(setEditing, agent.id)}
              showsRuns={inspected === agent.id}
              onShowRuns={opener(setInspected, agent.id)}
            />
          )}
        </AnsweredRows>
      </Group>
    </>
  );
}
