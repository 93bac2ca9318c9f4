/*
 * Lists the account's app passwords, and creates and revokes them. useAppPasswords supplies the
 * list and the IRC access; the rest, such as the new password on show and the row being confirmed,
 * is state of the sheet. Creating and revoking each run through their own action, and both reload
 * the list afterwards. Whether IRC is on decides the kinds offered, the notices and whether the
 * setup steps can appear.
 */
import { useRef, useState } from 'react';
import { type ScrollViewInstance, Text, View } from 'react-native';
import type { SheetProps } from '../../app/context';
import { shareText } from '../../platform/shareText';
import { MONO } from '../../themes/themeTokens';
import { Botao } from '../../ui/Botao';
import { Failed } from '../../ui/Failed';
import { Framed } from '../../ui/Framed';
import { Field } from '../../ui/form/controls';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { ink } from '../../ui/ink';
import { Label } from '../../ui/Label';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { Pill, Pills } from '../../ui/Pill';
import { SheetPage } from '../../ui/SheetPage';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { Waiting } from '../../ui/Waiting';
import {
  APP_PASSWORD_NAME_MAX,
  APP_PASSWORDS_MAX,
  type AppPassword,
  appPasswordKindsFor,
  appPasswordNameError,
  defaultAppPasswordKind,
  IRC_OFF_NOTICE,
  ircClientOfKind,
  ircEnabled,
  ircStatusText,
  isIrcKind,
} from '../gateway';
import { useAppPasswords, useIrcEnabled } from '../services/appPasswords';
import { AppPasswordRow } from './AppPasswordRow';
import { type Setup, SetupSteps } from './SetupSteps';

