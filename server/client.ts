import {
  createClient,
  type ICreateClientOpts,
  type IStartClientOpts,
  type MatrixClient,
  SyncState,
} from 'matrix-js-sdk';
import { ClientEvent } from 'matrix-js-sdk/lib/client.js';
import { logger } from 'matrix-js-sdk/lib/logger.js';
import type { Credentials } from '../src/session/records';

/** Mutes the Matrix library's global logger, since some of its parts take no logger of their own. */
const quiet = logger as unknown as { methodFactory: () => () => void; rebuild(): void };
quiet.methodFactory = () => () => {};
quiet.rebuild();

/** A started Matrix client after its initial sync; `encrypted` sets up end-to-end encryption. */
export async function client(
  { baseUrl, userId, accessToken, deviceId }: Credentials,
  { encrypted, ...options }: Partial<ICreateClientOpts> & IStartClientOpts & { encrypted?: boolean } = {},
): Promise<MatrixClient & { stop(): void }> {
  const matrix = createClient({ baseUrl, userId, accessToken, deviceId, ...options });
  if (encrypted) await matrix.initRustCrypto({ useIndexedDB: false });
  const prepared = new Promise<void>((resolve) => {
    const heard = (state: SyncState) => {
      if (state !== SyncState.Prepared) return;
      matrix.off(ClientEvent.Sync, heard);
      resolve();
    };
    matrix.on(ClientEvent.Sync, heard);
  });
  await matrix.startClient(options);
  await prepared;
  return Object.assign(matrix, { stop: () => matrix.stopClient() });
}
