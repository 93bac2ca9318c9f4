/*
 * Lists the user's own friend and contact requests that still wait for an answer, each with a
 * button to take it back. The list, the withdrawal and the action come from the caller and no
 * state is kept here, so a row goes away only when the caller passes a list without it.
 */
import { Text, View } from 'react-native';
import type { SentRequest } from '../../../session/people/invitations';
import { ActionButton } from '../../../ui/ActionButton';
import { Avatar } from '../../../ui/Avatar';
import { Group, Head } from '../../../ui/form/rows';
import { ListRow } from '../../../ui/ListRow';
import { useTheme } from '../../../ui/theme';
import type { useAction } from '../../../ui/useAction';

interface Props {
  requests: SentRequest[];
  /**
   * One action serves the whole list: the buttons all get this same object and so share its `busy`
   * state.
   */
  action: Pick<ReturnType<typeof useAction>, 'busy' | 'run'>;
  withdraw(request: SentRequest): Promise<unknown>;
}

/** Requests that the user sent and can withdraw. */
export function SentRequests({ requests, action, withdraw }: Props) {
  const t = useTheme();
  // Without requests the heading goes too, instead of showing a count of 0.
  if (!requests.length) return null;
  return (
    <View role="group" aria-label="Pedidos enviados">
      <Head>Enviados ({requests.length})</Head>
      <Group>
        {requests.map((request) => {
          // `userId` may be empty; the avatar then takes `key` as its id.
          const { key, kind, userId, name } = request;
          return (
            <ListRow
              key={key}
              lead={<Avatar id={userId || key} name={name} size={42} />}
              title={kind === 'friend' ? `Pedido de amizade enviado a ${name}` : `Pedido de contato enviado a ${name}`}
              lines={2}
              right={
                <ActionButton
                  small
                  label="Retirar"
                  name={`Retirar pedido enviado a ${name}`}
                  action={action}
                  change={() => withdraw(request)}
                />
              }
            >
              <Text style={{ fontFamily: t.mono, fontSize: 11.5, color: t.mf }}>Aguardando resposta</Text>
            </ListRow>
          );
        })}
      </Group>
    </View>
  );
}
