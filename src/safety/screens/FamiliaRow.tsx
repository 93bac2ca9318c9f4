import { useEffect, useState } from 'react';
import type { FamilyHome } from '../../api/family';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { onAddress, openedWith, showAddress } from '../../platform/address';
import { MenuRow } from '../../ui/MenuRow';
import { sheetOnDemand } from '../../ui/onDemand';
import { useEvery } from '../../ui/useEvery';
import { useKept } from '../../ui/useKept';
import { familyCodeFromUrl, familyRowDetail } from '../familyEntry';
import { familyApiFor } from '../services/familyApi';

const HOME_POLL_MS = 120_000;

const FamilyCenter = sheetOnDemand(() => import('./family/FamilyCenter'));

/** The menu row that opens the family center; the deep link of an invitation opens it by itself. */
export function FamiliaRow({ app }: { app: AppContext }) {
  const api = familyApiFor(app.session);
  const [home, setHome] = useKept<FamilyHome | undefined>(api, 'home', undefined);
  const [opened, setOpened] = useState<{ code: string }>();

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
  }, []);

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
