import { PRODUCT_API } from '../../api/endpoints';
import { FamilyApi, type UsageLock } from '../../api/family';
import { cell } from '../../base/cell';
import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';

export const familyApiFor = keptWith(
  (session: ChatSession) => new FamilyApi(PRODUCT_API, () => session.client.getAccessToken()),
);

/** The lock on the account, as of the last heartbeat that was answered: a failed one doesn't lift it. */
export const familyLockOf = keptWith((_: ChatSession) => cell<UsageLock | undefined>(undefined));
