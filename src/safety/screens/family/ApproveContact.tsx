/*
 * Shows a single request made by a dependent, with the facts that help to judge it and the buttons
 * to approve or refuse. It keeps no state: the request, the progress and the error come in as
 * props, and each decision goes out through onDecide. Texts are worked out by helpers from the
 * request and the names. Whether the buttons or a status line appear depends on the request still
 * waiting, on the viewer being a guardian and on the summary being active.
 */
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { FamilyRequest } from '../../../api/family';
import { dotted } from '../../../base/strings';
import { Icon } from '../../../ui/Icon';
import { ink } from '../../../ui/ink';
import { Labelled } from '../../../ui/Labelled';
import { Outcome } from '../../../ui/Outcome';
import { TopBar } from '../../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useBack } from '../../../ui/useBack';
import {
  accountOf,
  ageDescription,
  attemptsText,
  pageTitle,
  requestFacts,
  requestName,
  requestTitle,
  requestUnlocks,
} from '../../familyRequests';
import { familyWhen } from '../../familyTexts';
import { textStyles } from '../textStyles';
import { CardRow, COLUMN, FamilyButton, FamilyCard, type Shown } from './pieces';
import { TargetFace } from './RequestRow';

interface Props extends Shown {
  request: FamilyRequest;
  /** False once it was answered, here or elsewhere, or withdrawn. */
  waits: boolean;
  error: string;
  /**
   * Covers all the buttons at the bottom, so approving, refusing and talking show as busy
   * together.
   */
  busy: boolean;
  onBack(): void;
  /**
   * Gets both decisions, with true for approval and false for refusal. The page doesn't close
   * itself afterwards; it follows the props it is given.
   */
  onDecide(request: FamilyRequest, approve: boolean): void;
  /**
   * When absent, the button to talk to the dependent is left out.
   */
  onTalk?(): void;
  onProfile(userId: string): void;
}

/** One request, with what helps to decide it. */
export function ApproveContact({ request, waits, sum, isGuardian, depName, name, error, busy, ...actions }: Props) {
  const { onBack, onDecide, onTalk, onProfile } = actions;
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  // The one display name for the target, reused in the title, the profile link, the heading and
  // the text on what approval unlocks, so that they agree.
  const shown = requestName(request, name);
  const account = accountOf(request, sum.user);
  const title = requestTitle(request, shown, depName);
  // All three must hold for the buttons to appear. Otherwise waits picks the status line: while
  // true it is the title with "esperando o responsável", and once false it says the request needs
  // no answer any more. So a viewer who isn't a guardian sees the first text, and after an answer
  // everyone sees the second.
  const isToDecide = waits && isGuardian && sum.active;
  const facts = requestFacts(request);
  // Made once because it is used in two ways below: inside a link to the profile, or bare.
  const face = <TargetFace of={request} name={shown} size={76} />;
  // The back action does the same as the arrow in the top bar.
  useBack(onBack);
  // Only a target that starts with "@" is a user id that onProfile can take; others, such as
  // channels, show the face without a link. The facts use their text as React key, so two facts of
  // one request must not read the same.
  return (
    <>
      <TopBar title={pageTitle(request)} sub={`para ${depName}`} onBack={onBack} />
      <ScrollView tabIndex={0} contentContainerStyle={COLUMN}>
        <View style={s.head}>
          {request.target.startsWith('@') ? (
            <Pressable role="button" aria-label={`Ver perfil de ${shown}`} onPress={() => onProfile(request.target)}>
              {face}
            </Pressable>
          ) : (
            face
          )}
          <Text role="heading" aria-level={2} style={[s.name, request.kind === 'channel' && x.mono]}>
            {shown}
          </Text>
          {!!account && <Text style={x.strong}>{account}</Text>}
          <Text style={x.body}>{dotted(ageDescription(request), request.info.verified && 'verificado')}</Text>
          {isToDecide && <Text style={[x.body, x.centred]}>{title}</Text>}
          <Text style={x.small}>{dotted(`pediu ${familyWhen(request.created_at)}`, attemptsText(request))}</Text>
        </View>
        {facts.length > 0 && (
          <Labelled label="O que ajuda a decidir">
            <FamilyCard rows>
              {facts.map(({ text, alert }) => (
                <CardRow key={text} lead={<Icon n={alert ? 'info' : 'check'} s={17} c={alert ? ink(t.wa, t) : t.ok} />}>
                  <Text style={[x.body, alert && [x.warning, s.alert]]}>{text}</Text>
                </CardRow>
              ))}
            </FamilyCard>
          </Labelled>
        )}
        <Text style={x.small}>
          {requestUnlocks(request.kind, shown)} Você pode remover depois, e {depName} é avisado das mudanças.
        </Text>
        <Outcome error={error} />
        {isToDecide ? (
          <>
            <FamilyButton
              kind="primary"
              icon="check"
              label="Aprovar"
              busy={busy}
              onPress={() => onDecide(request, true)}
            />
            <FamilyButton label="Recusar" busy={busy} onPress={() => onDecide(request, false)} />
            {onTalk && <FamilyButton icon="msg" label={`Falar com ${depName}`} busy={busy} onPress={onTalk} />}
          </>
        ) : (
          <Text role="status" accessibilityLiveRegion="polite" style={[x.body, x.centred]}>
            {waits ? `${title} · esperando o responsável` : 'Este pedido não espera mais resposta.'}
          </Text>
        )}
      </ScrollView>
    </>
  );
}

/**
 * alert adds weight to the facts that call for attention, next to their different icon and colour,
 * so the difference doesn't hang on colour alone.
 */
const makeStyles = styles((t) => ({
  head: { alignItems: 'center', gap: 4, paddingVertical: 8 },
  name: {
    maxWidth: '100%',
    marginTop: 6,
    fontFamily: t.display,
    fontSize: 22,
    fontWeight: '700',
    textAlign: 'center',
    color: t.fg,
  },
  alert: { fontWeight: '600' },
}));
