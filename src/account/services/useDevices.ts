import type { AppContext } from '../../app/context';
import { useAnswer } from '../../ui/useAnswer';
import { myDevices, type OwnDevice } from '../devices';

/** The account's devices, with what the encryption knows of their trust. */
export async function loadDevices({ session: { client, e2ee, userId } }: AppContext): Promise<OwnDevice[]> {
  const { devices } = await client.getDevices();
  const trust = e2ee.state === 'sem-cifra' ? undefined : e2ee.person(userId)?.devices;
  return myDevices(devices, client.getDeviceId(), trust);
}

/** The account's devices, loaded again with every new `key`. */
export const useDevices = (app: AppContext, key: string): OwnDevice[] | undefined =>
  useAnswer(() => loadDevices(app), key).value;
