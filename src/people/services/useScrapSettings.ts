import { useState } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import { keptWith } from '../../base/keptWith';
import { queue } from '../../base/promises';
import { useAnswer } from '../../ui/useAnswer';
import type { ScrapSettings } from '../profile';

/** The server only takes the whole record, so saves are queued, and each merges its change into the newest one. */
const storeOf = keptWith((api: ProductApi) => {
  const inTurn = queue();
  return {
    load: () => inTurn(() => api.scrapSettings()),
    save: (change: Partial<ScrapSettings>) =>
      inTurn(async () => api.setScrapSettings({ ...(await api.scrapSettings()), ...change })),
  };
});

/**
 * The settings of the user's wall. Optimistic update: a change shows at once, and a refused one is rolled back alone.
 */
export function useScrapSettings(api: ProductApi) {
  const store = storeOf(api);
  const { value, error, load, change: show } = useAnswer(store.load);
  const [waiting, setWaiting] = useState<Partial<ScrapSettings>[]>([]);
  const save = async (change: Partial<ScrapSettings>) => {
    setWaiting((others) => [...others, change]);
    try {
      const stored = await store.save(change);
      show(() => stored);
    } finally {
      setWaiting((all) => all.filter((one) => one !== change));
    }
  };
  return { value: value && (Object.assign({}, value, ...waiting) as ScrapSettings), error, load, save };
}
