/*
 * Shows a closable warning while the key state yields a text for it, and remembers for that
 * session that the user closed it.
 */
import type { AppContext } from '../../app/context';
import { cell } from '../../base/cell';
import { keptWith } from '../../base/keptWith';
import { useCell } from '../../ui/useCell';
import { useSession } from '../../ui/useSession';
import { Warning } from '../../ui/Warning';
import { avisoDaCifra } from '../keyState';

const dismissedIn = keptWith(() => cell(false));

/** Tells that encrypted conversations don't open on this device. */
export function CifraBanner({ app: { session } }: { app: AppContext }) {
  const aviso = useSession(session, ({ e2ee }) => avisoDaCifra(e2ee.state));
  const dismissed = dismissedIn(session);
  // `useCell` stands first so that the hook runs on every render, even when there is no text.
  if (useCell(dismissed) || !aviso) return null;
  return <Warning text={aviso} onClose={() => dismissed.set(true)} />;
}
