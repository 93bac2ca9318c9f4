/*
 * Draws the family center inside a panel: a top bar, chips that pick the dependent and the tab,
 * and one page below them. useFamily loads the home data and the summary of the account on view,
 * and Center packs the summary into one object that the pages receive. Decisions, removals and
 * unlinking go back through one helper that runs the server call and then refreshes, while rule
 * edits go through a separate object kept per account. An opened request takes the place of the
 * whole view until it is decided or left.
 */
import { useEffect, useState } from 'react';
import { ScrollView, View } from 'react-native';
import type { FamilyApi, FamilyRequest } from '../../../api/family';
import type { AppContext } from '../../../app/context';
import { Chip, ChipRow } from '../../../ui/Chip';
import { Failed } from '../../../ui/Failed';
import { Outcome } from '../../../ui/Outcome';
import { Panel } from '../../../ui/Panel';
import { TopBar } from '../../../ui/TopBar';
import { useAction, useRefusal } from '../../../ui/useAction';
import { useCell } from '../../../ui/useCell';
import { useSession } from '../../../ui/useSession';
import { Waiting } from '../../../ui/Waiting';
import { ruleChangesOf } from '../../services/RuleChanges';
import { familyName, useFamily } from '../../services/useFamily';
import { ApproveContact } from './ApproveContact';
import { Atividade } from './Atividade';
import { ConversasExternas } from './ConversasExternas';
import { FamilyRulesPage } from './FamilyRulesPage';
import { LinkSection } from './LinkSection';
import { Pedidos } from './Pedidos';
import { COLUMN, type Shown } from './pieces';
import { Registro } from './Registro';
import { Resumo } from './Resumo';

/**
 * Tab is derived from these keys, and their order here is the order in which the chips are drawn.
 */
const TABS = {
  resumo: 'Resumo',
  pedidos: 'Pedidos',
  regras: 'Regras',
  atividade: 'Atividade',
  externas: 'Externas',
  registro: 'Registro',
  vinculo: 'Vínculo',
};

type Tab = keyof typeof TABS;

interface Props {
  app: AppContext;
  api: FamilyApi;
  /** The code of the invitation whose link opened the center. */
  initialCode: string;
  /** The system's step back. */
  onBack(): void;
  /**
   * Leaves the center itself: the top bar uses it, as do the jumps to a profile or a conversation,
   * while the Panel closes through onBack.
   */
  onClose(): void;
}

/** Guardian and dependent see the same pages here; only the guardian acts on them. */
export default function FamilyCenter(props: Props) {
  return (
    <Panel open label="Família" onClose={props.onBack}>
      <Center {...props} />
    </Panel>
  );
}

