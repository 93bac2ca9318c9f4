import { useEffect } from 'react';
import type { FamilyHome } from '../../api/family';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { onAddress, openedWith, showAddress } from '../../platform/deepLinks';
import { MenuRow } from '../../ui/MenuRow';
import { sheetOnDemand } from '../../ui/onDemand';
import { useEvery } from '../../ui/useEvery';
import { useKept, useVisitState } from '../../ui/useKept';
import { familyCodeFromUrl, familyRowDetail } from '../familyEntry';
import { familyApiFor } from '../services/familyApi';

const HOME_POLL_MS = 120_000;

const FamilyCenter = sheetOnDemand(() => import('./family/FamilyCenter'));

/** The menu row that opens the family center. A notice (`opens`) and the deep link of an invitation open it at once. */
export function FamiliaRow({ app, opens }: { app: AppContext; opens?: boolean }) {
  const api = familyApiFor(app.session);
  const [home, setHome] = useKept<FamilyHome | undefined>(api, 'home', undefined);
  const [opened, setOpened] = useVisitState('family', opens ? { code: '' } : undefined);

  useEvery(
    HOME_POLL_MS,
    async (stale) => {
      const answer = await api.home();
      if (!stale()) setHome(answer);
    },
    opened ? 'open' : 'closed',
  );
  useEffect(() => {
    const arrived = (address: string | null) => {
      const code = familyCodeFromUrl(address);
      if (!address || !code) return;
      showAddress(address.split('?')[0]!);
      setOpened({ code });
    };
    ignore(openedWith().then(arrived));
    return onAddress(arrived);
  }, [setOpened]);

  if (home?.role === 'none' && !opened) return null;
  return (
    <>
      <MenuRow icon="users" label="Família" detail={familyRowDetail(home)} onPress={() => setOpened({ code: '' })} />
      {opened && (
        <FamilyCenter
          key={opened.code}
          app={app}
          api={api}
          initialCode={opened.code}
          onClose={() => setOpened(undefined)}
        />
      )}
    </>
  );
}
