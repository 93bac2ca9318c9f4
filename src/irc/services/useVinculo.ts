/*
 * Asks the server every 30 seconds about a channel's link and derives from the answer whether it
 * is active and who is on the other side.
 */
import { useMemo, useState } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import { share } from '../../base/share';
import { useEvery } from '../../ui/useEvery';
import { type ChannelLink, type ExternalUser, externosDoVinculo, vinculosAtivos } from '../channelLinks';

const LINK_MS = 30_000;

/** Polls whether a channel is linked to a partner network, and who is there. A failed poll changes nothing. */
export function useVinculo(
  api: ProductApi,
  roomId: string,
  enabled: boolean,
): { ativo: boolean; externos: ExternalUser[] } {
  const [known, setKnown] = useState<{ roomId: string; link: ChannelLink }>();
  const read = async (stale: () => boolean) => {
    const link = await api.vinculoIrc(roomId);
    // Checked after the await, since the answer may come too late to count.
    if (!stale()) setKnown((before) => share(before, { roomId, link }));
  };
  useEvery(LINK_MS, read, enabled && roomId);
  // The state may still hold the previous room's answer, which must not show in this one.
  const link = enabled && known?.roomId === roomId ? known.link : undefined;
  return useMemo(() => ({ ativo: vinculosAtivos(link).length > 0, externos: externosDoVinculo(link) }), [link]);
}
