import { StatusBar } from 'expo-status-bar';
import { lazy, Suspense } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { useFontes } from '../platform/fonts';
import { AskHost } from '../ui/ask';
import { Page } from '../ui/Page';
import { ThemeProvider, useTheme } from '../ui/theme';
import { Waiting } from '../ui/Waiting';
import { AparelhoFp } from './AparelhoFp';
import { AgeGate } from './screens/AgeGate';
import { Login } from './screens/Login';
import { useAccount } from './useAccount';

const Main = lazy(() => import('./Main'));

export function App() {
  const { creds, account, fresh, signIn, signOut } = useAccount();
  if (!useFontes()) return null;
  return (
    <SafeAreaProvider>
      <ThemeProvider session={account?.session}>
        <Bar />
        {creds === null ? (
          <Login onDone={signIn} />
        ) : (
          <Page>
            {creds && account ? (
              <AgeGate key={creds.userId} {...account} fresh={fresh} onLogout={signOut}>
                <Suspense fallback={<Waiting />}>
                  <Main {...account} onLogout={signOut} />
                </Suspense>
                <AparelhoFp api={account.api} userId={creds.userId} />
              </AgeGate>
            ) : (
              <Waiting />
            )}
          </Page>
        )}
        <AskHost />
      </ThemeProvider>
    </SafeAreaProvider>
  );
}

const Bar = () => <StatusBar style={useTheme().dark ? 'light' : 'dark'} />;
