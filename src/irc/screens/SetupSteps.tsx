/*
 * Shows how to connect a chosen IRC client: the steps, the command to copy and, if the access has
 * dev set, a choice of address. The choices live in the parent as one Setup, and each change sends
 * a whole new one, so the field that was not touched has to be passed along.
 */
import { View } from 'react-native';
import { Botao } from '../../ui/Botao';
import { Code, Segmented } from '../../ui/form/controls';
import { Note } from '../../ui/form/rows';
import { IRC_CLIENTS, IRC_LOCAL_HINT, type IrcAccess, ircConnectCommand, ircSteps, ircTarget } from '../gateway';

export interface Setup {
  client: string;
  /** Shows the address of a gateway on the developer's own machine. */
  local: boolean;
}

interface Props {
  userId: string;
  irc?: IrcAccess;
  /**
   * Left out in the general help, where a note then asks the reader to fill in their own.
   */
  password?: string;
  setup: Setup;
  onSetup(setup: Setup): void;
  /** The text that was last handed to the share sheet. */
  shared: string;
  onShare(command: string): void;
}

const CLIENTS = IRC_CLIENTS.map(({ id, label }) => ({ v: id, label }));

/** How an IRC client signs on to the gateway. */
export function SetupSteps({ userId, irc, password, setup, onSetup, shared, onShare }: Props) {
  const { client, local } = setup;
  const target = ircTarget(irc, local);
  // Worked out even while local is false, so that the Local option can show its address before it
  // is picked.
  const dev = ircTarget(irc, true);
  const command = ircConnectCommand(client, userId, password, target) ?? '';
  // Compares the text, so a change of client or address that alters the command brings back the
  // label for copying.
  const isShared = shared === command;
  return (
    <>
      <Segmented label="Cliente IRC" value={client} options={CLIENTS} onChange={(v) => onSetup({ local, client: v })} />
      <View style={{ gap: 4 }}>
        {ircSteps(client, userId, target)?.map((step, place) => (
          <Note key={step} tone="fg">{`${place + 1}. ${step}`}</Note>
        ))}
      </View>
      <Code label="Comando de conexão" text={command} />
      <Botao
        small
        icon={isShared ? 'check' : 'copy'}
        label={isShared ? 'Comando copiado' : 'Copiar comando'}
        onPress={() => onShare(command)}
      />
      {irc?.dev && (
        <Segmented
          label="Endereço"
          lines={2}
          value={local}
          options={[
            { v: false, label: 'Rede' },
            { v: true, label: `Local (${dev.host}:${dev.port})` },
          ]}
          onChange={(v) => onSetup({ client, local: v })}
        />
      )}
      {local && <Note>{IRC_LOCAL_HINT}</Note>}
      {!password && (
        <Note>{'Troque <sua-senha> pela senha de app. Ela só aparece completa logo depois de criada.'}</Note>
      )}
    </>
  );
}
