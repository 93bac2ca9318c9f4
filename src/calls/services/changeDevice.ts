/*
 * Lists the media devices and switches a call from one to another. Sound outputs go through the
 * platform's own functions, while microphones and cameras go through the `CallController`.
 * `flipCamera` builds on both steps: it lists the cameras, picks the next one and changes to it,
 * telling the user when that can't be done.
 */
import { audioOutputs, type MediaDevice, selectAudioOutput } from '../../platform/calls/callMedia';
import { DEVICE_KINDS, nextDevice } from '../devices';
import type { DeviceKind } from '../prefs';
import { CallController } from './CallController';

export const NOT_CHANGED = 'Não deu para trocar de aparelho. Ele pode estar em uso ou desconectado.';
const ONE_CAMERA = 'Este aparelho só tem uma câmera.';

export type DeviceLists = Partial<Record<DeviceKind, MediaDevice[]>>;

const devicesOf = (kind: DeviceKind): Promise<MediaDevice[]> =>
  kind === 'audiooutput' ? audioOutputs() : CallController.devices(kind).catch(() => []);

/** One kind after the other, because each may prompt for a permission. */
export async function listDevices(kinds = DEVICE_KINDS): Promise<DeviceLists> {
  const lists: DeviceLists = {};
  for (const { kind } of kinds) lists[kind] = await devicesOf(kind);
  return lists;
}

/** The client releases the current device before it opens the next, so a failure rolls back to `before`. */
export async function changeDevice(call: CallController, kind: DeviceKind, id: string, before?: string) {
  if (kind === 'audiooutput') return selectAudioOutput(id);
  const use = call.useDevice.bind(call, kind);
  // The error is thrown on even after a successful rollback, so the caller can report it. A failed
  // rollback is swallowed and doesn't hide the first error.
  await use(id).catch(async (error) => {
    if (before) await use(before).catch(() => {});
    throw error;
  });
}

export async function flipCamera(call: CallController): Promise<void> {
  const cameras = await devicesOf('videoinput');
  // Read before the switch, since it serves both to pick the next camera and to roll back.
  const before = call.activeDevice('videoinput');
  const next = nextDevice(cameras, before);
  if (!next) return call.tell(ONE_CAMERA);
  await changeDevice(call, 'videoinput', next, before).catch(() => call.tell(NOT_CHANGED));
}
