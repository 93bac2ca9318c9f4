import { FamilyApi } from '../../api/family';
import { PRODUCT_API } from '../../app/endpoints';
import { keptWith } from '../../base/keptWith';
import type { ChatSession } from '../../session/ChatSession';

export const familyApiFor = keptWith(
  (session: ChatSession) => new FamilyApi(PRODUCT_API, () => session.client.getAccessToken()),
);
