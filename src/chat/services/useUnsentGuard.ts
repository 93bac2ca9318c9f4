import { useEffect } from 'react';
import type { AppContext } from '../../app/context';
import { askBeforeLeaving } from '../../platform/browser/page';
import { holdsParcels } from './outbox';

/** Unsent messages and uploads are kept in memory only, so a browser asks before the page is closed. */
export function useUnsentGuard({ session }: AppContext): void {
  useEffect(() => askBeforeLeaving(() => session.hasUnsent() || holdsParcels(session)), [session]);
}
