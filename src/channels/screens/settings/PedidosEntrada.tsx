/*
 * Shows who asked to enter a channel and lets an operator approve or refuse each one. The load
 * turns the API's answer into a queue, and `useAnswer` holds it for the counter, the rows and the
 * later edits. An answered request is taken out of the held queue without a new load, while a
 * failed answer loads the queue again. When the load is refused for lack of rights, a notice
 * replaces the whole page.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { isForbidden } from '../../../api/ProductApi';
import { shortWhen } from '../../../base/dates';
import { refusalOf } from '../../../base/failures';
import { localpart } from '../../../text/nick';
import { Btn } from '../../../ui/form/controls';
import { Group, Head, Notice, Row } from '../../../ui/form/rows';
import { Outcome } from '../../../ui/Outcome';
import { AnsweredRows, Line } from '../../../ui/settings/parts';
import { useRefusal } from '../../../ui/useAction';
import { useAnswer } from '../../../ui/useAnswer';
import { filaPedidos, type JoinRequest, resumoPedidos } from '../../joinRequests';
import type { SectionProps } from './parts';

export function PedidosEntrada({ app: { session, api }, room }: SectionProps) {
  const [isBarred, setBarred] = useState(false);
  const load = async () => {
    try {
      return filaPedidos(await api.pedidosEntrada(room.id));
    } catch (failure) {
      // Set before the throw, because the failure still has to reach `useAnswer`: the notice below
      // needs both this flag and the queue's error. The message is searched too, and `\b` makes
      // "erro 403" match but not "4031".
      setBarred(isForbidden(failure) || /\b403\b|só operador/i.test(refusalOf(failure, '')));
      throw failure;
    }
  };
  const queue = useAnswer(load, true, 'Não deu para carregar os pedidos.');
  const [deciding, setDeciding] = useState<number[]>([]);
  const [error, setError] = useState('');
  const refusal = useRefusal();
  // The flag keeps its value when a later load succeeds, so the error is checked with it.
  if (isBarred && queue.error)
    return (
      <Notice title="Só para quem cuida do canal" text="Os pedidos de entrada aparecem para operadores do canal." />
    );

  const decide = async ({ id }: JoinRequest, aprovar: boolean) => {
    // A list, since several requests can be waiting at once. The functional update keeps ids that
    // another running `decide` has added.
    setDeciding((ids) => [...ids, id]);
    setError('');
    try {
      await api.decidirPedidoEntrada(room.id, id, aprovar);
      queue.change((requests = []) => requests.filter((request) => request.id !== id));
    } catch (failure) {
      setError(refusal(failure, 'Não deu para responder o pedido.'));
      // Another operator may have answered the request first.
      queue.load();
    }
    // Reached after success and failure alike, or the buttons of a failed request would stay
    // disabled.
    setDeciding((ids) => ids.filter((other) => other !== id));
  };
  // Whoever is not among the room's members is shown by the local part of the user id.
  const nameOf = (user = '') => session.members(room.id).find(({ id }) => id === user)?.name ?? localpart(user);
  return (
    <>
      <Head>Pedidos de entrada</Head>
      <Group>
        {queue.value && <Row hint={resumoPedidos(queue.value.length)} />}
        <AnsweredRows answer={queue}>
          {(request) => {
            const name = nameOf(request.user);
            const disabled = deciding.includes(request.id);
            return (
              <Row
                column
                key={request.id}
                title={name}
                hint={shortWhen(request.at) + (request.mensagem && ` · “${request.mensagem}”`)}
              >
                <Line end>
                  <Btn
                    small
                    kind="p"
                    label="Aprovar"
                    name={`Aprovar ${name}`}
                    disabled={disabled}
                    onPress={() => decide(request, true)}
                  />
                  <Btn
                    small
                    label="Recusar"
                    name={`Recusar ${name}`}
                    disabled={disabled}
                    onPress={() => decide(request, false)}
                  />
                </Line>
              </Row>
            );
          }}
        </AnsweredRows>
      </Group>
      <View style={{ margin: 16 }}>
        <Outcome error={error} />
      </View>
    </>
  );
}
