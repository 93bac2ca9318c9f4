import { useState } from 'react';
import type { DependentSummary, FamilyApi, FamilyHome, FamilyRules } from '../../api/family';
import { refusalOf } from '../../base/failures';
import type { ChatSession } from '../../session/ChatSession';
import { nickOf } from '../../text/nick';
import { useAnswer } from '../../ui/useAnswer';
import { useEvery } from '../../ui/useEvery';

const SUMMARY_POLL_MS = 30_000;

/** A dependent sees their own account once it has a guardian; a guardian the chosen dependent, else the first. */
function shownAccount({ role, guardians, dependents }: FamilyHome, me: string, chosen: string): string | undefined {
  if (role === 'dependent') return guardians.length ? me : undefined;
  return (dependents.find(({ user }) => user === chosen) ?? dependents[0])?.user;
}

/** Loads the family, and polls the summary of the account that is shown. */
export function useFamily(api: FamilyApi, me: string, chosen: string) {
  const [reloads, setReloads] = useState(0);
  const home = useAnswer(() => api.home(), `load ${reloads}`);
  const account = home.value && shownAccount(home.value, me, chosen);
  const [last, setLast] = useState<{ account?: string; sum?: DependentSummary; error?: string }>({});

  useEvery(
    SUMMARY_POLL_MS,
    async (stale) => {
      const keep = (answer: { sum?: DependentSummary; error: string }) => {
        if (!stale()) setLast((before) => ({ ...(before.account === account && before), account, ...answer }));
      };
      await api.summary(account!).then(
        (sum) => keep({ sum, error: '' }),
        (failure) => {
          keep({ error: refusalOf(failure, 'não deu para carregar') });
          throw failure;
        },
      );
    },
    !!account && `${account} ${reloads}`,
  );

  const refresh = () => setReloads((count) => count + 1);
  /**
   * Patches the summary with a change that the server has accepted, ahead of the next poll; ignored once another
   * account is shown.
   */
  const amend = (change: (sum: DependentSummary) => Partial<DependentSummary>) =>
    setLast((before) =>
      before.sum && before.account === account ? { ...before, sum: { ...before.sum, ...change(before.sum) } } : before,
    );
  /** Bound to the account of this render: a debounced save still reaches it after the guardian has switched. */
  const saveRules = async (patch: Partial<FamilyRules>) => {
    await api.setRules(account!, patch);
    amend(({ rules }) => ({ rules: { ...rules, ...patch } }));
    refresh();
  };

  // The stale summary of one dependent never shows under the name of another.
  const { sum, error = '' } = last.account === account ? last : {};
  return { home: home.value, account, sum, error: home.error || error, refresh, amend, saveRules };
}

/** The name that the chat shows for a person; any other id without its "#". */
export function familyName(session: ChatSession, id: string): string {
  if (!id.startsWith('@')) return id.replace(/^#/, '');
  const talk = session.rooms().find(({ kind, dmUserId }) => kind === 'dm' && dmUserId === id);
  return talk?.name ?? nickOf(id, session.client.getUser(id)?.rawDisplayName);
}
