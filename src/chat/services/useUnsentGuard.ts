import { useEffect } from 'react';
import type { AppContext } from '../../app/context';
import { askBeforeLeaving } from '../../platform/page';
import { holdsParcels } from './outbox';

/** What has not gone out is kept in memory only, and would be lost with the page. */
export function useUnsentGuard({ session }: AppContext): void {
  useEffect(() => askBeforeLeaving(() => session.hasUnsent() || holdsParcels(session)), [session]);
}
