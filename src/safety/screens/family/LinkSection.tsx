/*
 * Runs the pairing of two accounts from either side and, for a guardian, its undoing. The invites
 * in the home data drive the view: those created here become cards to share, cancel or confirm,
 * and those redeemed here become rows that wait for the other person. Server calls made in this
 * section go through one wrapper that clears the old note, refreshes the home data and then
 * reports success. While an own invite is open, the section polls, since the other person acts on
 * another device.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import { bandLabel } from '../../../account/age';
import type { FamilyApi, FamilyHome, FamilyInvite } from '../../../api/family';
import { dayAndMonth, hhmm } from '../../../base/dates';
import { ignore } from '../../../base/ignore';
import { shareText } from '../../../platform/shareText';
import { localpart } from '../../../text/nick';
import { Botao } from '../../../ui/Botao';
import { Field } from '../../../ui/form/controls';
import { ink } from '../../../ui/ink';
import { Labelled } from '../../../ui/Labelled';
import { Outcome } from '../../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useEvery } from '../../../ui/useEvery';
import { fmtFamilyCode } from '../../familyEntry';
import { type NameOf, readingException } from '../../familyTexts';
import { textStyles } from '../textStyles';
import { FamilyButton, FamilyCard } from './pieces';

const INVITE_POLL_MS = 5000;

interface Props {
  api: FamilyApi;
  home: FamilyHome;
  me: string;
  name: NameOf;
  initialCode: string;
  refresh(): void;
  /** The account that is shown, and its name. */
  dependent?: string;
  depName: string;
  /**
   * Given when the viewer is the guardian of the account on view; without it the card for undoing
   * the link is not drawn.
   */
  onUnlink?(): void;
}

/**
 * Picks the heading by role. 'none' comes first, then every role other than 'dependent' gets the
 * guardian's wording, and a dependent's text turns on having a guardian: with A and B it reads
 * "Responsável: A e B".
 */
function introOf({ role, band, dependents, guardians }: FamilyHome, name: NameOf): [title: string, text: string] {
  const names = (people: { user: string }[]) => people.map(({ user }) => name(user));
  if (role === 'none')
    return ['Família', `Faixa de idade: ${bandLabel(band)}. Informe sua idade em Você › Idade para usar a Família.`];
  if (role !== 'dependent')
    return [
      dependents.length ? `Você é responsável por ${names(dependents).join(', ')}` : 'Ligar a conta de um dependente',
      'Crie um código e passe para o dependente, ou use o código que ele criou. Vale 24 horas e uma vez só.',
    ];
  return guardians.length
    ? [
        `Responsável: ${names(guardians).join(' e ')}`,
        `Seu responsável aprova contatos e canais novos e define o tempo de uso. Ele não lê suas mensagens. ${readingException()}`,
      ]
    : [
        'Pedir um responsável',
        'Contas de 13 a 17 anos ficam ligadas a um responsável. Crie um código e passe para ele, ou use o código que ele criou.',
      ];
}

