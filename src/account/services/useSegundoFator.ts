import { useMemo } from 'react';
import { PRODUCT_API } from '../../api/endpoints';
import { SegundoFatorApi } from '../../api/secondFactor';
import type { ChatSession } from '../../session/ChatSession';

/** The client of the account's two-step verification, unless the caller brings one. */
export const useSegundoFator = (session: ChatSession, given?: SegundoFatorApi): SegundoFatorApi =>
  useMemo(() => given ?? new SegundoFatorApi(PRODUCT_API, () => session.client.getAccessToken()), [session, given]);
