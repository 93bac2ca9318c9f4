import type * as Livekit from 'livekit-client';
import { loadOrRenew } from '../../platform/browser/loadOrRenew';
import { setupMedia } from '../../platform/calls/callMedia';

let client: typeof Livekit | undefined;
let loading: Promise<typeof Livekit> | undefined;

async function load(): Promise<typeof Livekit> {
  await setupMedia();
  client = await loadOrRenew(() => import('livekit-client'));
  return client;
}

/** Lazy-loads the media client with the first call or live. After a failure the next call retries. */
export function carregarLivekit(): Promise<typeof Livekit> {
  loading ??= load().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

export const livekitCarregado = (): boolean => !!client;

/** The media client, for what runs only after it was loaded. */
export function lk(): typeof Livekit {
  if (!client) throw new Error('The media client is not loaded yet.');
  return client;
}
