/*
 * Draws the family entry of the menu and holds the state of the sheet behind it. A poll keeps the
 * user's family role up to date, and an invitation address, whether it started the app or arrived
 * later, sets the code and opens the sheet. The code outlives a step back but is dropped on
 * closing.
 */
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

/**
 * Loaded when it is first needed, so the menu doesn't carry the whole family center.
 */
const FamilyCenter = sheetOnDemand(() => import('./family/FamilyCenter'));

/** The menu row that opens the family center. A notice (`opens`) and the deep link of an invitation open it at once. */
export function FamiliaRow({ app, opens }: { app: AppContext; opens?: boolean }) {
  const api = familyApiFor(app.session);
  const [home, setHome] = useKept<FamilyHome | undefined>(api, 'home', undefined);
  // The code is also the key of the center, so a different invitation remounts it with fresh
  // state.
  const [{ code, isOpen }, show] = useVisitState('family', { code: '', isOpen: !!opens });

  useEvery(
    HOME_POLL_MS,
    async (stale) => {
      const answer = await api.home();
      if (!stale()) setHome(answer);
    },
    isOpen ? 'open' : 'closed',
  );
  useEffect(() => {
    const arrived = (address: string | null) => {
      const invited = familyCodeFromUrl(address);
      // Other addresses come through here as well, and are left alone.
      if (!address || !invited) return;
      // The address shown loses its query, everything from the question mark on.
      showAddress(address.split('?')[0]!);
      show({ code: invited, isOpen: true });
    };
    ignore(openedWith().then(arrived));
    // The function returned here ends the subscription on unmount.
    return onAddress(arrived);
  }, [show]);

  // Hidden only once the server has said "none"; before the first answer the row shows. While open
  // it must stay, or someone who isn't in a family yet would lose the center in the middle of an
  // invitation.
  if (home?.role === 'none' && !isOpen) return null;
  return (
    <>
      <MenuRow
        icon="users"
        label="Família"
        detail={familyRowDetail(home)}
        onPress={() => show({ code, isOpen: true })}
      />
      {isOpen && (
        <FamilyCenter
          key={code}
          app={app}
          api={api}
          initialCode={code}
          // The invitation outlasts a mere step back.
          onBack={() => show({ code, isOpen: false })}
          onClose={() => show({ code: '', isOpen: false })}
        />
      )}
    </>
  );
}