function Center({ app, api, initialCode, onClose }: Props) {
  const { session } = app;
  const me = session.userId;
  const [chosen, setChosen] = useState('');
  const [chosenTab, setTab] = useState<Tab>(initialCode ? 'vinculo' : 'resumo');
  // The request as it was when tapped. It is kept because the loaded list may drop the request
  // while its page is open.
  const [opened, setOpened] = useState<FamilyRequest>();
  const { home, account, sum, refresh, amend, saveRules, ...loading } = useFamily(api, me, chosen);
  const action = useAction();
  const changes = ruleChangesOf(api, account ?? '');
  const unsavedRule = useCell(changes.error);
  const refusal = useRefusal();
  // Hands the refusal handler to the changes of the account on view. The cleanup empties their
  // error when another account takes over or the center closes, so that an old message does not
  // show up later.
  useEffect(() => {
    changes.refusal = refusal;
    return () => changes.error.set('');
  }, [changes, refusal]);

  // Redraws when the conversations have loaded: the names come from them.
  useSession(session, (of) => of.rooms());
  // False while no account is known and also when the account is one's own, which is the
  // dependent's view.
  const isGuardian = !!account && account !== me;
  const name = (id: string) => (id === me ? 'você' : familyName(session, id));
  const depName = familyName(session, account ?? '');
  // Stays undefined until the summary has loaded; page() and the opened request both depend on
  // that.
  const shown: Shown | undefined = sum && { sum, isGuardian, depName, name };
  // Without an account only the link page makes sense, so the choice is overridden rather than
  // changed: once an account appears, chosenTab counts again.
  const tab = account ? chosenTab : 'vinculo';
  // The first non-empty message wins: the last action, then loading, then a rule that failed to
  // save. The rules page shows that last one itself, so it is left out on that tab and not drawn
  // twice.
  const error = action.error || loading.error || (tab === 'regras' ? '' : unsavedRule);

  // Wraps a change of dependent or tab so that messages belonging to the page being left are
  // cleared before the move.
  const go = (move: () => void) => () => {
    action.clear();
    changes.error.set('');
    move();
  };
  /** Refreshes also after a failure, so that the pages show what the server holds. */
  const change = (work: () => Promise<unknown>) => action.run(() => work().finally(refresh));
  // Closes the request's page at once, then waits for the server. The request leaves the local
  // list only after api.decide succeeds: with requests a and b, approving a leaves b. If the call
  // fails, amend is skipped, the request stays and the error is shown.
  const decide = (request: FamilyRequest, approve: boolean) => {
    setOpened(undefined);
    change(async () => {
      await api.decide(request.id, approve);
      amend(({ requests }) => ({ requests: requests.filter(({ id }) => id !== request.id) }));
    });
  };
  // The room is opened before the center closes, so a failure leaves the center on screen with the
  // error. The account is known here because onTalk is passed to a guardian alone.
  const talk = async () => {
    const roomId = await session.openDm(account!);
    onClose();
    app.nav.openRoom(roomId);
  };
  const openProfile = (userId: string) => {
    onClose();
    app.nav.push({ k: 'profile', userId });
  };

  // Prefers the copy in the loaded list, which a refresh may have updated. When the id is no
  // longer there, the tapped copy still fills the page and waits turns false.
  if (opened && shown)
    return (
      <ApproveContact
        {...shown}
        request={shown.sum.requests.find(({ id }) => id === opened.id) ?? opened}
        waits={shown.sum.requests.some(({ id }) => id === opened.id)}
        error={action.error}
        busy={action.busy}
        onBack={() => setOpened(undefined)}
        onDecide={decide}
        onProfile={openProfile}
        onTalk={isGuardian ? () => action.run(talk) : undefined}
      />
    );

  const subtitle = () => {
    if (isGuardian) return `você é responsável por ${depName}${sum?.age ? `, ${sum.age}` : ''}`;
    if (account) return `sua conta · responsável: ${sum?.guardians.map(name).join(' e ') ?? '…'}`;
    return home?.role === 'dependent' ? 'sua conta ainda não tem responsável' : 'ligar a conta de um dependente';
  };

  const page = () => {
    // Comes before the check for a summary, because pairing needs just the home data and must work
    // when no account is linked yet.
    if (home && tab === 'vinculo')
      return (
        <LinkSection
          {...{ api, home, me, name, depName, initialCode, refresh }}
          dependent={account}
          onUnlink={isGuardian ? () => change(() => api.unlink(account)) : undefined}
        />
      );
    if (!shown) return loading.error ? <Failed text={loading.error} onRetry={refresh} /> : <Waiting />;
    const { user } = shown.sum;
    if (tab === 'pedidos')
      return (
        <Pedidos
          {...shown}
          busy={action.busy}
          onOpen={setOpened}
          onDecide={decide}
          onRemove={({ kind, target }) => change(() => api.removeApproved(user, kind, target))}
        />
      );
    if (tab === 'regras') return <FamilyRulesPage {...shown} changes={changes} onSave={saveRules} />;
    if (tab === 'atividade') return <Atividade {...shown} api={api} />;
    if (tab === 'registro') return <Registro {...shown} api={api} />;
    // Someone who is not a guardian but has 'externas' chosen also lands here, since
    // ConversasExternas is drawn for a guardian alone.
    return <Resumo {...shown} api={api} onOpen={setOpened} onTab={setTab} />;
  };

  // The error strip is held back while page() has no content to show, because Failed then carries
  // the loading error together with its retry button. The chips for dependents need at least two
  // of them: with one there is nothing to choose.
  return (
    <>
      <TopBar title="Família" sub={home && subtitle()} onBack={onClose} />
      {isGuardian && home && home.dependents.length > 1 && (
        <ChipRow>
          {home.dependents.map(({ user, pending }) => (
            <Chip
              key={user}
              variant="dark"
              label={name(user)}
              count={pending}
              on={user === account}
              onPress={go(() => setChosen(user))}
            />
          ))}
        </ChipRow>
      )}
      {account && (
        <ChipRow>
          {(Object.keys(TABS) as Tab[])
            .filter((key) => isGuardian || key !== 'externas')
            .map((key) => (
              <Chip
                key={key}
                label={TABS[key]}
                count={key === 'pedidos' ? sum?.requests.length : 0}
                on={key === tab}
                onPress={go(() => setTab(key))}
              />
            ))}
        </ChipRow>
      )}
      {!!error && (shown || (home && tab === 'vinculo')) && (
        <View style={{ paddingHorizontal: 16, paddingTop: 12 }}>
          <Outcome error={error} />
        </View>
      )}
      {tab === 'externas' && isGuardian ? (
        <ConversasExternas
          key={account}
          depName={depName}
          load={(query) => app.api.familiaIrcExterno(account, query)}
        />
      ) : (
        // The key resets the state for each dependent and tab; the link page keeps its own, such as the note about a
        // link just made.
        <ScrollView
          key={tab === 'vinculo' ? tab : `${tab} ${account}`}
          tabIndex={0}
          contentContainerStyle={COLUMN}
          keyboardShouldPersistTaps="handled"
        >
          {page()}
        </ScrollView>
      )}
    </>
  );
}
