import { createContext, type ReactNode, useCallback, useContext, useEffect, useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { Icon } from '../Icon';
import { TopBar } from '../TopBar';
import { styles, useStyles, useTheme } from '../theme';
import { useRefusal } from '../useAction';

const CONFIRMED_MS = 2500;

/** Runs a change and shows the outcome: `okText` for a moment, or the error. Resolves with whether it succeeded. */
type Run = (action: () => unknown, okText?: string) => Promise<boolean>;

const RunContext = createContext<Run>(async () => false);

/** The runner of the settings page around the caller. */
export const useRun = (): Run => useContext(RunContext);

interface Props {
  title: string;
  sub?: string;
  intro?: string;
  onBack(): void;
  children: ReactNode;
}

/** The frame of a settings page. */
export function SettingsScreen({ title, sub, intro, onBack, children }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { run, error, confirmed } = useRunner();
  return (
    <View style={s.page}>
      <TopBar onBack={onBack} title={title} sub={sub} />
      {!!error && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={[s.note, s.error]}>
          {error}
        </Text>
      )}
      <View aria-live="polite" style={s.over}>
        {!!confirmed && (
          <View style={[s.note, s.confirmed]}>
            <Icon n="check" s={15} c={t.ok} />
            <Text style={s.ok}>{confirmed}</Text>
          </View>
        )}
      </View>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={s.content}>
        {!!intro && <Text style={s.intro}>{intro}</Text>}
        <RunContext value={run}>{children}</RunContext>
      </ScrollView>
    </View>
  );
}

function useRunner(): { run: Run; error?: string; confirmed?: string } {
  const [note, setNote] = useState<{ error?: string; confirmed?: string }>({});
  const refusal = useRefusal();
  useEffect(() => {
    if (!note.confirmed) return;
    const timer = setTimeout(() => setNote({}), CONFIRMED_MS);
    return () => clearTimeout(timer);
  }, [note]);
  const run = useCallback<Run>(
    async (action, okText) => {
      setNote({});
      try {
        await action();
        // Another change may have failed while this one ran: its error stays.
        setNote((before) => (before.error ? before : { confirmed: okText }));
        return true;
      } catch (failure) {
        setNote({ error: refusal(failure) });
        return false;
      }
    },
    [refusal],
  );
  return { run, ...note };
}

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.bg },
  note: {
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
  },
  error: { fontFamily: t.font, fontSize: 14, color: t.de },
  // An overlay, against layout shift: if the rows moved down, the next tap would hit the wrong one.
  over: { zIndex: 1, pointerEvents: 'none' },
  confirmed: { position: 'absolute', width: '100%', flexDirection: 'row', alignItems: 'center', gap: 8 },
  ok: { flex: 1, fontFamily: t.font, fontSize: 14, fontWeight: '600', color: t.ok },
  content: { paddingBottom: 96 },
  intro: {
    paddingHorizontal: 16,
    paddingTop: 14,
    fontFamily: t.font,
    fontSize: 13.5,
    lineHeight: 20,
    color: t.mf,
  },
}));
