// Notifications on a phone. The entry loads this before any screen exists: a push may start the app in the background.
import type { ProductApi } from '../../api/ProductApi';
import { unlessRefused } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { text } from '../../base/json';
import { queue, untilAnswered, within } from '../../base/promises';
import * as phone from '../../platform/notifications';
import type { ChatSession } from '../../session/ChatSession';
import type { NotifyMirror } from '../mirror';
import { PUSH_APP_IDS } from '../push';
import { handlePush } from './handlePush';
import { ensureChannels, onArrival } from './localNotifications';
import { changeMirror, hasSignedOut, mirrorWritten, noteSignOut, readMirror, removeMirror } from './mirrorFile';

export {
  closeCallNotice,
  notifyInbox,
  onPushOpen,
  scheduleEvents,
  setActiveRoom,
  showCallNotice,
} from './localNotifications';

export const PUSH_TASK = 'vorla-push';
export const PUSH_SUPPORTED: boolean = true;

/** Timeout for unregistering the device at sign-out. */
const UNREGISTER_MS = 4000;

phone.onArrival(onArrival);
phone.definePushTask(PUSH_TASK, async ({ data, error }) => {
  if (!error) await handlePush(data).catch(() => {});
});

export type NotifPermission = 'granted' | 'undetermined' | 'denied' | 'unsupported';

export const notifPermission = (): Promise<NotifPermission> =>
  phone.readPermission().then(
    ({ granted, canAskAgain }) => (granted ? 'granted' : canAskAgain ? 'undetermined' : 'denied'),
    () => 'unsupported',
  );

export async function askPermission(): Promise<NotifPermission> {
  // Android shows the permission prompt only for an app that has a notification channel.
  await ensureChannels().catch(() => {});
  await phone.requestPermission().catch(() => {});
  return notifPermission();
}

export const openSystemSettings = (): void => ignore(phone.openSettings());

/** A queue, so that the requests about a new token don't overtake those about the old one. */
const inTurn = queue();

async function unregister(session: ChatSession, api: ProductApi, pusher: NotifyMirror['pusher']): Promise<void> {
  if (!pusher) return;
  const { appId, pushkey } = pusher;
  await session.removePusher(appId, pushkey);
  await api.pushUnregister({ app_id: appId, pushkey }).catch(() => {});
}

async function registerToken(session: ChatSession, api: ProductApi, pushkey: string): Promise<void> {
  const { pusher } = readMirror();
  if (pusher?.pushkey !== pushkey) await unregister(session, api, pusher);
  const config = await api.pushConfig().catch(unlessRefused);
  if (hasSignedOut(session.creds)) return;
  const gatewayUrl = config?.gateway_url;
  const appId = PUSH_APP_IDS.android;
  const deviceName = phone.device.name || phone.device.model || 'Celular';
  // Stored first, so that a sign-out meanwhile knows what to unregister.
  changeMirror({ pusher: { appId, pushkey } });
  try {
    // Before the pusher: the gateway rejects an unknown key, and the homeserver then drops the pusher.
    await api.pushRegister({ app_id: appId, pushkey, device_name: deviceName });
  } finally {
    if (gatewayUrl) await session.registerPusher({ appId, pushkey, gatewayUrl, deviceName, eventIdOnly: true });
    await mirrorWritten();
  }
}

/** Registers the device, and again with each new token until the returned function is called. */
export async function enablePush(session: ChatSession, api: ProductApi): Promise<() => void> {
  if (!phone.device.isPhysical) return () => {};
  await ensureChannels().catch(() => {});
  const before = await notifPermission();
  const permission = before === 'undetermined' ? await askPermission() : before;
  if (permission !== 'granted' || hasSignedOut(session.creds)) return () => {};
  await phone.registerTask(PUSH_TASK).catch(() => {});
  let cancel = () => {};
  /** Resolves after the first attempt. One that failed, but was not refused, is retried until a newer token comes. */
  const register = (ask: () => Promise<unknown>) =>
    new Promise<void>((done) => {
      const attempt = async () => {
        const token = text(await ask());
        if (!token || hasSignedOut(session.creds)) return;
        await inTurn(() => registerToken(session, api, token)).catch(unlessRefused);
      };
      cancel();
      cancel = untilAnswered(attempt, done, done);
    });
  await register(phone.pushToken);
  const unsubscribe = phone.onPushToken((token) => ignore(register(async () => token)));
  return () => {
    unsubscribe();
    cancel();
  };
}

/** Leaves nothing of the account on the phone, also when the servers can't be told. */
export async function disablePush(session: ChatSession, api: ProductApi): Promise<void> {
  noteSignOut(session.creds);
  const { pusher } = readMirror();
  const unregistering = inTurn(() => unregister(session, api, pusher));
  await within(UNREGISTER_MS, unregistering);
  await phone.unregisterTask(PUSH_TASK).catch(() => {});
  await phone.cancelAll().catch(() => {});
  await phone.dismissAll().catch(() => {});
  await removeMirror().catch(() => {});
}

export function mirrorSession(session: ChatSession): void {
  // Before its first sync a session knows less than the mirror does.
  if (hasSignedOut(session.creds) || !session.prepared) return;
  const { me, shown } = readMirror();
  // The other person may write in a duplicate that the list leaves out.
  const doubles = [...session.doubles().keys()].map((id) => session.room(id)!);
  const rooms = [...session.rooms(), ...doubles].filter(({ left }) => !left);
  changeMirror({
    me: session.userId,
    names: [session.myName()].filter(Boolean),
    dm: rooms.filter(({ kind }) => kind !== 'channel').map(({ id }) => id),
    rooms: Object.fromEntries(rooms.map(({ id, name }) => [id, name])),
    levels: Object.fromEntries(rooms.filter(({ notify }) => notify !== 'all').map(({ id, notify }) => [id, notify])),
    encrypted: rooms.filter(({ encrypted }) => encrypted).map(({ id }) => id),
    blocked: session.blockedUsers(),
    prefs: session.notifyPrefs(),
    shown: me && me !== session.userId ? [] : shown,
  });
}
