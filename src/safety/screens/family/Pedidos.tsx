/*
 * Lists the requests that wait, the approved entries and past decisions for one account. The
 * guardian and the dependent see the same rows, but the buttons to decide and remove are drawn for
 * a guardian alone. Presses are passed up to the center, which calls the server and hands down a
 * new summary. While a decision is in flight or the lists have just shifted, the buttons are held
 * back.
 */
import { Text, View } from 'react-native';
import type { ApprovedEntry, FamilyRequest } from '../../../api/family';
import { dayAndMonth } from '../../../base/dates';
import { dotted } from '../../../base/strings';
import { Botao } from '../../../ui/Botao';
import { Icon } from '../../../ui/Icon';
import { Labelled } from '../../../ui/Labelled';
import { Paragraph } from '../../../ui/Paragraph';
import { useStyles, useTheme } from '../../../ui/theme';
import { useSteady } from '../../../ui/useSteady';
import { accountOf, approvedName, requestName } from '../../familyRequests';
import { familyWhen, waitingText } from '../../familyTexts';
import { textStyles } from '../textStyles';
import { CardRow, FamilyButton, FamilyCard, NoRows, type Shown } from './pieces';
import { RequestRow, TargetFace } from './RequestRow';

interface Props extends Shown {
  /** The request of a decision is in flight. */
  busy: boolean;
  onOpen(request: FamilyRequest): void;
  onDecide(request: FamilyRequest, approve: boolean): void;
  onRemove(entry: ApprovedEntry): void;
}

export function Pedidos({ sum, isGuardian, depName, name, busy: isDeciding, onOpen, onDecide, onRemove }: Props) {
  const [x, t] = [useStyles(textStyles), useTheme()];
  const { requests, approved, history } = sum;
  const isSteady = useSteady(JSON.stringify([requests.map(({ id }) => id), approved.map(({ target }) => target)]));
  // When a row leaves, those below move up, and a press meant for one request could decide
  // another. Opening a request stays possible, as it decides nothing.
  const busy = isDeciding || !isSteady;
  return (
    <>
      <Text style={x.small}>{waitingText(sum, isGuardian, depName)}</Text>
      {!requests.length && <Paragraph>Nenhum pedido agora.</Paragraph>}
      {requests.map((request) => (
        <View key={request.id} role="group" aria-label={requestName(request, name)} style={{ gap: 8 }}>
          <RequestRow {...{ request, sum, depName, name, onOpen }} />
          {isGuardian && (
            <View style={x.row}>
              <FamilyButton grow busy={busy} label="Recusar" onPress={() => onDecide(request, false)} />
              <FamilyButton grow busy={busy} kind="primary" label="Aprovar" onPress={() => onDecide(request, true)} />
            </View>
          )}
        </View>
      ))}

      <Labelled label={`Aprovados · ${approved.length}`}>
        <FamilyCard rows>
          {!approved.length && (
            <NoRows text="Ninguém aprovado ainda. O responsável sempre pode conversar e o canal de ajuda sempre abre." />
          )}
          {approved.map((entry) => {
            const shown = approvedName(entry, name);
            // Is false for a dependent, which leaves the end of the row empty. The spoken name
            // includes the entry, since a list of buttons that all say "Remover" could not be told
            // apart.
            const remove = isGuardian && (
              <Botao
                small
                danger
                label="Remover"
                name={`Remover ${shown}`}
                disabled={busy}
                onPress={() => onRemove(entry)}
              />
            );
            // The target serves as the key, so it has to be unique among the approved entries.
            return (
              <CardRow key={entry.target} lead={<TargetFace of={entry} name={shown} size={30} />} end={remove}>
                <Text numberOfLines={1} style={x.strong}>
                  {shown}
                </Text>
                <Text style={x.small}>
                  {dotted(accountOf(entry, sum.user), dayAndMonth(entry.at), `por ${name(entry.by)}`)}
                </Text>
              </CardRow>
            );
          })}
        </FamilyCard>
      </Labelled>

      {history.length > 0 && (
        <Labelled label="Histórico">
          <FamilyCard rows>
            {history.map((request) => {
              const { id, status, decided_at: at, decided_by: by } = request;
              // Any status other than 'approved' is drawn as refused, in the icon, its colour and
              // the text.
              const isApproved = status === 'approved';
              // A decision without a time or a decider passes an empty part for it; "!!at" makes
              // sure that a 0 goes in as false and not as a number.
              const when = dotted(accountOf(request, sum.user), !!at && familyWhen(at), by && `por ${name(by)}`);
              return (
                <CardRow key={id} lead={<Icon n={isApproved ? 'check' : 'x'} s={17} c={isApproved ? t.ok : t.de} />}>
                  <Text style={x.body}>
                    {isApproved ? 'Aprovado: ' : 'Recusado: '}
                    {requestName(request, name)}
                    <Text style={x.small}>{`  ${when}`}</Text>
                  </Text>
                </CardRow>
              );
            })}
          </FamilyCard>
        </Labelled>
      )}
    </>
  );
}