/** Passwords for outside apps, and how an IRC client signs on with one. A new one shows once. */
export function AppPasswordsSheet({ app, open, onClose }: SheetProps) {
  const { api, session } = app;
  const s = useStyles(makeStyles);
  const scroll = useRef<ScrollViewInstance>(null);
  const list = useAppPasswords(app, open);
  const { passwords, irc } = list.value ?? {};
  // Both checks must pass: useIrcEnabled for the api, and ircEnabled for the access that came with
  // the list.
  const isOn = useIrcEnabled(api) && ircEnabled(irc);
  const [name, setName] = useState('');
  // What the user picked, which may not be on offer; kind below is the value to use.
  const [chosenKind, setKind] = useState('mirc');
  const [setup, setSetup] = useState<Setup>({ client: 'irssi', local: false });
  const [helping, setHelping] = useState(false);
  // The new password with its secret. Its card goes away when the user confirms, revokes that
  // password or closes the sheet.
  const [created, setCreated] = useState<AppPassword>();
  // The text itself, not a flag, as the password and the connection command have separate copy
  // buttons: sharing one takes the check off the other.
  const [shared, setShared] = useState('');
  // Id of the row that asks for confirmation, or '' for none, so at most one row asks at a time.
  const [asked, setAsked] = useState('');
  // Two actions, so that a failed creation shows under the form and a failed revocation in its
  // row.
  const [creating, revoking] = [useAction(open), useAction(open)];

  const kinds = appPasswordKindsFor(isOn);
  const offered = (wanted: string) => kinds.find(({ id }) => id === wanted);
  // If the picked kind is not offered, the default stands in without overwriting the pick, which
  // counts again once it is offered. The default must itself be one of kinds, or reading kind.id
  // below would throw.
  const kind = offered(chosenKind) ?? offered(defaultAppPasswordKind(isOn))!;
  const isFull = !!passwords && passwords.length >= APP_PASSWORDS_MAX;

  // Keeps the choice of address and changes the client alone; a kind without a client of its own
  // falls back to irssi.
  const showClientOf = (wanted?: string) => setSetup((now) => ({ ...now, client: ircClientOfKind(wanted) ?? 'irssi' }));
  // A failed share clears the text, so that the check from an earlier one does not stay on its
  // button.
  const share = (text: string) =>
    shareText('Senhas de app', text).then(
      () => setShared(text),
      () => setShared(''),
    );
  // Reloads the list after a failure too: perhaps only the answer was lost, and the password exists.
  const create = async () => {
    await creating.run(async () => {
      // The field accepts up to twice APP_PASSWORD_NAME_MAX characters, so the name still has to
      // be checked here. Throwing ends the run before anything is sent.
      const wrong = appPasswordNameError(name);
      if (wrong) throw new Error(wrong);
      const made = await api.createAppPassword(name, kind.id);
      // Reached only once the password is made, so a failed attempt keeps the typed name for
      // another try.
      setCreated(made);
      showClientOf(made.kind);
      setName('');
      // For an IRC kind, the new password's card brings its own steps with the password passed in,
      // so the general help closes.
      setHelping(false);
      // The new card stands near the top, while the form that was just used is at the bottom.
      scroll.current?.scrollTo({ y: 0 });
    }, 'não deu para criar');
    list.load();
  };
  const revoke = async (id: string) => {
    await revoking.run(async () => {
      await api.revokeAppPassword(id);
      setAsked('');
      // Takes the card away if it shows the very password that was revoked; the card of another
      // one stays.
      setCreated((shown) => (shown?.id === id ? undefined : shown));
      // Removes the row at once instead of waiting for the reload; a list that has not loaded
      // counts as empty.
      list.change((before) => ({ ...before, passwords: (before?.passwords ?? []).filter((one) => one.id !== id) }));
    }, 'não deu para revogar');
    // Runs after a failure too, for the same reason as in create.
    list.load();
  };
  const close = () => {
    // This component can stay mounted while open is false, so the password has to be dropped here
    // or it would still be on show at the next opening.
    setCreated(undefined);
    setAsked('');
    creating.clear();
    onClose();
  };

  // Serves both cards: the general help without a password, and the new password's card with it.
  const steps = (password?: string) => (
    <SetupSteps {...{ irc, password, setup, shared }} userId={session.userId} onSetup={setSetup} onShare={share} />
  );
  return (
    <SheetPage
      open={open}
      onClose={close}
      scrollRef={scroll}
      height="88%"
      title="Senhas de app"
      text={`${isOn ? FOR_ALL : FOR_BOTS} Cada app usa uma senha própria, que você revoga quando quiser.`}
    >
      <View style={s.line}>
        {!isOn && <Said icon="lock" text={IRC_OFF_NOTICE} />}
        {isOn && irc && <Said icon={irc.allowed ? 'check' : 'lock'} text={ircStatusText(irc)} />}
        {isOn && (
          <Botao
            small
            label="Como conectar"
            onPress={() => {
              // Starts the help at the client that belongs to the kind picked in the form.
              showClientOf(kind.id);
              setHelping(!helping);
            }}
          />
        )}
      </View>
      {isOn && helping && <View style={s.card}>{steps()}</View>}

      {created?.password && (
        <View role="group" aria-label="Senha criada" aria-live="polite" style={[s.card, s.created]}>
          <Text style={s.title}>Senha "{created.name}" criada</Text>
          <Text selectable role="group" aria-label="Senha de app" style={s.password}>
            {created.password}
          </Text>
          {isOn && isIrcKind(created.kind) && steps(created.password)}
          <View style={s.line}>
            <Said icon="info" text="Guarde agora; ela não aparece de novo." />
          </View>
          <View style={s.line}>
            <Botao
              icon={shared === created.password ? 'check' : 'copy'}
              label={shared === created.password ? 'Copiada' : 'Copiar'}
              onPress={() => share(created.password!)}
            />
            <Botao primary flex label="Pronto, guardei" onPress={() => setCreated(undefined)} />
          </View>
        </View>
      )}

      <Label>Suas senhas de app{passwords && ` · ${passwords.length} de ${APP_PASSWORDS_MAX}`}</Label>
      {list.error ? <Failed text={list.error} onRetry={list.load} /> : !passwords && <Waiting />}
      {passwords?.length === 0 && <Paragraph>Nenhuma senha ainda. Crie uma para cada app que você usa.</Paragraph>}
      {!!passwords?.length && (
        <Framed>
          {passwords.map((password) => (
            <AppPasswordRow
              key={password.id}
              password={password}
              asking={asked === password.id}
              revoking={revoking}
              onAsk={(yes) => {
                // The rows share one revoking action, so an error from one row would otherwise
                // appear in the prompt of the next.
                revoking.clear();
                setAsked(yes ? password.id : '');
              }}
              onRevoke={() => revoke(password.id)}
            />
          ))}
        </Framed>
      )}

      {passwords && (
        <View style={s.form}>
          <Label>Nova senha</Label>
          <Pills role="group" aria-label="Tipo de app">
            {kinds.map(({ id, label }) => (
              <Pill key={id} label={label} on={id === kind.id} onPress={() => setKind(id)} />
            ))}
          </Pills>
          <Paragraph>{kind.hint}</Paragraph>
          <View style={s.line}>
            <Field
              label="Nome da senha nova"
              placeholder={isFull ? `Limite de ${APP_PASSWORDS_MAX} senhas` : 'Nome (como "Notebook")'}
              maxLength={2 * APP_PASSWORD_NAME_MAX}
              editable={!isFull && !creating.busy}
              value={name}
              onChangeText={(typed) => {
                setName(typed);
                // An error about the old name no longer applies once the name is edited.
                creating.clear();
              }}
              onSubmitEditing={create}
              style={s.name}
            />
            <Botao
              primary
              label={creating.busy ? 'Criando…' : 'Criar'}
              disabled={isFull || creating.busy || !name.trim()}
              onPress={create}
            />
          </View>
          <Outcome error={creating.error} />
        </View>
      )}
      <Paragraph>
        {isOn && irc && !irc.allowed
          ? 'Você pode criar a senha agora; ela só entra quando o IRC for liberado.'
          : 'A senha de app nunca serve para entrar no Vorla. Revogar desconecta na hora.'}
      </Paragraph>
    </SheetPage>
  );
}

/**
 * Opens the sheet's text and is followed there by another sentence, so it must be complete in
 * itself.
 */
const FOR_ALL = 'Senhas para entrar na rede por outros apps: clientes IRC, bots e integrações.';
const FOR_BOTS = 'Senhas para bots e integrações.';

/** Good news with a check, else a warning. */
function Said({ icon, text }: { icon: IconName; text: string }) {
  // Adds no box of its own: icon and text land directly in the caller's row, where flex: 1 gives
  // the text the remaining width.
  const s = useStyles(makeStyles);
  const t = useTheme();
  const color = ink(icon === 'check' ? t.ok : t.wa, t);
  return (
    <>
      <Icon n={icon} s={16} c={color} />
      <Text style={[s.said, { color }]}>{text}</Text>
    </>
  );
}

const makeStyles = styles((t) => ({
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 8 },
  said: { flex: 1, fontFamily: t.font, fontSize: 13.5, lineHeight: 18, fontWeight: '600' },
  card: { gap: 12, padding: 14, borderWidth: 1, borderColor: t.bd, borderRadius: t.radius },
  created: { borderColor: t.ok },
  title: { fontFamily: t.font, fontSize: 15, fontWeight: '700', color: t.fg },
  password: { fontFamily: MONO, fontSize: 17, fontWeight: '700', textAlign: 'center', color: t.fg },
  form: { gap: 8 },
  name: { flex: 1, minWidth: 0, alignSelf: 'stretch' },
}));