/** The pairing: one side creates a code, the other redeems it, and the first confirms who that was. */
export function LinkSection({ api, home, me, name, initialCode, refresh, dependent, depName, onUnlink }: Props) {
  const [x, t] = [useStyles(textStyles), useTheme()];
  // The code from the link is just the starting value; afterwards the field belongs to the user,
  // and a later change of the prop does not overwrite it.
  const [typed, setTyped] = useState(initialCode);
  const [note, setNote] = useState('');
  const { busy, error, run } = useAction();
  // home.invites holds both sides of the pairing, so it is split by who created the code and who
  // redeemed it.
  const own = home.invites.filter(({ created_by }) => created_by === me);
  // Only redeemed invites count here: they are the ones whose creator still has to confirm.
  const used = home.invites.filter(({ redeemed_by, status }) => redeemed_by === me && status === 'redeemed');
  // A dependent may have up to two guardians: with one, a code can still be created, with two the
  // block disappears. The field for redeeming a code depends on the role alone.
  const mayCreate = home.role !== 'none' && !(home.role === 'dependent' && home.guardians.length >= 2);
  const hasOpen = own.some(({ status }) => status === 'open');
  // Finds out that the other person has used the code. Polling runs while at least one own invite
  // is open and stops once each has been redeemed or is gone.
  useEvery(INVITE_POLL_MS, refresh, hasOpen);

  // Builds a press handler around a server call. The old note goes first, so that it cannot stand
  // beside a new error, and a failing call skips setNote(done), leaving the error from useAction
  // to be shown.
  const act = (done: string, work: () => Promise<unknown>) => () =>
    run(async () => {
      setNote('');
      // Also after a failure: perhaps only the answer was lost.
      await work().finally(refresh);
      setNote(done);
    });
  // The text is passed on as typed, be it a code or a link. The field is emptied on success alone,
  // so a refused code stays there to be corrected.
  const redeem = act('Código aceito. Falta a outra pessoa confirmar.', () =>
    api.redeem(typed).then(() => setTyped('')),
  );
  // Does not go through act, as nothing changes on the server. A note appears just for 'copied',
  // because the user could not otherwise tell that the text went to the clipboard.
  const share = async (code: string) => {
    const message = `Código do Vorla para ligar as nossas contas: ${fmtFamilyCode(code)}\nAbra Você › Família e digite o código.`;
    if ((await shareText('Família', message)) === 'copied') setNote('Código copiado.');
  };

  const [title, text] = introOf(home, name);
  // Adds the sentence about reading where the heading does not carry it: a guardian sees it when a
  // linked account is on view, the others while they have no guardian. A dependent with one
  // already has it in the text from introOf. When a condition fails, the value is one that React
  // draws as nothing.
  const exception =
    home.role === 'guardian' ? onUnlink && readingException(depName) : !home.guardians.length && readingException();
  // The key on Unlink resets its question for each dependent. The center keeps this page mounted
  // when the dependent changes, so without the key a question opened for one account would stand
  // open for the next.
  return (
    <>
      <FamilyCard>
        <Text role="heading" aria-level={2} style={x.strong}>
          {title}
        </Text>
        <Text style={[x.body, x.muted]}>{text}</Text>
      </FamilyCard>
      {mayCreate && (
        <Labelled label={home.role === 'guardian' ? 'Ligar uma conta' : 'Seu código'}>
          <FamilyButton
            kind="primary"
            icon="plus"
            label="Criar código"
            busy={busy}
            onPress={act('Código criado. Passe para a outra pessoa.', () => api.createInvite())}
          />
          {own.map((invite) => (
            <OwnInvite
              key={invite.code}
              invite={invite}
              name={name}
              onShare={() => ignore(share(invite.code))}
              onCancel={act('Convite cancelado.', () => api.cancelInvite(invite.code))}
              onConfirm={act('Vínculo confirmado.', () => api.confirm(invite.code))}
            />
          ))}
        </Labelled>
      )}
      {home.role !== 'none' && (
        <Labelled label="Recebeu um código?">
          <View style={x.row}>
            <Field
              mono
              label="Código ou link do convite"
              placeholder="ABCD-EFGH ou o link"
              autoCapitalize="characters"
              autoCorrect={false}
              value={typed}
              onChangeText={setTyped}
              onSubmitEditing={() => typed.trim() && redeem()}
              style={[x.fill, { backgroundColor: t.card }]}
            />
            <Botao primary label="Usar" name="Usar código" disabled={busy || !typed.trim()} onPress={redeem} />
          </View>
          {used.map(({ code, created_by }) => (
            <View key={code} style={x.row}>
              <Text style={[x.body, x.fill]}>
                Esperando {name(created_by)} confirmar o código {fmtFamilyCode(code)}.
              </Text>
              <Botao
                small
                danger
                label="Desistir"
                onPress={act('Você desistiu do convite.', () => api.cancelInvite(code))}
              />
            </View>
          ))}
        </Labelled>
      )}
      <Outcome note={note} color={ink(t.ok, t)} error={error} />
      <Text style={x.small}>
        O responsável nunca recebe o texto das mensagens, o áudio das chamadas, os arquivos nem as denúncias. Ajuda e
        denúncia ficam abertas mesmo quando o tempo acaba. {exception}
      </Text>
      {onUnlink && <Unlink key={dependent} depName={depName} onUnlink={onUnlink} />}
    </>
  );
}

