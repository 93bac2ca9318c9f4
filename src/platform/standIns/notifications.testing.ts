// Fakes of `expo-notifications` and `expo-task-manager` on Android.
import { beforeEach, vi } from 'vitest';
import { permission } from './permissions.testing';
import { system } from './system.testing';

/**
 * With a `trigger.type` it waits for its `date`; without one it is shown at once, if at all.
 */
interface Request {
  identifier: string;
  content: { title: string; body: string; data: object };
  trigger: { channelId: string; type?: string; date?: number };
}

type Task = (push: { data: unknown; error: null }) => Promise<void>;

/**
 * Definitions outlive a test, while `registered` is cleared before each.
 */
const tasks = new Map<string, Task>();
const registered = new Set<string>();
let handler:
  | { handleNotification(notification: { request: Request }): Promise<{ shouldShowList: boolean }> }
  | undefined;
let tapped: object | null = null;

export const tray = {
  token: '',
  channels: new Map<string, { sound?: string | null }>(),
  shown: new Map<string, Request>(),
  waiting: new Map<string, Request>(),

  /** A push with data only, which the system doesn't show. */
  async push(data: object): Promise<void> {
    // Runs the registered tasks one after another and waits for each, so their effects are there
    // when `push` ends. The `!` holds because `registerTaskAsync` refuses a name without a
    // definition.
    for (const name of registered) await tasks.get(name)!({ data: { data, notification: null }, error: null });
  },

  tap(id: string): void {
    // Kept besides being emitted, so that an app which starts to listen later finds it through
    // `getLastNotificationResponse`. The request has to be read before the next line takes it from
    // the tray.
    tapped = { notification: { request: tray.shown.get(id) } };
    tray.shown.delete(id);
    system.emit('tap', tapped);
  },
};

beforeEach(() => {
  // A new token for each test, so one that an earlier test saved doesn't match.
  tray.token = crypto.randomUUID();
  for (const table of [registered, tray.channels, tray.shown, tray.waiting]) table.clear();
});

/**
 * Takes the event now and the listener later. A test raises the event through `system.emit`.
 */
const listen = (event: string) => (listener: () => void) => {
  system.on(event, listener);
  return { remove: () => system.off(event, listener) };
};

vi.mock('expo-task-manager', () => ({ defineTask: (name: string, task: Task) => tasks.set(name, task) }));

vi.mock('expo-notifications', () => ({
  AndroidImportance: { DEFAULT: 5, HIGH: 6, MAX: 7 },
  AndroidNotificationVisibility: { PRIVATE: 2 },
  IosAuthorizationStatus: { PROVISIONAL: 3 },
  SchedulableTriggerInputTypes: { DATE: 'date' },
  getPermissionsAsync: permission('notifications').read,
  requestPermissionsAsync: permission('notifications').ask,
  async setNotificationChannelAsync(id: string, channel: { sound?: string | null }) {
    // Only logs: the channel is made all the same.
    if (channel.sound) console.error(`Custom sound '${channel.sound}' not found in native app.`);
    tray.channels.set(id, channel);
  },
  async scheduleNotificationAsync(request: Request) {
    const { identifier, trigger } = request;
    if (!tray.channels.has(trigger.channelId)) console.error(`Channel '${trigger.channelId}' doesn't exist.`);
    // With a `type` it waits. Otherwise it is shown unasked while the app isn't active, and in the
    // foreground the handler decides: without a handler, or when `shouldShowList` is false, the
    // request is dropped.
    if (trigger.type) tray.waiting.set(identifier, request);
    else if (system.state !== 'active' || (await handler?.handleNotification({ request }))?.shouldShowList) {
      tray.shown.set(identifier, request);
    }
  },
  // The moment comes back under another name: a trigger given with `date: 5` is listed with
  // `value: 5`, its other fields unchanged.
  getAllScheduledNotificationsAsync: async () =>
    [...tray.waiting.values()].map(({ trigger: { date, ...trigger }, ...request }) => ({
      ...request,
      trigger: { ...trigger, value: date },
    })),
  cancelScheduledNotificationAsync: async (id: string) => tray.waiting.delete(id),
  cancelAllScheduledNotificationsAsync: async () => tray.waiting.clear(),
  dismissNotificationAsync: async (id: string) => tray.shown.delete(id),
  dismissAllNotificationsAsync: async () => tray.shown.clear(),
  setNotificationHandler: (given: typeof handler) => (handler = given),
  getLastNotificationResponse: () => tapped,
  clearLastNotificationResponse: () => (tapped = null),
  addNotificationResponseReceivedListener: listen('tap'),
  getDevicePushTokenAsync: async () => ({ type: 'android', data: tray.token }),
  addPushTokenListener: listen('token'),
  async registerTaskAsync(name: string) {
    if (!tasks.has(name)) throw new Error(`Task '${name}' is not defined.`);
    registered.add(name);
  },
  unregisterTaskAsync: async (name: string) => registered.delete(name),
}));
