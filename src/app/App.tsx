/*
 * Draws the root of the app and picks one of three states from `useAccount`. Null `creds` show the
 * signed-out screens, `creds` and `account` together show the age gate around `Main`, and anything
 * else shows `Starting`. Both the gate and `Main` get `leave`, so signing out there goes through
 * `useSignOut`.
 */
import { StatusBar } from 'expo-status-bar';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { AgeGate } from '../account/screens/onboarding/AgeGate';
import { OpenedFile } from '../platform/files/OpenedFile';
import { useFontes } from '../platform/fonts';
import { HiddenPages } from '../platform/hiddenPages/HiddenPages';
import { TapGuard } from '../platform/views/TapGuard';
import { AskHost } from '../ui/AskHost';
import { ScreenGuard } from '../ui/Guard';
import { LateFailures } from '../ui/LateFailures';
import { onDemand } from '../ui/onDemand';
import { Page } from '../ui/Page';
import { ThemeProvider, useTheme } from '../ui/theme';
import { AparelhoFp } from './AparelhoFp';
import { SignedOut } from './screens/SignedOut';
import { Starting } from './screens/Starting';
import { useAccount } from './useAccount';
import { useSignOut } from './useSignOut';
import { useWaitingInvite } from './useWaitingInvite';

const Main = onDemand(() => import('./Main'));

export const App = () => (
  <SafeAreaProvider>
    <TapGuard>
      <Root />
    </TapGuard>
  </SafeAreaProvider>
);

function Root() {
  const { creds, account, fresh, reason, holdup, retry, signIn, signOut } = useAccount();
  const leave = useSignOut(account, signOut);
  const waiting = useWaitingInvite();
  // `useFontes` is the first operand, so this hook runs on every render. Swapping the operands
  // would skip it while the invite is unread and break React's hook order.
  if (!useFontes() || !waiting.isRead) return null;
  return (
    <ThemeProvider session={account?.session}>
      <Bar />
      {creds === null ? (
        <SignedOut waiting={waiting} reason={reason} onSignIn={signIn} />
      ) : (
        <Page>
          {creds && account ? (
            <LateFailures>
              <ScreenGuard>
                <AgeGate key={creds.userId} {...account} fresh={fresh} onLogout={leave}>
                  <Main {...account} onLogout={leave} invite={waiting.invite} onInviteDone={waiting.onInviteDone} />
                  <AparelhoFp api={account.api} userId={creds.userId} />
                </AgeGate>
              </ScreenGuard>
            </LateFailures>
          ) : (
            <Starting holdup={holdup} onRetry={retry} />
          )}
        </Page>
      )}
      <OpenedFile key={`file ${creds?.userId}`} />
      <AskHost key={creds?.userId} />
      <HiddenPages />
    </ThemeProvider>
  );
}

/**
 * A component of its own because `useTheme` has to run below the `ThemeProvider` that `Root`
 * draws.
 */
const Bar = () => <StatusBar style={useTheme().dark ? 'light' : 'dark'} />;
