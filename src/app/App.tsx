import { StatusBar } from 'expo-status-bar';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { useFontes } from '../platform/fonts';
import { AskHost } from '../ui/ask';
import { ScreenGuard } from '../ui/Guard';
import { onDemand } from '../ui/onDemand';
import { Page } from '../ui/Page';
import { ThemeProvider, useTheme } from '../ui/theme';
import { Waiting } from '../ui/Waiting';
import { AparelhoFp } from './AparelhoFp';
import { AgeGate } from './screens/AgeGate';
import { Login } from './screens/Login';
import { useAccount } from './useAccount';

const Main = onDemand(() => import('./Main'));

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
              <ScreenGuard>
                <AgeGate key={creds.userId} {...account} fresh={fresh} onLogout={signOut}>
                  <Main {...account} onLogout={signOut} />

                  <AparelhoFp api={account.api} userId={creds.userId} />
                </AgeGate>
              </ScreenGuard>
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