interface InviteProps {
  invite: FamilyInvite;
  name: NameOf;
  onShare(): void;
  /**
   * Serves both "Cancelar" on an open invite and "Não é" on a redeemed one: turning down the wrong
   * person cancels the code.
   */
  onCancel(): void;
  onConfirm(): void;
}

function OwnInvite({
  invite: { code, status, redeemed_by, expires_at },
  name,
  onShare,
  onCancel,
  onConfirm,
}: InviteProps) {
  const [s, x] = [useStyles(makeStyles), useStyles(textStyles)];
  // Set only when the invite is redeemed and names an account; this one value picks both the text
  // and the buttons below.
  const user = status === 'redeemed' && redeemed_by;
  // The label spells the code with spaces, ABCD as "A B C D", so that a screen reader says the
  // characters one by one. The line naming the account is a live region, because it appears
  // through polling, without a press.
  return (
    <FamilyCard accent={status === 'redeemed'}>
      <View role="group" aria-label={`Código ${[...code].join(' ')}`}>
        <Text selectable style={s.code}>
          {fmtFamilyCode(code)}
        </Text>
      </View>
      {user ? (
        <Text role="status" accessibilityLiveRegion="polite" style={[x.body, x.centred]}>
          Usado por <Text style={x.bold}>{name(user)}</Text> (@{localpart(user)}). É essa pessoa?
        </Text>
      ) : (
        <Text style={[x.small, x.centred]}>
          Vale até {dayAndMonth(expires_at)}, {hhmm(expires_at)} · esperando a outra pessoa usar
        </Text>
      )}
      {/* "Confirmar" appears where "Cancelar" was. The key remounts it, so that it takes no press that began on the
          other. */}
      <View key={status} style={x.row}>
        {user ? (
          <>
            <FamilyButton grow label="Não é" onPress={onCancel} />
            <FamilyButton grow kind="primary" label="Confirmar" onPress={onConfirm} />
          </>
        ) : (
          <>
            <FamilyButton grow icon="send" label="Enviar" onPress={onShare} />
            <FamilyButton grow label="Cancelar" onPress={onCancel} />
          </>
        )}
      </View>
    </FamilyCard>
  );
}

/**
 * Undoing takes two presses: the first opens the question and the second calls onUnlink. This
 * matters because the usage data is deleted with the link.
 */
function Unlink({ depName, onUnlink }: { depName: string; onUnlink(): void }) {
  const [s, x] = [useStyles(makeStyles), useStyles(textStyles)];
  // Nothing sets this back after "Desfazer", so if the call fails the question stays open for
  // another try.
  const [asking, setAsking] = useState(false);
  return (
    <FamilyCard style={s.unlink}>
      <Text style={[x.strong, x.danger]}>Desfazer o vínculo com {depName}</Text>
      <Text style={x.small}>
        As regras deixam de valer e os dados de uso são apagados. {depName} não pode desfazer sozinho.
      </Text>
      {asking ? (
        <View style={x.row}>
          <FamilyButton grow label="Cancelar" onPress={() => setAsking(false)} />
          <FamilyButton grow kind="danger" label="Desfazer" onPress={onUnlink} />
        </View>
      ) : (
        <FamilyButton label="Desfazer o vínculo…" onPress={() => setAsking(true)} />
      )}
    </FamilyCard>
  );
}

const makeStyles = styles((t) => ({
  code: { fontFamily: t.mono, fontSize: 28, fontWeight: '700', letterSpacing: 3, textAlign: 'center', color: t.fg },
  unlink: { borderColor: t.de },
}));
