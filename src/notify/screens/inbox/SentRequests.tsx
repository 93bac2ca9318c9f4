import { useState } from 'react';
import { Text, View } from 'react-native';
import type { SentRequest } from '../../../session/people/invitations';
import { Avatar } from '../../../ui/Avatar';
import { Botao } from '../../../ui/Botao';
import { ListRow } from '../../../ui/ListRow';
import { Group, Head } from '../../../ui/settings/rows';
import { useTheme } from '../../../ui/theme';

interface Props {
  requests: SentRequest[];
  onWithdraw(request: SentRequest): Promise<unknown>;
}

/** What the user asked of others, and may take back. */
export function SentRequests({ requests, onWithdraw }: Props) {
  const t = useTheme();
  const [withdrawing, setWithdrawing] = useState('');
  const withdraw = async (request: SentRequest) => {
    setWithdrawing(request.key);
    await onWithdraw(request);
    setWithdrawing('');
  };
  if (!requests.length) return null;
  return (
    <View role="group" aria-label="Pedidos enviados">
      <Head>Enviados ({requests.length})</Head>
      <Group>
        {requests.map((request) => {
          const { key, kind, userId, name } = request;
          return (
            <ListRow
              key={key}
              lead={<Avatar id={userId || key} name={name} size={42} />}
              title={kind === 'friend' ? `Pedido de amizade enviado a ${name}` : `Pedido de contato enviado a ${name}`}
              lines={2}
              right={
                <Botao
                  small
                  label="Retirar"
                  name={`Retirar pedido enviado a ${name}`}
                  busy={withdrawing === key}
                  disabled={!!withdrawing && withdrawing !== key}
                  onPress={() => withdraw(request)}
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
