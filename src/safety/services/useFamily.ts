import { useState } from 'react';
import type { DependentSummary, FamilyApi, FamilyHome, FamilyRules } from '../../api/family';
import type { ChatSession } from '../../session/ChatSession';
import { personNick } from '../../session/rooms/names';
import { refusalText } from '../../ui/useAction';
import { useAnswer } from '../../ui/useAnswer';
import { useEvery } from '../../ui/useEvery';

const SUMMARY_POLL_MS = 30_000;

/** A dependent sees their own account once it has a guardian; a guardian the chosen dependent, else the first. */
function shownAccount({ role, guardians, dependents }: FamilyHome, me: string, chosen: string): string | undefined {
  if (role === 'dependent') return guardians.length ? me : undefined;
  return (dependents.find(({ user }) => user === chosen) ?? dependents[0])?.user;
}

/** Keeps the family, and the summary of the account that is shown, loaded. */
export function useFamily(api: FamilyApi, me: string, chosen: string) {
  const [reloads, setReloads] = useState(0);
  const home = useAnswer(() => api.home(), `load ${reloads}`);
  const account = home.value && shownAccount(home.value, me, chosen);
  const [last, setLast] = useState<{ account?: string; sum?: DependentSummary; error?: string }>({});

  useEvery(
    SUMMARY_POLL_MS,
    async (stale) => {
      const answer = await api.summary(account!).then(
        (sum) => ({ sum, error: '' }),
        (failure) => ({ error: refusalText(failure) }),
      );
      if (!stale()) setLast((before) => ({ ...(before.account === account && before), account, ...answer }));
    },
    !!account && `${account} ${reloads}`,
  );

  const refresh = () => setReloads((count) => count + 1);
  /** Shows what the server has taken before the next summary tells it; only under the account that is shown now. */
  const amend = (change: (sum: DependentSummary) => Partial<DependentSummary>) =>
    setLast((before) =>
      before.sum && before.account === account ? { ...before, sum: { ...before.sum, ...change(before.sum) } } : before,
    );
  /** Saves for the account that is shown now, whichever is shown by the time it runs. */
  const saveRules = async (patch: Partial<FamilyRules>) => {
    await api.setRules(account!, patch);
    amend(({ rules }) => ({ rules: { ...rules, ...patch } }));
    refresh();
  };

  // What was loaded for one dependent never shows under the name of another.
  const { sum, error = '' } = last.account === account ? last : {};
  return { home: home.value, account, sum, error: home.error || error, refresh, amend, saveRules };
}

/** As the chat calls a person; any other id without its "#". */
export function familyName(session: ChatSession, id: string): string {
  if (!id.startsWith('@')) return id.replace(/^#/, '');
  const talk = session.rooms().find(({ kind, dmUserId }) => kind === 'dm' && dmUserId === id);
  return talk?.name ?? personNick(session.client, id);
}
