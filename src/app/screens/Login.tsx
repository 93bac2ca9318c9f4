/*
 * Drives a sign-in from the landing page to the caller's `onDone`, in a sheet that shows the form,
 * the two-factor code or a legal document. Password sign-in, registration and the confirmed code
 * all end in `finish`, which hands the credentials on, or ends them if the screen has been left
 * meanwhile. Credentials that still wait for a code are kept in `half`, whose effect ends them
 * unless `finish` has claimed them in `used`. The typed nick and password live here, above the
 * form, so they outlast its remounts.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView, Text } from 'react-native';
import { CodeForm } from '../../account/screens/CodeForm';
import type { LegalDocId } from '../../api/safety';
import { ignore } from '../../base/ignore';
import { fetchEngine } from '../../platform/cryptoEngine';
import type { Credentials } from '../../session/records';
import { DISPLAY } from '../../themes/themeTokens';
import { ScreenGuard } from '../../ui/Guard';
import { onDemand } from '../../ui/onDemand';
import { Sheet } from '../../ui/Sheet';
import { styles, useStyles } from '../../ui/theme';
import { endSignIn, explain, register, type SignInMode, secondFactorOf, signIn } from '../signIn';
import { useSignOn } from '../useSignOn';
import { Landing } from './landing/Landing';
import { SignInForm } from './SignInForm';

const LegalReader = onDemand(() => import('../../safety/screens/LegalReader'));

/** Preloads the code of the signed-in app while nick and password are typed. */
const loadRest = () =>
  Promise.all([import('../openAccount'), import('../../session/connection/login'), import('../Main')]).then(
    fetchEngine,
  );

/** The form opens first: loading that code keeps the browser busy. */
const FORM_MS = 300;

interface Props {
  onDone(creds: Credentials, registered: boolean): Promise<void>;
  /** Opens the form at once. */
  initialMode?: SignInMode;
  /** The channel that a waiting invitation leads to. */
  inviteFor?: string;
  /** Why the last sign-in has ended. */
  reason?: string;
}

/** Signs somebody in, or registers them. */
export function Login({ onDone, initialMode, inviteFor, reason }: Props) {
  const s = useStyles(makeStyles);
  // Undefined keeps the sheet closed. `initialMode` counts only on mount, so a caller that wants
  // another one must remount with a new key.
  const [mode, setMode] = useState(initialMode);
  const [doc, setDoc] = useState<LegalDocId>();
  const [typed, setTyped] = useState({ nick: '', password: '' });
  /** Signed in with the password, while the account's two-factor code is still missing. */
  const [half, setHalf] = useState<Credentials | null>(null);
  // A ref, because the cleanup below belongs to an earlier render and must still see what `finish`
  // has claimed since.
  const used = useRef<Credentials>(null);
  const gone = useRef(false);

  // An abandoned sign-in must not leave a valid access token behind, however this screen is left.
  useEffect(
    () => () => {
      // Runs when `half` changes as well as on unmount, so clearing it is enough to end that
      // sign-in.
      if (half && half !== used.current) endSignIn(half);
    },
    [half],
  );
  useEffect(
    () => () => {
      gone.current = true;
    },
    [],
  );
  const finish = async (creds: Credentials, registered = false) => {
    // The request may answer after the unmount, when nobody is left to take over the new session.
    if (gone.current) return endSignIn(creds);
    // Must come before `onDone`: that may unmount this screen, and the cleanup would then end the
    // very session being opened.
    used.current = creds;
    await onDone(creds, registered);
  };

  useEffect(() => {
    if (!mode) return;
    // Closing the sheet or switching the mode within 300 ms cancels this timer. Later switches
    // start it again, but modules that are already loaded are not fetched twice.
    const timer = setTimeout(() => ignore(loadRest()), FORM_MS);
    return () => clearTimeout(timer);
  }, [mode]);

  const signOn = useSignOn(finish, reason);
  const enter = async () => {
    if (mode === 'register') return finish(await register(typed.nick, typed.password), true);
    const { creds, needsCode } = await signIn(typed.nick, typed.password);
    // When the screen is gone, credentials that need a code go to `finish` too, which ends them;
    // no `half` would be there to clean up.
    if (needsCode && !gone.current) setHalf(creds);
    else await finish(creds);
  };
  const openForm = (next: SignInMode) => {
    // A document takes the place of the form in the sheet, so it has to go for the form to show.
    setDoc(undefined);
    setMode(next);
  };
  const confirmarCodigo = async (creds: Credentials, code: string) => {
    // If the code is refused, this throws before `finish`, and `half` stays set for another try.
    await secondFactorOf(creds).confirmar(code, 'entrar');
    await finish(creds);
  };

  const cancelarCodigo = () => {
    // Brings the form back, and the effect on `half` ends the unconfirmed sign-in.
    setHalf(null);
    setTyped({ ...typed, password: '' });
  };

  return (
    <>
      <Landing signOn={signOn} onMode={openForm} />
      <Sheet open={!!mode} onClose={() => setMode(undefined)} label="Entrar no Vorla" height={doc ? '85%' : 'auto'}>
        {doc ? (
          <ScreenGuard onBack={() => setDoc(undefined)}>
            <LegalReader id={doc} onBack={() => setDoc(undefined)} />
          </ScreenGuard>
        ) : (
          <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={s.content}>
            {half ? (
              <>
                <Text style={s.title} role="heading">
                  Verificação em duas etapas
                </Text>
                <Text style={s.text}>
                  Digite o código do seu app autenticador para entrar. Sem o app, use um código de recuperação.
                </Text>
                <CodeForm
                  label="Entrar"
                  autoFocus
                  onCancel={cancelarCodigo}
                  send={(code) => confirmarCodigo(half, code)}
                />
              </>
            ) : (
              mode && (
                <SignInForm
                  key={mode}
                  mode={mode}
                  inviteFor={inviteFor}
                  typed={typed}
                  onType={setTyped}
                  enter={() =>
                    enter().catch((failure) => {
                      // The form shows the message as it is, so the failure is put into words for
                      // the current mode here.
                      throw new Error(explain(failure, mode));
                    })
                  }
                  onMode={openForm}
                  onLegal={setDoc}
                />
              )
            )}
          </ScrollView>
        )}
      </Sheet>
    </>
  );
}

const makeStyles = styles((t) => ({
  content: { gap: 12, paddingHorizontal: 20, paddingTop: 8, paddingBottom: 20 },
  title: { fontFamily: DISPLAY, fontSize: 21, color: t.fg },
  text: { fontFamily: t.font, fontSize: 14.5, lineHeight: 21, color: t.mf },
}));
